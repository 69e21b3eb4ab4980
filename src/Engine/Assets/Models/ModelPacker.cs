using System.Runtime.InteropServices;
using System.Text.Json.Nodes;

namespace Engine;

/// <summary>
/// The binary part of a model that is being written. Its pieces are announced first, so that the JSON can name them, and
/// made when the file is packed, which works on any thread.
/// </summary>
internal sealed class ModelPacker(ModelJson json)
{
    private const int Alignment = 4;

    private readonly List<Func<ReadOnlyMemory<byte>>> _pieces = [];

    /// <summary>Announces a piece and returns the index of its buffer view.</summary>
    public int Add(Func<ReadOnlyMemory<byte>> make)
    {
        _pieces.Add(make);
        json.BufferViews.Add(new ModelBufferView());
        return _pieces.Count - 1;
    }

    /// <summary>Announces an array. The type tells how many numbers each element has.</summary>
    public int Add<T>(string type, int componentType, T[] elements, Func<T, T>? convert = null)
        where T : unmanaged =>
        Add(
            new ModelAccessor
            {
                Type = type,
                ComponentType = componentType,
                Count = elements.Length,
                BufferView = Add(() => BytesOf(elements, convert)),
            }
        );

    /// <summary>Announces points, with their bounds in the accessor.</summary>
    public int AddPoints(Vector3[] points)
    {
        var accessor = Add("VEC3", ComponentType.Float, points, Mirror.Point);
        SetBounds(json.Accessors[accessor], points);
        return accessor;
    }

    /// <summary>Announces differences of which most are zero, such as those of blend shapes: only the others take up space.</summary>
    public int AddDifferences(Vector3[] differences)
    {
        int[] moved = [.. Enumerable.Range(0, differences.Length).Where(i => differences[i] != Vector3.Zero).DefaultIfEmpty()];
        var accessor = new ModelAccessor
        {
            Type = "VEC3",
            ComponentType = ComponentType.Float,
            Count = differences.Length,
        };
        accessor.Sparse = new ModelSparse
        {
            Count = moved.Length,
            Indices = new ModelSparsePart { BufferView = Add(() => BytesOf(moved)), ComponentType = ComponentType.UnsignedInt },
            Values = new ModelSparsePart { BufferView = Add(() => BytesOf(Array.ConvertAll(moved, i => Mirror.Point(differences[i])))) },
        };
        SetBounds(accessor, differences);
        return Add(accessor);
    }

    /// <summary>Makes all pieces and writes their offsets and lengths into the JSON.</summary>
    public ReadOnlyMemory<byte> Pack(JsonObject target)
    {
        using var binary = new MemoryStream();
        for (var i = 0; i < _pieces.Count; i++)
        {
            var piece = _pieces[i]();
            var view = target["bufferViews"]![i]!;
            view["byteOffset"] = binary.Length;
            view["byteLength"] = piece.Length;
            binary.Write(piece.Span);
            binary.SetLength((binary.Length + Alignment - 1) / Alignment * Alignment);
            binary.Position = binary.Length;
        }
        target["buffers"]![0]!["byteLength"] = binary.Length;
        return binary.GetBuffer().AsMemory(0, (int)binary.Length);
    }

    private int Add(ModelAccessor accessor)
    {
        json.Accessors.Add(accessor);
        return json.Accessors.Count - 1;
    }

    private static void SetBounds(ModelAccessor accessor, Vector3[] points)
    {
        var bounds = Mesh.BoundsOf(points);
        // Points are mirrored in X on their way out, which swaps the bounds of X.
        accessor.Min = [-bounds.Max.X, bounds.Min.Y, bounds.Min.Z];
        accessor.Max = [-bounds.Min.X, bounds.Max.Y, bounds.Max.Z];
    }

    private static ReadOnlyMemory<byte> BytesOf<T>(T[] elements, Func<T, T>? convert = null)
        where T : unmanaged =>
        MemoryMarshal.AsBytes((convert == null ? elements : Array.ConvertAll(elements, element => convert(element))).AsSpan()).ToArray();
}
