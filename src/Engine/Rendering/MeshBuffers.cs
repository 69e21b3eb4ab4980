using System.Buffers;
using Silk.NET.OpenGL;

namespace Engine;

/// <summary>A mesh on the card: a vertex buffer, and an index buffer with the triangles of all parts.</summary>
internal sealed class MeshBuffers : IDisposable
{
    /// <summary>As many as the shaders' bone block holds.</summary>
    public const int MaxBones = 256;

    private readonly GL _gl;
    private readonly GpuHandle _vertices;
    private readonly GpuHandle _indices;
    private readonly GpuHandle _array;

    /// <summary>Where each part's triangles lie in the index buffer: those of all parts in full detail, then those of each coarser level.</summary>
    private readonly List<(int First, int Count, MeshCells? Cells)> _ranges = [];
    private int _parts;
    private int _version = -1;

    public MeshBuffers(GpuContext gpu)
    {
        Gpu = gpu;
        _gl = gpu.Gl;
        _vertices = new GpuHandle(gpu, GpuKind.Buffer, _gl.GenBuffer());
        _indices = new GpuHandle(gpu, GpuKind.Buffer, _gl.GenBuffer());
        _array = new GpuHandle(gpu, GpuKind.VertexArray, _gl.GenVertexArray());
    }

    public GpuContext Gpu { get; }
    public uint Array => _array.Id;
    public BlendShapeTexture? Shapes { get; private set; }

    public void Update(Mesh mesh)
    {
        if (_version == mesh.Version)
            return;
        if (mesh.BindPoses.Length > MaxBones)
            throw new InvalidOperationException($"The mesh '{mesh.Name}' has {mesh.BindPoses.Length} bones; {MaxBones} is the most.");
        _version = mesh.Version;
        Shapes?.Dispose();
        Shapes = mesh.BlendShapes.Count > 0 ? new BlendShapeTexture(Gpu, mesh) : null;
        Gpu.Bindings.BindVertexArray(Array);
        UploadVertices(mesh);
        UploadIndices(mesh);
    }

    /// <summary>Draws a part; the array must be bound.</summary>
    /// <param name="part">Its index.</param>
    /// <param name="level">The level of detail: 0 for all triangles, higher for fewer. Beyond the coarsest level, that one is drawn.</param>
    /// <param name="copies">The number of instances.</param>
    public unsafe void Draw(int part, int level, int copies)
    {
        var (first, count, _) = RangeOf(part, level);
        Gpu.Counts.Draws++;
        Gpu.Counts.Triangles += copies * count / 3;
        var offset = (void*)(first * sizeof(int));
        if (copies == 1)
            _gl.DrawElements(PrimitiveType.Triangles, (uint)count, DrawElementsType.UnsignedInt, offset);
        else
            _gl.DrawElementsInstanced(PrimitiveType.Triangles, (uint)count, DrawElementsType.UnsignedInt, offset, (uint)copies);
    }

    /// <summary>Draws a part once, without what lies outside the view.</summary>
    public unsafe void DrawVisible(int part, int level, in CameraView view, in Matrix4x4 world)
    {
        if (RangeOf(part, level).Cells is not { } cells)
        {
            Draw(part, level, 1);
            return;
        }
        var ranges = cells.Find(view, world);
        Gpu.Counts.Draws++;
        foreach (var count in cells.Counts[..ranges])
            Gpu.Counts.Triangles += count / 3;
        fixed (uint* counts = cells.Counts)
        fixed (nint* offsets = cells.Offsets)
            _gl.MultiDrawElements(PrimitiveType.Triangles, counts, DrawElementsType.UnsignedInt, (void**)offsets, (uint)ranges);
    }

    public void Dispose()
    {
        _vertices.Dispose();
        _indices.Dispose();
        _array.Dispose();
        Shapes?.Dispose();
    }

    /// <summary>Uploads the mesh's arrays one after the other. In place of a missing array, shaders read a constant.</summary>
    private unsafe void UploadVertices(Mesh mesh)
    {
        var rows = Shapes is null ? [] : Shapes.Rows;
        var total =
            SizeOf(mesh.Positions)
            + SizeOf(mesh.Normals)
            + SizeOf(mesh.Uvs)
            + SizeOf(mesh.Uvs2)
            + SizeOf(mesh.Colors)
            + SizeOf(mesh.Tangents)
            + SizeOf(mesh.Weights)
            + SizeOf(rows);
        Gpu.Counts.BytesUploaded += total;
        _gl.BindBuffer(BufferTargetARB.ArrayBuffer, _vertices.Id);
        _gl.BufferData(BufferTargetARB.ArrayBuffer, (nuint)total, null, BufferUsageARB.StaticDraw);
        var at = 0;
        // The locations are those of the inputs in Common.glsl.
        Send(0, mesh.Positions, ref at, 3);
        Send(1, mesh.Normals, ref at, 3);
        Send(2, mesh.Uvs, ref at, 2);
        Send(3, mesh.Uvs2, ref at, 2);
        Send(4, mesh.Colors, ref at, 4);
        Send(5, mesh.Tangents, ref at, 4);
        // Two inputs read the same array: each vertex has the indices of four bones, then their weights.
        SetIntegerAttribute(6, mesh.Weights, at);
        Send(7, mesh.Weights, ref at, 4, offset: 4 * sizeof(int));
        SetIntegerAttribute(8, rows, at);
        Send(null, rows, ref at, 1);
    }

    private unsafe void Send<T>(uint? input, T[] values, ref int at, int components, int offset = 0)
        where T : unmanaged
    {
        if (input is { } location)
        {
            Switch(location, values.Length > 0);
            _gl.VertexAttribPointer(location, components, VertexAttribPointerType.Float, false, (uint)sizeof(T), (void*)(at + offset));
        }
        if (values.Length > 0)
            _gl.BufferSubData<T>(BufferTargetARB.ArrayBuffer, at, values);
        at += SizeOf(values);
    }

    /// <summary>Lets a shader input read the integers with which each value begins.</summary>
    private unsafe void SetIntegerAttribute<T>(uint input, T[] values, int at)
        where T : unmanaged
    {
        Switch(input, values.Length > 0);
        _gl.VertexAttribIPointer(input, Math.Min(4, sizeof(T) / sizeof(int)), VertexAttribIType.Int, (uint)sizeof(T), (void*)at);
    }

    private void Switch(uint input, bool on)
    {
        if (on)
            _gl.EnableVertexAttribArray(input);
        else
            _gl.DisableVertexAttribArray(input);
    }

    private static unsafe int SizeOf<T>(T[] values)
        where T : unmanaged => values.Length * sizeof(T);

    private void UploadIndices(Mesh mesh)
    {
        var total = CountOf(mesh.Parts);
        foreach (var parts in mesh.CoarseLevels)
            total += CountOf(parts);
        var all = ArrayPool<int>.Shared.Rent(total);
        _parts = mesh.Parts.Count;
        _ranges.Clear();
        var end = AppendIndices(mesh, mesh.Parts, all, 0);
        foreach (var parts in mesh.CoarseLevels)
            end = AppendIndices(mesh, parts, all, end);
        Gpu.Counts.BytesUploaded += total * sizeof(int);
        _gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, _indices.Id);
        _gl.BufferData<int>(BufferTargetARB.ElementArrayBuffer, all.AsSpan(0, total), BufferUsageARB.StaticDraw);
        ArrayPool<int>.Shared.Return(all);
    }

    private (int First, int Count, MeshCells? Cells) RangeOf(int part, int level) =>
        _ranges[Math.Min(level, _ranges.Count / _parts - 1) * _parts + part];

    private static int CountOf(IReadOnlyList<int[]> parts)
    {
        var count = 0;
        for (var i = 0; i < parts.Count; i++)
            count += parts[i].Length;
        return count;
    }

    /// <summary>Copies each part's triangles, notes where they lie, and returns the index after the last.</summary>
    private int AppendIndices(Mesh mesh, IReadOnlyList<int[]> parts, int[] all, int first)
    {
        for (var i = 0; i < parts.Count; i++)
        {
            parts[i].CopyTo(all, first);
            _ranges.Add((first, parts[i].Length, MeshCells.Sort(mesh, all.AsSpan(first, parts[i].Length), first)));
            first += parts[i].Length;
        }
        return first;
    }
}
