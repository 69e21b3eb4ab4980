namespace Engine;

/// <summary>
/// A mesh of loose quads that is rewritten each time it is drawn. Its arrays only grow; quads that are left over have no size.
/// </summary>
internal sealed class QuadMesh
{
    private int[] _triangles = [];
    private int _count;

    public QuadMesh() => Mesh.Parts.Add(_triangles);

    public Mesh Mesh { get; } = new();

    /// <summary>Starts again, with room for this many.</summary>
    public void Begin(int quads)
    {
        _count = 0;
        if (quads * 4 > Mesh.Positions.Length)
            Grow((int)BitOperations.RoundUpToPowerOf2((uint)quads));
    }

    /// <summary>Adds a quad by its corners: lower left, upper left, upper right, lower right.</summary>
    public void Add(ReadOnlySpan<Vector3> corners, Vector2 uvMin, Vector2 uvMax, Color left, Color right)
    {
        var first = _count++ * 4;
        corners.CopyTo(Mesh.Positions.AsSpan(first));
        Mesh.Uvs[first] = uvMin;
        Mesh.Uvs[first + 1] = new(uvMin.X, uvMax.Y);
        Mesh.Uvs[first + 2] = uvMax;
        Mesh.Uvs[first + 3] = new(uvMax.X, uvMin.Y);
        Mesh.Colors[first] = left;
        Mesh.Colors[first + 1] = left;
        Mesh.Colors[first + 2] = right;
        Mesh.Colors[first + 3] = right;
    }

    public void End()
    {
        if (_count == 0)
            return;
        Mesh.Positions.AsSpan(_count * 4).Fill(Mesh.Positions[0]);
        Mesh.Apply();
    }

    private void Grow(int quads)
    {
        Mesh.Positions = new Vector3[quads * 4];
        Mesh.Uvs = new Vector2[quads * 4];
        Mesh.Colors = new Color[quads * 4];
        _triangles = new int[quads * 6];
        var i = 0;
        for (var corner = 0; i < _triangles.Length; corner += 4)
            foreach (var offset in (ReadOnlySpan<int>)[0, 1, 2, 0, 2, 3])
                _triangles[i++] = corner + offset;
        Mesh.Parts[0] = _triangles;
    }
}
