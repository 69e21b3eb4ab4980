namespace Tesmira.Content;

/// <summary>
/// Levels of detail: fewer triangles between the vertices of a mesh, for when it is small on the screen. Where colours or normals meet in an
/// edge, several vertices share a position; they move together, so that no gap opens.
/// </summary>
internal sealed class CoarseTriangles
{
    /// <summary>How far each level may be off, in pixels at the size from which the engine uses it. Nobody looks closely at what is tiny.</summary>
    private static readonly float[] Errors = [.5f, .5f, .7f, 1];

    /// <summary>Smaller meshes cost little as they are.</summary>
    private const int MinIndices = 600;

    /// <summary>A list with more than this share of the triangles would only take room.</summary>
    private const float MaxShare = .85f;

    private readonly List<Vertex> _vertices;
    private readonly Func<int, bool> _isFixed;
    private readonly Dictionary<Vector3, int> _positionIndices = [];
    private readonly List<List<int>> _verticesAt = [];
    private HashSet<int> _flat = [];

    private CoarseTriangles(List<Vertex> vertices, Func<int, bool> isFixed)
    {
        _vertices = vertices;
        _isFixed = isFixed;
    }

    /// <summary>A list for each of the engine's coarse levels; none where little can be spared.</summary>
    /// <param name="vertices">Of the mesh.</param>
    /// <param name="corners">Three for each triangle.</param>
    /// <param name="size">Of the whole, in metres.</param>
    /// <param name="isFixed">Whether a vertex must stay, as one that a blend shape moves.</param>
    public static IReadOnlyList<int[]> Of(List<Vertex> vertices, int[] corners, float size, Func<int, bool> isFixed)
    {
        if (corners.Length < MinIndices)
            return [];
        var levels = new List<int[]>();
        var last = corners;
        foreach (var (height, error) in Engine.LevelOfDetail.CoarseBelow.Zip(Errors))
        {
            var coarse = new CoarseTriangles(vertices, isFixed).Reduce(last, size * error / height);
            if (coarse.Length < last.Length * MaxShare)
                last = coarse;
            levels.Add(last);
        }
        return last == corners ? [] : levels;
    }

    private int[] Reduce(int[] corners, float error)
    {
        // Triangles without area would seem to be borders, which stay as they are.
        corners = [.. corners.Chunk(3).Where(triangle => triangle.DistinctBy(PositionIndex).Count() == 3).SelectMany(triangle => triangle)];
        _flat = [.. corners.Chunk(3).SelectMany(FlatCorners)];
        var joined = Array.ConvertAll(corners, PositionIndex);
        var borders = FindBorders(corners, joined);
        var kept = new List<int>();
        var left = Engine.MeshSimplifier.ToError(
            [.. _verticesAt.Select(vertices => _vertices[vertices[0]].Position)],
            [.. _verticesAt.Select(NormalOf)],
            joined,
            error,
            _ => float.PositiveInfinity,
            _ => 1,
            MayMerge,
            kept,
            (a, b) => borders.Contains((Math.Min(a, b), Math.Max(a, b))),
            isTiny: true
        );
        return [.. left.Select((position, i) => Nearest(corners[kept[i / 3] * 3 + i % 3], position))];
    }

    /// <summary>The edges where two triangles look different: the rims of dots and stripes.</summary>
    private HashSet<(int, int)> FindBorders(int[] corners, int[] positions)
    {
        var sides = new Dictionary<(int, int), (int, int)>();
        var borders = new HashSet<(int, int)>();
        for (var i = 0; i < corners.Length; i++)
        {
            var next = i % 3 == 2 ? i - 2 : i + 1;
            var (low, high) = positions[i] < positions[next] ? (i, next) : (next, i);
            var edge = (positions[low], positions[high]);
            var side = (corners[low], corners[high]);
            if (sides.TryAdd(edge, side))
                continue;
            var (otherLow, otherHigh) = sides[edge];
            if (!LookAlike(_vertices[side.Item1], _vertices[otherLow]) || !LookAlike(_vertices[side.Item2], _vertices[otherHigh]))
                borders.Add(edge);
        }
        return borders;
    }

    private int PositionIndex(int vertex)
    {
        var position = _vertices[vertex].Position;
        if (!_positionIndices.TryGetValue(position, out var index))
        {
            _positionIndices[position] = index = _verticesAt.Count;
            _verticesAt.Add([]);
        }
        if (!_verticesAt[index].Contains(vertex))
            _verticesAt[index].Add(vertex);
        return index;
    }

    private Vector3 NormalOf(List<int> vertices) =>
        Vector3.Normalize(vertices.Aggregate(default(Vector3), (sum, vertex) => sum + Vector3.Normalize(_vertices[vertex].Normal)));

    /// <summary>Those of a triangle's corners whose normals are perpendicular to it.</summary>
    private IEnumerable<int> FlatCorners(int[] triangle)
    {
        var positions = Array.ConvertAll(triangle, vertex => _vertices[vertex].Position);
        var normal = Vector3.Normalize(Vector3.Cross(positions[1] - positions[0], positions[2] - positions[0]));
        return triangle.Where(vertex => MathF.Abs(Vector3.Dot(normal, Vector3.Normalize(_vertices[vertex].Normal))) > .999f);
    }

    /// <summary>Whether each vertex at the first position has one at the second that looks like it.</summary>
    private bool MayMerge(int from, int to) =>
        _verticesAt[from].TrueForAll(vertex => !_isFixed(vertex) && _verticesAt[to].Exists(other => MayReplace(vertex, other)))
        && TexturePointsAt(from) <= TexturePointsAt(to);

    /// <summary>
    /// Two or more at a seam of the texture. What lies there may only move along the seam, or the triangles on one side would show the whole texture
    /// between the two points.
    /// </summary>
    private int TexturePointsAt(int position) => _verticesAt[position].Select(vertex => _vertices[vertex].Uv).Distinct().Count();

    /// <summary>A flat surface stays evenly lit: with the normals of a rounded edge it would look stained.</summary>
    private bool MayReplace(int vertex, int other) =>
        LookAlike(_vertices[vertex], _vertices[other])
        && (!_flat.Contains(vertex) || Vector3.Dot(Vector3.Normalize(_vertices[vertex].Normal), Vector3.Normalize(_vertices[other].Normal)) > .99f);

    /// <summary>The vertex at the position that looks most like this one, on the same side of a seam.</summary>
    private int Nearest(int vertex, int position)
    {
        var own = _vertices[vertex];
        return _verticesAt[position]
            .MinBy(index =>
            {
                var other = _vertices[index];
                return (!LookAlike(own, other), Vector2.Distance(own.Uv, other.Uv), -Vector3.Dot(own.Normal, other.Normal));
            });
    }

    private static bool LookAlike(in Vertex a, in Vertex b) =>
        (a.Tint - b.Tint).LengthSquared() < .004f
        && MathF.Abs(a.Shadow - b.Shadow) < .1f
        && MathF.Abs(a.Outline - b.Outline) < .5f
        && MathF.Abs(a.Group - b.Group) < .5f;
}
