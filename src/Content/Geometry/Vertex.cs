namespace Tesmira.Content;

/// <summary>A point of a mesh with all that the avatar shaders read.</summary>
internal struct Vertex
{
    public Vector3 Position;
    public Vector3 Normal;

    /// <summary>Texture coordinates. Hair: across the lock, and height above the chin.</summary>
    public Vector2 Uv;

    /// <summary>
    /// Cloth: which of the item's colours (see <see cref="ClothColor"/>). Everything else: a tint, or the colour itself
    /// where there is no texture.
    /// </summary>
    public Vector3 Tint;

    /// <summary>Width of the outline, 0 to 1.</summary>
    public float Outline;

    /// <summary>Shadow that never moves, such as below the chin or in a fold, 0 to 1.</summary>
    public float Shadow;

    /// <summary>Hair: a number for each lock, which varies its strands. Cloth: 1 for the second group of colours.</summary>
    public float Group;

    public Vertex(Vector3 position)
    {
        Position = position;
        Normal = Vector3.UnitZ;
        Tint = Vector3.One;
        Outline = 1;
    }

    public static Vertex Lerp(in Vertex a, in Vertex b, float t) =>
        new(Vector3.Lerp(a.Position, b.Position, t))
        {
            Normal = Vector3.Normalize(Vector3.Lerp(a.Normal, b.Normal, t)),
            Uv = Vector2.Lerp(a.Uv, b.Uv, t),
            Tint = Vector3.Lerp(a.Tint, b.Tint, t),
            Outline = Maths.Lerp(a.Outline, b.Outline, t),
            Shadow = Maths.Lerp(a.Shadow, b.Shadow, t),
            Group = Maths.Lerp(a.Group, b.Group, t),
        };
}

/// <summary>Up to four bones that move a point, by their index in the skeleton.</summary>
internal record struct BoneMix(int A, int B, int C, int D, Vector4 Weights);
