namespace Engine;

/// <summary>Gravity and queries.</summary>
public sealed class Physics : IDisposable
{
    /// <summary>After the components' own fixed step.</summary>
    private const int Order = 100;
    private readonly AppHost _host;

    /// <summary>Created with the first collider or body, which most tests never have.</summary>
    private PhysicsScene? _scene;

    internal Physics(AppHost host)
    {
        _host = host;
        host.Frame.Join(Stage.Fixed, Order, () => _scene?.Step(Gravity, _host.Time.Delta));
    }

    public Vector3 Gravity { get; set; } = new(0, -9.81f, 0);

    private PhysicsScene Scene => _scene ??= new PhysicsScene(_host.Scene);

    /// <summary>
    /// Finds the nearest hit along the ray; with a radius, that of a sphere that moves along it. Triggers are ignored unless requested.
    /// </summary>
    public bool Cast(Ray ray, out RayHit hit, float distance = float.MaxValue, uint layerSet = uint.MaxValue, float radius = 0, bool triggers = false)
    {
        hit = default;
        return CastAll(ray, new Span<RayHit>(ref hit), distance, layerSet, radius, triggers) > 0;
    }

    /// <summary>Finds the hits that fit into the span, nearest first, each collider once. Returns their number.</summary>
    public int CastAll(
        Ray ray,
        Span<RayHit> hits,
        float distance = float.MaxValue,
        uint layerSet = uint.MaxValue,
        float radius = 0,
        bool triggers = false
    )
    {
        if (_scene is null)
            return 0;
        var found = _scene.Cast(ray, distance, layerSet, radius, triggers);
        var count = Math.Min(found.Count, hits.Length);
        for (var i = 0; i < count; i++)
            hits[i] = found[i].Hit;
        // The list is reused, and must not keep a reference to objects that leave the scene meanwhile.
        found.Clear();
        return count;
    }

    /// <summary>Finds the colliders that overlap a sphere, as many as fit into the span. Returns their number.</summary>
    public int Overlap(Vector3 center, float radius, Span<Collider> colliders, uint layerSet = uint.MaxValue, bool triggers = false)
    {
        if (_scene is null)
            return 0;
        var found = _scene.Overlap(center, radius, layerSet, triggers);
        var count = Math.Min(found.Count, colliders.Length);
        for (var i = 0; i < count; i++)
            colliders[i] = found[i].Collider;
        found.Clear();
        return count;
    }

    public void Dispose() => _scene?.Dispose();

    internal void MarkDirty(Collider collider) => Scene.MarkDirty(collider);

    internal void Remove(Collider collider) => Scene.Remove(collider);

    internal void Add(RigidBody body) => Scene.Add(body);

    internal void MarkDirty(RigidBody body) => Scene.MarkDirty(body);

    internal void Remove(RigidBody body) => Scene.Remove(body);
}

/// <summary>Where something was hit. The distance is how far the ray or the sphere's centre has travelled; 0 if it started inside.</summary>
public readonly record struct RayHit(Collider Collider, Vector3 Point, Vector3 Normal, float Distance);
