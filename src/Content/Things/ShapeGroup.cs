namespace Tesmira.Content;

/// <summary>What an element of a model file stands for: still pieces, parts that are objects of their own, and how the whole moves.</summary>
internal sealed class ShapeGroup
{
    public List<Piece> Pieces { get; init; } = [];
    public List<NamedPart> Parts { get; init; } = [];
    public List<Wave> Waves { get; init; } = [];
    public Spine? Spine { get; set; }

    /// <summary>Its own pieces and those of all parts below.</summary>
    public IEnumerable<Piece> AllPieces => Pieces.Concat(Parts.SelectMany(part => part.Shapes.AllPieces));

    public IEnumerable<ShapeGroup> AllGroups => Parts.SelectMany(part => part.Shapes.AllGroups).Prepend(this);

    public ShapeGroup Add(ShapeGroup other)
    {
        Pieces.AddRange(other.Pieces);
        Parts.AddRange(other.Parts);
        Waves.AddRange(other.Waves);
        Spine ??= other.Spine;
        return this;
    }

    /// <summary>A copy with every piece changed, also in the parts below.</summary>
    public ShapeGroup Changed(Func<Piece, Piece> change) => Changed(change, Matrix4x4.Identity);

    public ShapeGroup Transformed(Matrix4x4 transform) => transform.IsIdentity ? this : Changed(piece => piece.Transformed(transform), transform);

    private ShapeGroup Changed(Func<Piece, Piece> change, Matrix4x4 transform) =>
        new()
        {
            Pieces = [.. Pieces.Select(change)],
            Parts = [.. Parts.Select(part => new NamedPart(part.Name, part.Transform * transform, part.Shapes.Changed(change, transform)))],
            Waves = [.. Waves.Select(wave => wave with { Axes = wave.Axes * transform })],
            Spine = Spine is { } spine
                ? spine with
                {
                    From = Vector3.Transform(spine.From, transform),
                    To = Vector3.Transform(spine.To, transform),
                }
                : null,
        };
}

/// <summary>An object of the finished model, which code and clips find by its name. One without shapes is a locator.</summary>
internal sealed record NamedPart(string Name, Matrix4x4 Transform, ShapeGroup Shapes);

/// <summary>A chain of bones that bends a part.</summary>
internal sealed record Spine(Vector3 From, Vector3 To, int Bones)
{
    public Vector3 Joint(int bone) => Vector3.Lerp(From, To, (float)bone / Bones);

    /// <summary>How far along the chain a point lies, in bones.</summary>
    public float Along(Vector3 point) => Vector3.Dot(point - From, To - From) / (To - From).LengthSquared() * Bones;
}

/// <summary>A movement to and fro, in degrees and metres to each side. The phase is a fraction of its period.</summary>
internal sealed record Wave(string Clip, Vector3 Angles, Vector3 Move, float Seconds, float Phase)
{
    /// <summary>The axes in which it was written, so that a mirrored fin beats the other way.</summary>
    public Matrix4x4 Axes { get; init; } = Matrix4x4.Identity;
}
