namespace Engine;

/// <summary>
/// Simplifies a mesh by collapsing edges whose loss shows least (quadric error metric). The vertices that stay keep their exact position and
/// normal, so seams, bone weights and toon light stay true.
/// </summary>
public sealed class MeshSimplifier
{
    private const int Terms = 11; // ten of the squared distance to the planes around, and their area

    /// <summary>Lines are thin: without this weight, the flat triangles around a vertex would outweigh them.</summary>
    private const float LineWeight = 4;

    private readonly Vector3[] _points;
    private readonly Vector3[] _normals;
    private readonly int[] _indices;
    private readonly List<int>[] _trianglesAt;
    private readonly double[] _planes;
    private readonly float[] _care;
    private readonly bool[] _isVertexLocked;
    private readonly bool[] _isVertexRemoved;
    private readonly bool[] _isTriangleRemoved;
    private readonly int[] _version;
    private readonly PriorityQueue<(int From, int To, int FromVersion, int ToVersion), double> _queue = new();
    private readonly double _limit;
    private readonly Func<int, int, bool>? _mayMerge;
    private readonly Func<int, int, bool>? _isLine;
    private readonly bool _isTiny;
    private int _triangles;

    private MeshSimplifier(
        Vector3[] points,
        Vector3[] normals,
        int[] indices,
        float error,
        Func<Vector3, float> care,
        Func<int, int, bool>? mayMerge,
        Func<int, int, bool>? isLine = null,
        bool isTiny = false
    )
    {
        _points = points;
        _normals = normals;
        _mayMerge = mayMerge;
        _isLine = isLine;
        _isTiny = isTiny;
        _indices = [.. indices];
        _triangles = indices.Length / 3;
        _care = [.. _points.Select(care)];
        _trianglesAt = [.. _points.Select(_ => new List<int>(8))];
        _planes = new double[_points.Length * Terms];
        _isVertexLocked = new bool[_points.Length];
        _isVertexRemoved = new bool[_points.Length];
        _version = new int[_points.Length];
        _isTriangleRemoved = new bool[_triangles];
        _limit = error * error * 1.3;
    }

    /// <summary>
    /// Collapses edges while the surface stays within the error, and returns the triangles that are left. Edges never grow beyond the
    /// longest that is useful at a place; "care" below 1 allows more error there. "mayMerge" tells whether the first vertex may give way
    /// to the second, and "kept" receives the index of each triangle that is left. "isLine" tells whether an edge is visible, such as where two
    /// colours meet: it moves no further than the surface. "isTiny" allows needles and leaning triangles, which are only visible from close up.
    /// </summary>
    public static int[] ToError(
        Vector3[] points,
        Vector3[] normals,
        int[] indices,
        float error,
        Func<Vector3, float> longestEdge,
        Func<Vector3, float> care,
        Func<int, int, bool>? mayMerge = null,
        List<int>? kept = null,
        Func<int, int, bool>? isLine = null,
        bool isTiny = false
    )
    {
        var simplifier = new MeshSimplifier(points, normals, indices, error, care, mayMerge, isLine, isTiny);
        var left = simplifier.Run(longestEdge, 0);
        kept?.AddRange(Enumerable.Range(0, indices.Length / 3).Where(triangle => !simplifier._isTriangleRemoved[triangle]));
        return left;
    }

    /// <summary>Collapses edges until this share of the triangles is left, or until more would tear a border or fold the surface.</summary>
    /// <param name="mayMerge">Whether the first vertex may give way to the second.</param>
    public static int[] ToShare(Vector3[] points, Vector3[] normals, int[] indices, float share, Func<int, int, bool> mayMerge) =>
        new MeshSimplifier(points, normals, indices, float.PositiveInfinity, _ => 1, mayMerge).Run(
            _ => float.PositiveInfinity,
            (int)(indices.Length / 3 * share)
        );

    private int[] Run(Func<Vector3, float> longestEdge, int fewestTriangles)
    {
        Prepare();
        Collapse(longestEdge, fewestTriangles);
        return [.. _indices.Where((_, i) => !_isTriangleRemoved[i / 3])];
    }

    private void Prepare()
    {
        var edges = new Dictionary<(int, int), int>();
        for (var triangle = 0; triangle < _isTriangleRemoved.Length; triangle++)
        {
            AddPlanes(triangle);
            for (var k = 0; k < 3; k++)
            {
                var a = _indices[triangle * 3 + k];
                var b = _indices[triangle * 3 + (k + 1) % 3];
                _trianglesAt[a].Add(triangle);
                var edge = a < b ? (a, b) : (b, a);
                edges[edge] = edges.GetValueOrDefault(edge) + 1;
            }
        }
        foreach (var ((a, b), count) in edges)
            if (count != 2)
            {
                _isVertexLocked[a] = true;
                _isVertexLocked[b] = true;
            }
        foreach (var (a, b) in edges.Keys)
        {
            EnqueueCollapse(a, b);
            EnqueueCollapse(b, a);
        }
    }

    /// <summary>Adds the triangle's plane to its vertices, and for each of its edges that is a line, a plane that stands upright on it.</summary>
    private void AddPlanes(int triangle)
    {
        var indices = _indices.AsSpan(triangle * 3, 3);
        var point = _points[indices[0]];
        var normal = Vector3.Cross(_points[indices[1]] - point, _points[indices[2]] - point);
        var area = normal.Length();
        if (area < 1e-14f)
            return;
        normal /= area;
        AddPlane(normal, point, area, indices);
        if (_isLine == null)
            return;
        for (var k = 0; k < 3; k++)
        {
            var a = indices[k];
            var b = indices[(k + 1) % 3];
            if (_isLine(a, b))
                AddPlane(Vector3.Normalize(Vector3.Cross(normal, _points[b] - _points[a])), _points[a], area * LineWeight, [a, b]);
        }
    }

    private void AddPlane(Vector3 normal, Vector3 point, float weight, ReadOnlySpan<int> vertices)
    {
        double x = normal.X;
        double y = normal.Y;
        double z = normal.Z;
        double d = -Vector3.Dot(normal, point);
        ReadOnlySpan<double> plane = [x * x, x * y, x * z, x * d, y * y, y * z, y * d, z * z, z * d, d * d, 1];
        foreach (var vertex in vertices)
            for (var k = 0; k < Terms; k++)
                _planes[vertex * Terms + k] += plane[k] * weight;
    }

    /// <summary>Mean squared distance to the planes of both vertices; short edges and equal normals go first.</summary>
    private double Cost(int from, int to)
    {
        Span<double> q = stackalloc double[Terms];
        for (var k = 0; k < Terms; k++)
            q[k] = _planes[from * Terms + k] + _planes[to * Terms + k];
        double x = _points[to].X;
        double y = _points[to].Y;
        double z = _points[to].Z;
        var squares = q[0] * x * x + q[4] * y * y + q[7] * z * z + q[9];
        var mixed = q[1] * x * y + q[2] * x * z + q[5] * y * z + q[3] * x + q[6] * y + q[8] * z;
        var length = (_points[from] - _points[to]).LengthSquared();
        var bend = 1 - Vector3.Dot(_normals[from], _normals[to]);
        return _care[to] * (Math.Max(squares + 2 * mixed, 0) / q[10] + length * (1.5e-4 + .007 * bend));
    }

    private void EnqueueCollapse(int from, int to)
    {
        if (_isVertexLocked[from] || _mayMerge?.Invoke(from, to) == false)
            return;
        var cost = Cost(from, to);
        if (cost < _limit)
            _queue.Enqueue((from, to, _version[from], _version[to]), cost);
    }

    private void Collapse(Func<Vector3, float> longestEdge, int fewestTriangles)
    {
        var around = new HashSet<int>();
        var aroundTarget = new HashSet<int>();
        while (_triangles > fewestTriangles && _queue.TryDequeue(out var edge, out _))
        {
            var (from, to, _, _) = edge;
            if (_isVertexRemoved[from] || _isVertexRemoved[to] || _version[from] != edge.FromVersion || _version[to] != edge.ToVersion)
                continue;
            Neighbours(from, around);
            Neighbours(to, aroundTarget);
            if (!around.Contains(to) || around.Count(aroundTarget.Contains) != 2 || !IsCollapseValid(from, to, around, longestEdge(_points[to])))
                continue;
            Merge(from, to);
            Neighbours(to, aroundTarget);
            foreach (var neighbour in aroundTarget)
            {
                EnqueueCollapse(to, neighbour);
                EnqueueCollapse(neighbour, to);
            }
        }
    }

    private void Neighbours(int vertex, HashSet<int> found)
    {
        found.Clear();
        foreach (var triangle in _trianglesAt[vertex])
            for (var k = 0; k < 3; k++)
                if (_indices[triangle * 3 + k] != vertex)
                    found.Add(_indices[triangle * 3 + k]);
    }

    /// <summary>Whether no edge grows too long and no triangle turns away from its normals or becomes a needle.</summary>
    private bool IsCollapseValid(int from, int to, HashSet<int> around, float longest)
    {
        foreach (var neighbour in around)
            if (neighbour != to && (_points[neighbour] - _points[to]).LengthSquared() > longest * longest)
                return false;
        var minThickness = _isTiny ? .05f : .12f;
        var minAlignment = _isTiny ? .2f : .55f;
        foreach (var triangle in _trianglesAt[from])
        {
            var indices = _indices.AsSpan(triangle * 3, 3);
            if (indices.Contains(to))
                continue;
            var a = Moved(indices[0]);
            var b = Moved(indices[1]);
            var c = Moved(indices[2]);
            var face = Vector3.Cross(_points[b] - _points[a], _points[c] - _points[a]);
            var area = face.Length();
            var longestSide = MathF.Max(
                (_points[b] - _points[a]).LengthSquared(),
                MathF.Max((_points[c] - _points[b]).LengthSquared(), (_points[a] - _points[c]).LengthSquared())
            );
            if (area < longestSide * minThickness)
                return false;
            face /= area;
            if (
                Vector3.Dot(face, _normals[a]) < minAlignment
                || Vector3.Dot(face, _normals[b]) < minAlignment
                || Vector3.Dot(face, _normals[c]) < minAlignment
            )
                return false;
        }
        return true;

        int Moved(int vertex) => vertex == from ? to : vertex;
    }

    private void Merge(int from, int to)
    {
        foreach (var triangle in _trianglesAt[from])
        {
            var indices = _indices.AsSpan(triangle * 3, 3);
            if (indices.Contains(to))
            {
                _isTriangleRemoved[triangle] = true;
                _triangles--;
                foreach (var vertex in indices)
                    if (vertex != from)
                        _trianglesAt[vertex].Remove(triangle);
            }
            else
            {
                indices.Replace(from, to);
                _trianglesAt[to].Add(triangle);
            }
        }
        _isVertexRemoved[from] = true;
        for (var k = 0; k < Terms; k++)
            _planes[to * Terms + k] += _planes[from * Terms + k];
        _version[to]++;
    }
}
