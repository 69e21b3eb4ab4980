namespace Tesmira.Content;

/// <summary>A bone with its transform at rest, in the character's space.</summary>
internal sealed record Bone(string Name, int Parent, Matrix4x4 Rest);

/// <summary>
/// Bones by name. Model files are right-handed: here the child of each bone lies along its +X, which becomes -X in the
/// engine, because models are mirrored in X when they are read.
/// </summary>
internal class Skeleton
{
    private readonly List<Bone> _bones = [];
    private readonly Dictionary<string, int> _indices = [];

    public Skeleton() { }

    /// <summary>Copies the bones of another skeleton, for a part that adds its own.</summary>
    public Skeleton(Skeleton start)
    {
        _bones.AddRange(start._bones);
        _indices = new(start._indices);
    }

    public IReadOnlyList<Bone> Bones => _bones;

    public int this[string name] => _indices.TryGetValue(name, out var index) ? index : throw new ContentException($"No bone is named {name}.");

    public Vector3 PositionOf(string name) => _bones[this[name]].Rest.Translation;

    /// <summary>Adds a bone. Its child lies in the direction <paramref name="along"/>.</summary>
    public int Add(string name, string? parent, Vector3 along, Vector3 second, Vector3 at)
    {
        var third = Vector3.Cross(along, second);
        var rest = new Matrix4x4(along.X, along.Y, along.Z, 0, second.X, second.Y, second.Z, 0, third.X, third.Y, third.Z, 0, at.X, at.Y, at.Z, 1);
        _bones.Add(new Bone(name, parent == null ? -1 : this[parent], rest));
        var index = _bones.Count - 1;
        _indices[name] = index;
        return index;
    }

    /// <summary>The bone's transform relative to its parent.</summary>
    public Matrix4x4 Local(int bone)
    {
        var (_, parent, rest) = _bones[bone];
        if (parent < 0)
            return rest;
        Matrix4x4.Invert(_bones[parent].Rest, out var inverse);
        return Affine(rest * inverse);
    }

    /// <summary>From the character's space into the bone's.</summary>
    public Matrix4x4 Inverse(int bone)
    {
        Matrix4x4.Invert(_bones[bone].Rest, out var inverse);
        return Affine(inverse);
    }

    private static Matrix4x4 Affine(Matrix4x4 matrix)
    {
        // Model files demand exactly these numbers, and rounding has changed them a little.
        matrix.M14 = 0;
        matrix.M24 = 0;
        matrix.M34 = 0;
        matrix.M44 = 1;
        return matrix;
    }
}
