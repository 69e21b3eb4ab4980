namespace Engine;

/// <summary>Gravity, queries and which layers meet.</summary>
public sealed class Physics
{
    internal Physics(AppHost host) { }

    public Vector3 Gravity { get; set; } = new(0, -9.81f, 0);

    /// <summary>Says whether things on the two layers collide.</summary>
    public void SetCollides(int layerA, int layerB, bool collides) => throw null!;

    public bool Collides(int layerA, int layerB) => throw null!;

    /// <summary>
    /// The nearest hit on the way. With a radius, of a sphere that travels along the ray. Triggers are passed unless
    /// asked for.
    /// </summary>
    public bool Cast(
        Ray ray,
        out RayHit hit,
        float distance = float.MaxValue,
        uint layerSet = uint.MaxValue,
        float radius = 0,
        bool triggers = false
    ) => throw null!;

    /// <summary>The hits that fit into the span, nearest first, each collider once; gives their number.</summary>
    public int CastAll(
        Ray ray,
        Span<RayHit> hits,
        float distance = float.MaxValue,
        uint layerSet = uint.MaxValue,
        float radius = 0,
        bool triggers = false
    ) => throw null!;
}

/// <summary>Where something was hit. The distance is the way of the ray or of the sphere's middle; 0 when it began inside.</summary>
public readonly record struct RayHit(Collider Collider, Vector3 Point, Vector3 Normal, float Distance);
