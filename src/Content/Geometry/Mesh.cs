namespace Tesmira.Content;

/// <summary>
/// A piece of an avatar or of another model while it is made. Operations change it in place and return it, so that a garment reads as a
/// chain of steps; those that cut or simplify return a new one.
/// </summary>
internal sealed class Mesh(Surface surface = Surface.Cloth)
{
    public Surface Surface { get; set; } = surface;
    public List<Vertex> Vertices { get; } = [];

    /// <summary>Three for each triangle, counter-clockwise seen from outside.</summary>
    public List<int> Indices { get; } = [];

    /// <summary>One for each vertex. If there are none, <see cref="BoneWeights"/> decides.</summary>
    public List<BoneMix> Bones { get; } = [];

    /// <summary>Blend shapes by name: how far each vertex moves.</summary>
    public Dictionary<string, Vector3[]> BlendShapes { get; } = [];

    /// <summary>How the normals change with a blend shape. Where there are none, they stay: a face is always lit like an egg.</summary>
    public Dictionary<string, Vector3[]> BlendNormals { get; } = [];

    /// <summary>What is painted on it, seen from the front and from behind.</summary>
    public Print? Print { get; set; }

    public int Triangles => Indices.Count / 3;

    public Mesh WithSurface(Surface surface)
    {
        Surface = surface;
        return this;
    }

    public Mesh Each(Func<Vertex, Vertex> change)
    {
        for (var i = 0; i < Vertices.Count; i++)
            Vertices[i] = change(Vertices[i]);
        return this;
    }

    /// <summary>Appends the other mesh; blend shapes of the same name become one.</summary>
    public Mesh Add(Mesh other)
    {
        var first = Vertices.Count;
        Join(BlendShapes, other.BlendShapes);
        Join(BlendNormals, other.BlendNormals);
        Vertices.AddRange(other.Vertices);
        Bones.AddRange(other.Bones);
        Indices.AddRange(other.Indices.Select(corner => corner + first));
        return this;

        void Join(Dictionary<string, Vector3[]> ours, Dictionary<string, Vector3[]> theirs)
        {
            foreach (var name in ours.Keys.Union(theirs.Keys).ToArray())
                ours[name] =
                [
                    .. ours.GetValueOrDefault(name) ?? new Vector3[first],
                    .. theirs.GetValueOrDefault(name) ?? new Vector3[other.Vertices.Count],
                ];
        }
    }

    public Mesh Copy() => new Mesh(Surface) { Print = Print }.Add(this);

    /// <summary>The same piece on the other side of the body.</summary>
    public Mesh Mirror()
    {
        var other = Copy()
            .Each(vertex =>
            {
                vertex.Position.X = -vertex.Position.X;
                vertex.Normal.X = -vertex.Normal.X;
                return vertex;
            });
        other.FlipWinding();
        return other;
    }

    /// <summary>Adds the triangles of a grid of vertices that begins at the given one, row by row.</summary>
    public void AddGrid(int first, int rows, int columns, bool flipped = false)
    {
        for (var y = 0; y < rows; y++)
        for (var x = 0; x < columns; x++)
        {
            var a = first + y * (columns + 1) + x;
            var b = a + 1;
            var c = a + columns + 1;
            var d = a + columns + 2;
            Indices.AddRange(flipped ? [a, b, c, b, d, c] : [a, c, b, b, c, d]);
        }
    }

    /// <summary>Reverses the winding of all triangles, and keeps the normals.</summary>
    public void FlipWinding()
    {
        for (var i = 0; i < Indices.Count; i += 3)
            (Indices[i + 1], Indices[i + 2]) = (Indices[i + 2], Indices[i + 1]);
    }

    /// <summary>Drops vertices that no triangle uses. Only for meshes without bones and blend shapes of their own.</summary>
    public Mesh Compact()
    {
        var old = Vertices.ToArray();
        var newIndices = new Dictionary<int, int>();
        Vertices.Clear();
        for (var i = 0; i < Indices.Count; i++)
        {
            if (!newIndices.TryGetValue(Indices[i], out var newIndex))
            {
                newIndex = Vertices.Count;
                newIndices[Indices[i]] = newIndex;
                Vertices.Add(old[Indices[i]]);
            }
            Indices[i] = newIndex;
        }
        return this;
    }

    /// <summary>Computes smooth normals; vertices at the same position share theirs.</summary>
    public Mesh SmoothNormals()
    {
        // Positions that differ by less than a twentieth of a millimetre are the same.
        static (int, int, int) Rounded(Vector3 p) => ((int)MathF.Round(p.X * 2e4f), (int)MathF.Round(p.Y * 2e4f), (int)MathF.Round(p.Z * 2e4f));
        var sums = new Dictionary<(int, int, int), Vector3>();
        for (var i = 0; i < Indices.Count; i += 3)
        {
            var a = Vertices[Indices[i]].Position;
            var b = Vertices[Indices[i + 1]].Position;
            var c = Vertices[Indices[i + 2]].Position;
            var face = Vector3.Cross(b - a, c - a);
            foreach (var corner in (ReadOnlySpan<Vector3>)[a, b, c])
                sums[Rounded(corner)] = sums.GetValueOrDefault(Rounded(corner)) + face;
        }
        return Each(vertex =>
        {
            var sum = sums.GetValueOrDefault(Rounded(vertex.Position));
            vertex.Normal = sum.LengthSquared() > 1e-22f ? Vector3.Normalize(sum) : Vector3.UnitY;
            return vertex;
        });
    }
}
