using System.Runtime.InteropServices;

namespace Engine;

/// <summary>Reads the numbers of a model out of its binary part. Whatever leaves the part is an error.</summary>
internal sealed class ModelBuffers(ModelJson json, ReadOnlyMemory<byte> binary)
{
    public ReadOnlyMemory<byte> View(int index)
    {
        var view = json.BufferViews.At(index, "buffer view");
        if (view.Buffer != 0 || json.Buffers is [{ Uri: not null }, ..])
            throw new InvalidDataException("The model keeps its data in other files, which cannot be read.");
        if (view.ByteOffset < 0 || view.ByteLength < 0 || view.ByteOffset > binary.Length - view.ByteLength)
            throw new InvalidDataException($"Buffer view {index} leaves the file.");
        return binary.Slice((int)view.ByteOffset, (int)view.ByteLength);
    }

    public Vector2[] Vectors2(int accessor) => MemoryMarshal.Cast<float, Vector2>(Numbers(accessor, 2)).ToArray();

    public Vector3[] Vectors3(int accessor) => MemoryMarshal.Cast<float, Vector3>(Numbers(accessor, 3)).ToArray();

    public Vector4[] Vectors4(int accessor) => MemoryMarshal.Cast<float, Vector4>(Numbers(accessor, 4)).ToArray();

    /// <summary>Colours with or without an alpha.</summary>
    public Color[] Colors(int accessor) =>
        json.Accessors.At(accessor, "accessor").Type == "VEC3"
            ? Array.ConvertAll(Vectors3(accessor), color => new Color(color.X, color.Y, color.Z))
            : MemoryMarshal.Cast<float, Color>(Numbers(accessor, 4)).ToArray();

    public Matrix4x4[] Matrices(int accessor) => MemoryMarshal.Cast<float, Matrix4x4>(Numbers(accessor, 16)).ToArray();

    /// <summary>
    /// How many elements an accessor has. Nothing in a file can have more than the file has bytes, so a made-up count never
    /// asks for all memory.
    /// </summary>
    public int CountOf(int accessor) =>
        json.Accessors.At(accessor, "accessor").Count is >= 0 and var count && count <= binary.Length
            ? count
            : throw new InvalidDataException($"Accessor {accessor} leaves the file.");

    /// <summary>All numbers of an accessor that has this many for each element.</summary>
    public float[] Numbers(int index, int width)
    {
        var accessor = json.Accessors.At(index, "accessor");
        if (ComponentType.WidthOf(accessor.Type) != width)
            throw new InvalidDataException($"Accessor {index} is a {accessor.Type}, which does not belong here.");

        var numbers = new float[CountOf(index) * width];
        if (accessor.BufferView is { } view)
            Read(view, accessor.ByteOffset, accessor.ComponentType, accessor.Normalized, width, numbers);
        if (accessor.Sparse is { } sparse)
            ReadSparse(sparse, accessor, width, numbers);
        return numbers;
    }

    public int[] Integers(int accessor) => Array.ConvertAll(Numbers(accessor, 1), number => (int)number);

    private void ReadSparse(ModelSparse sparse, ModelAccessor accessor, int width, float[] numbers)
    {
        if (sparse.Count < 0 || sparse.Count > accessor.Count)
            throw new InvalidDataException("A sparse accessor replaces more than it has.");
        var places = new float[sparse.Count];
        var values = new float[sparse.Count * width];
        Read(sparse.Indices.BufferView, sparse.Indices.ByteOffset, sparse.Indices.ComponentType, false, 1, places);
        Read(sparse.Values.BufferView, sparse.Values.ByteOffset, accessor.ComponentType, accessor.Normalized, width, values);
        for (var i = 0; i < places.Length; i++)
        {
            if (places[i] >= accessor.Count)
                throw new InvalidDataException("A sparse accessor replaces what it does not have.");
            values.AsSpan(i * width, width).CopyTo(numbers.AsSpan((int)places[i] * width));
        }
    }

    private void Read(int view, long offset, int componentType, bool normalized, int width, float[] numbers)
    {
        var size = ComponentType.SizeOf(componentType);
        var count = numbers.Length / width;
        var stride = json.BufferViews.At(view, "buffer view").ByteStride ?? size * width;
        var bytes = View(view).Span;
        if (count == 0)
            return;
        if (offset < 0 || offset > bytes.Length || stride < size * width || offset + (count - 1L) * stride + size * width > bytes.Length)
            throw new InvalidDataException($"An accessor leaves buffer view {view}.");
        if (componentType == ComponentType.Float && stride == size * width)
        {
            MemoryMarshal.Cast<byte, float>(bytes.Slice((int)offset, numbers.Length * size)).CopyTo(numbers);
            return;
        }

        for (var i = 0; i < count; i++)
        for (var component = 0; component < width; component++)
            numbers[i * width + component] = ComponentType.Read(bytes[((int)offset + i * stride + component * size)..], componentType, normalized);
    }
}
