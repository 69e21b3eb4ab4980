namespace Tesmira.Content;

/// <summary>
/// Cuts meshes along curves. A curve is a solid too: what lies inside it is kept. Both halves of a cut get the same new
/// vertices, so pieces of one cut can be exchanged without a gap.
/// </summary>
internal static class Cutting
{
    /// <summary>Splits the mesh where the solid's surface passes.</summary>
    public static (Mesh Inside, Mesh Outside) Cut(this Mesh mesh, Solid solid)
    {
        var distance = mesh.Vertices.Select(vertex => solid(vertex.Position) is var d && d == 0 ? 1e-9f : d).ToArray();
        var shared = new Dictionary<(int, int), Vertex>();
        var inside = new Half(mesh, At);
        var outside = new Half(mesh, At);
        for (var i = 0; i < mesh.Indices.Count; i += 3)
        {
            var a = mesh.Indices[i];
            var b = mesh.Indices[i + 1];
            var c = mesh.Indices[i + 2];
            var aIn = distance[a] < 0;
            var bIn = distance[b] < 0;
            var cIn = distance[c] < 0;
            if (aIn == bIn && bIn == cIn)
            {
                var whole = aIn ? inside : outside;
                whole.Add(whole.Old(a), whole.Old(b), whole.Old(c));
                continue;
            }
            // The corners are turned until a is alone on its side.
            if (aIn == bIn)
                (a, b, c) = (c, a, b);
            else if (aIn == cIn)
                (a, b, c) = (b, c, a);
            var (own, other) = distance[a] < 0 ? (inside, outside) : (outside, inside);
            own.Add(own.Old(a), own.New(a, b), own.New(a, c));
            other.Add(other.New(a, b), other.Old(b), other.Old(c));
            other.Add(other.New(a, b), other.Old(c), other.New(a, c));
        }
        return (inside.Mesh, outside.Mesh);

        Vertex At(int a, int b)
        {
            if (shared.TryGetValue((a, b), out var vertex))
                return vertex;
            var from = mesh.Vertices[a];
            var to = mesh.Vertices[b];
            var low = 0f;
            var high = 1f;
            var t = distance[a] / (distance[a] - distance[b]);
            // The surface curves between the two points, so the intersection is found by bisection.
            for (var round = 0; round < 7; round++)
            {
                if (solid(Vector3.Lerp(from.Position, to.Position, t)) < 0 == distance[a] < 0)
                    low = t;
                else
                    high = t;
                t = (low + high) / 2;
            }
            return shared[(a, b)] = Vertex.Lerp(from, to, t);
        }
    }

    /// <summary>What lies inside the solid.</summary>
    public static Mesh Keep(this Mesh mesh, Solid solid) => mesh.Cut(solid).Inside;

    /// <summary>Keeps what lies inside and rolls the cut edge inwards: a clean hem with visible thickness, whatever the curve.</summary>
    /// <param name="depth">How far the inner side reaches back along the cloth.</param>
    /// <param name="lean">How far it moves away from the cloth, for each metre of its depth: a little, because cloth bulges.</param>
    public static Mesh Hem(this Mesh mesh, Solid solid, float thickness = .0028f, float depth = .012f, float lean = .28f)
    {
        var result = mesh.Keep(solid);
        var edges = new HashSet<(int, int)>();
        for (var i = 0; i < result.Indices.Count; i++)
            edges.Add((result.Indices[i], result.Indices[i % 3 == 2 ? i - 2 : i + 1]));
        var rims = new Dictionary<int, int>();
        foreach (var (a, b) in edges.Where(edge => !edges.Contains((edge.Item2, edge.Item1)) && OnCurve(edge.Item1) && OnCurve(edge.Item2)).ToArray())
        {
            var p = Rim(a);
            var q = Rim(b);
            result.Indices.AddRange([b, a, p, b, p, q]);
            for (var row = 0; row < 2; row++)
                result.Indices.AddRange([q + row, p + row, p + row + 1, q + row, p + row + 1, q + row + 1]);
        }
        return result;

        bool OnCurve(int vertex) => MathF.Abs(solid(result.Vertices[vertex].Position)) < .0006f;

        // Three vertices for each one on the edge: a little out, over the rim, and back along the inside of the cloth.
        int Rim(int edge)
        {
            if (rims.TryGetValue(edge, out var first))
                return first;
            first = result.Vertices.Count;
            rims[edge] = first;
            var start = result.Vertices[edge];
            var outward = solid.Normal(start.Position);
            outward = Vector3.Normalize(outward - start.Normal * Vector3.Dot(outward, start.Normal));
            var vertex = start;
            vertex.Position += outward * thickness * .25f;
            vertex.Normal = Vector3.Normalize(start.Normal + outward);
            result.Vertices.Add(vertex);
            vertex.Position = start.Position - start.Normal * thickness;
            vertex.Normal = Vector3.Normalize(outward - start.Normal * .4f);
            result.Vertices.Add(vertex);
            vertex.Position -= outward * depth + start.Normal * (.0005f + depth * lean);
            vertex.Normal = -start.Normal;
            vertex.Outline = 0;
            vertex.Shadow = .7f;
            result.Vertices.Add(vertex);
            return first;
        }
    }

    private sealed class Half(Mesh source, Func<int, int, Vertex> cut)
    {
        private readonly Dictionary<int, int> _old = [];
        private readonly Dictionary<(int, int), int> _new = [];

        public Mesh Mesh { get; } = new(source.Surface) { Print = source.Print };

        public void Add(int a, int b, int c) => Mesh.Indices.AddRange([a, b, c]);

        public int Old(int vertex)
        {
            if (_old.TryGetValue(vertex, out var index))
                return index;
            Mesh.Vertices.Add(source.Vertices[vertex]);
            return _old[vertex] = Mesh.Vertices.Count - 1;
        }

        public int New(int a, int b)
        {
            var edge = a < b ? (a, b) : (b, a);
            if (_new.TryGetValue(edge, out var index))
                return index;
            Mesh.Vertices.Add(cut(edge.Item1, edge.Item2));
            return _new[edge] = Mesh.Vertices.Count - 1;
        }
    }
}
