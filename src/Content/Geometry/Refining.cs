namespace Tesmira.Content;

/// <summary>Adds vertices only where something needs them, such as the edge of a shadow or of a painted spot.</summary>
internal static class Refining
{
    private const int MaxRounds = 13;

    /// <summary>Halves edges as long as <paramref name="middleOf"/> returns a vertex. Neighbouring triangles share it, so no cracks open.</summary>
    public static Mesh Refine(this Mesh mesh, Func<Vertex, Vertex, Vertex?> middleOf)
    {
        var middles = new Dictionary<(int, int), int>();
        List<int> open = [.. mesh.Indices];
        mesh.Indices.Clear();
        for (var round = 0; round < MaxRounds && open.Count > 0; round++)
        {
            var next = new List<int>();
            for (var i = 0; i < open.Count; i += 3)
                Split(open[i], open[i + 1], open[i + 2], next);
            open = next;
        }
        mesh.Indices.AddRange(open);
        return mesh;

        void Split(int a, int b, int c, List<int> next)
        {
            var ab = Middle(a, b);
            var bc = Middle(b, c);
            var ca = Middle(c, a);
            if (ab < 0 && bc < 0 && ca < 0)
            {
                mesh.Indices.AddRange([a, b, c]);
                return;
            }
            // The corners are turned until the first edge is split, and the last only if all are.
            while (ab < 0 || (ca >= 0 && bc < 0))
                (a, b, c, ab, bc, ca) = (b, c, a, bc, ca, ab);
            next.AddRange(
                bc < 0 ? [a, ab, c, ab, b, c]
                : ca >= 0 ? [a, ab, ca, ab, b, bc, ca, bc, c, ab, bc, ca]
                : Length(a, bc) < Length(ab, c) ? [ab, b, bc, a, ab, bc, a, bc, c]
                : (ReadOnlySpan<int>)[ab, b, bc, a, ab, c, ab, bc, c]
            );
        }

        float Length(int a, int b) => Vector3.DistanceSquared(mesh.Vertices[a].Position, mesh.Vertices[b].Position);

        int Middle(int a, int b)
        {
            var edge = (Math.Min(a, b), Math.Max(a, b));
            if (middles.TryGetValue(edge, out var known))
                return known;
            if (middleOf(mesh.Vertices[a], mesh.Vertices[b]) is not { } middle)
                return middles[edge] = -1;
            mesh.Vertices.Add(middle);
            return middles[edge] = mesh.Vertices.Count - 1;
        }
    }

    /// <summary>Drops the triangles for which <paramref name="isDropped"/> returns true, and the vertices that only they used.</summary>
    public static Mesh Without(this Mesh mesh, Func<Vector3, Vector3, Vector3, bool> isDropped)
    {
        int[] all = [.. mesh.Indices];
        mesh.Indices.Clear();
        for (var i = 0; i < all.Length; i += 3)
            if (!isDropped(mesh.Vertices[all[i]].Position, mesh.Vertices[all[i + 1]].Position, mesh.Vertices[all[i + 2]].Position))
                mesh.Indices.AddRange(all.AsSpan(i, 3));
        return mesh.Compact();
    }
}
