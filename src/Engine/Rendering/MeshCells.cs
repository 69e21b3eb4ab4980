namespace Engine;

/// <summary>
/// The triangles of a large mesh, sorted into the cells of a grid. A camera that stands in a landscape then only draws the cells in its view.
/// </summary>
internal sealed class MeshCells
{
    /// <summary>Smaller meshes are drawn whole, which costs less than choosing cells.</summary>
    private const int MinIndices = 3 * 2000;

    /// <summary>Cells along the longest side of the mesh.</summary>
    private const int MaxCellsAcross = 16;

    /// <summary>Added around each cell's box, in metres, since leaves sway and outlines stand out.</summary>
    private const float Margin = 0.5f;

    /// <summary>Gaps of fewer hidden indices between two visible cells are drawn, too: each further range costs time.</summary>
    private const int MaxGap = 3 * 100;

    private readonly List<Cell> _cells = [];
    private readonly uint[] _counts;
    private readonly nint[] _offsets;

    private MeshCells(Vector3[] points, Span<int> indices, int first)
    {
        var grid = new Grid(Mesh.BoundsOf(points));
        var cellIndices = new int[indices.Length / 3];
        var ends = new int[grid.Count];
        for (var i = 0; i < cellIndices.Length; i++)
        {
            cellIndices[i] = grid.IndexOf((points[indices[i * 3]] + points[indices[i * 3 + 1]] + points[indices[i * 3 + 2]]) / 3);
            ends[cellIndices[i]] += 3;
        }
        for (var i = 1; i < ends.Length; i++)
            ends[i] += ends[i - 1];
        var unsorted = indices.ToArray();
        var nextIndices = new int[grid.Count];
        ends.AsSpan(..^1).CopyTo(nextIndices.AsSpan(1));
        for (var i = 0; i < cellIndices.Length; i++)
        {
            unsorted.AsSpan(i * 3, 3).CopyTo(indices[nextIndices[cellIndices[i]]..]);
            nextIndices[cellIndices[i]] += 3;
        }
        for (var i = 0; i < ends.Length; i++)
        {
            var start = i == 0 ? 0 : ends[i - 1];
            if (ends[i] > start)
                _cells.Add(new Cell(first + start, ends[i] - start, BoxAround(points, indices[start..ends[i]])));
        }
        _counts = new uint[_cells.Count];
        _offsets = new nint[_cells.Count];
    }

    /// <summary>For each range that <see cref="Find"/> found last, its number of indices.</summary>
    public ReadOnlySpan<uint> Counts => _counts;

    /// <summary>For each of these ranges, where it begins in the index buffer, in bytes.</summary>
    public ReadOnlySpan<nint> Offsets => _offsets;

    /// <summary>
    /// Sorts the triangles. Returns null for a mesh that is small or that bones or blend shapes deform. Also for one without coarse levels: it may
    /// come from code, like the mesh of particles, so it may change in every frame and the order of its triangles may matter.
    /// </summary>
    /// <param name="mesh">The mesh that the triangles belong to.</param>
    /// <param name="indices">Three for each triangle.</param>
    /// <param name="first">Where they begin in the index buffer.</param>
    public static MeshCells? Sort(Mesh mesh, Span<int> indices, int first)
    {
        if (indices.Length < MinIndices || mesh.CoarseLevels.Count == 0 || mesh.Weights.Length > 0 || mesh.BlendShapes.Count > 0)
            return null;
        return new MeshCells(mesh.Positions, indices, first);
    }

    /// <summary>Finds the ranges of triangles that can be in view, and returns their number.</summary>
    public int Find(in CameraView view, in Matrix4x4 world)
    {
        var ranges = 0;
        var end = 0;
        foreach (var cell in _cells)
        {
            if (!view.Sees(Boxes.Transform(cell.Box, world)))
                continue;
            if (ranges > 0 && cell.First - end <= MaxGap)
                _counts[ranges - 1] += (uint)(cell.First + cell.Count - end);
            else
            {
                _offsets[ranges] = cell.First * sizeof(int);
                _counts[ranges] = (uint)cell.Count;
                ranges++;
            }
            end = cell.First + cell.Count;
        }
        return ranges;
    }

    private static Bounds BoxAround(Vector3[] points, ReadOnlySpan<int> indices)
    {
        var min = points[indices[0]];
        var max = min;
        foreach (var index in indices)
        {
            min = Vector3.Min(min, points[index]);
            max = Vector3.Max(max, points[index]);
        }
        return new Bounds(min - new Vector3(Margin), max + new Vector3(Margin));
    }

    private readonly record struct Cell(int First, int Count, Bounds Box);

    /// <summary>Cubes side by side that fill a box.</summary>
    private readonly struct Grid(Bounds box)
    {
        private readonly float _edge = Math.Max(Math.Max(box.Size.X, box.Size.Y), Math.Max(box.Size.Z, 1e-6f)) / MaxCellsAcross;

        public int Count => IndexOf(box.Max) + 1;

        public int IndexOf(Vector3 point)
        {
            var across = Whole(box.Size);
            var at = Whole(point - box.Min);
            return at.X + (across.X + 1) * (at.Z + (across.Z + 1) * at.Y);
        }

        private (int X, int Y, int Z) Whole(Vector3 offset) => ((int)(offset.X / _edge), (int)(offset.Y / _edge), (int)(offset.Z / _edge));
    }
}
