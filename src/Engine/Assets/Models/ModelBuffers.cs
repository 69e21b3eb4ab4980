/*
 * Turns accessors, which describe arrays by index, into new arrays of numbers, vectors, colours
 * and matrices. The typed methods end in Elements, which checks the element type, makes an array
 * of zeros, lets Read fill it from a buffer view and then lets ReadSparse overwrite single
 * elements. View does the bounds check of the view itself, and Read checks the accessor against
 * that view. Values come out as the file has them; mirroring into the engine's space is left to
 * the callers.
 */
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>Reads the numbers of a model out of its binary part. An offset or length outside of that part is an error.</summary>
internal sealed class ModelBuffers(ModelJson json, ReadOnlyMemory<byte> binary)
{
    /// <summary>
    /// Returns a window into the shared binary part, not a copy.
    /// </summary>
    public ReadOnlyMemory<byte> View(int index)
    {
        var view = json.BufferViews.At(index, "buffer view");
        if (view.Buffer != 0 || json.Buffers is [{ Uri: not null }, ..])
            throw new InvalidDataException("The model keeps its data in other files, which cannot be read.");
        // Subtracting the length, rather than adding it to the offset, cannot overflow once both
        // are known not to be negative. With 100 bytes, an offset of 90 and a length of 20, 90 is
        // greater than 80 and the view is refused.
        if (view.ByteOffset < 0 || view.ByteLength < 0 || view.ByteOffset > binary.Length - view.ByteLength)
            throw new InvalidDataException($"Buffer view {index} leaves the file.");
        return binary.Slice((int)view.ByteOffset, (int)view.ByteLength);
    }

    public Vector2[] Vectors2(int accessor) => Elements<Vector2>(accessor, 2);

    public Vector3[] Vectors3(int accessor) => Elements<Vector3>(accessor, 3);

    public Vector4[] Vectors4(int accessor) => Elements<Vector4>(accessor, 4);

    /// <summary>Colours with or without an alpha.</summary>
    public Color[] Colors(int accessor) =>
        json.Accessors.At(accessor, "accessor").Type == "VEC3"
            ? Array.ConvertAll(Vectors3(accessor), color => new Color(color.X, color.Y, color.Z))
            : Elements<Color>(accessor, 4);

    /// <summary>
    /// The 16 numbers keep the order of the file; nothing is transposed here.
    /// </summary>
    public Matrix4x4[] Matrices(int accessor) => Elements<Matrix4x4>(accessor, 16);

    /// <summary>
    /// How many elements an accessor has. Nothing in a file can have more than the file has bytes, so a made-up count never
    /// uses up the memory.
    /// </summary>
    public int CountOf(int accessor) =>
        json.Accessors.At(accessor, "accessor").Count is >= 0 and var count && count <= binary.Length
            ? count
            : throw new InvalidDataException($"Accessor {accessor} leaves the file.");

    public float[] Numbers(int accessor) => Elements<float>(accessor, 1);

    /// <summary>
    /// Goes through floats, as Read converts every component type to float; the cast drops any
    /// fraction.
    /// </summary>
    public int[] Integers(int accessor) => Array.ConvertAll(Numbers(accessor), number => (int)number);

    /// <summary>All elements of an accessor.</summary>
    /// <param name="index">Its number.</param>
    /// <param name="width">How many numbers an element must have.</param>
    private T[] Elements<T>(int index, int width)
        where T : unmanaged
    {
        var accessor = json.Accessors.At(index, "accessor");
        if (ComponentType.WidthOf(accessor.Type) != width)
            throw new InvalidDataException($"Accessor {index} is a {accessor.Type}, which does not belong here.");

        // The array starts as zeros, and these remain where an accessor has neither a buffer view
        // nor sparse values.
        var elements = new T[CountOf(index)];
        // Views the elements as plain floats, so T must consist of exactly as many floats as width
        // says.
        var numbers = MemoryMarshal.Cast<T, float>(elements.AsSpan());
        if (accessor.BufferView is { } view)
            Read(view, accessor.ByteOffset, accessor.ComponentType, accessor.Normalized, width, numbers);
        // Must come after the dense values, since it overwrites some of them.
        if (accessor.Sparse is { } sparse)
            ReadSparse(sparse, accessor, width, numbers);
        return elements;
    }

    private void ReadSparse(ModelSparse sparse, ModelAccessor accessor, int width, Span<float> numbers)
    {
        // Elements has already checked the accessor's count, so this also limits the two arrays
        // below.
        if (sparse.Count < 0 || sparse.Count > accessor.Count)
            throw new InvalidDataException("A sparse accessor replaces more than it has.");
        var indices = new float[sparse.Count];
        var values = new float[sparse.Count * width];
        Read(sparse.Indices.BufferView, sparse.Indices.ByteOffset, sparse.Indices.ComponentType, false, 1, indices);
        Read(sparse.Values.BufferView, sparse.Values.ByteOffset, accessor.ComponentType, accessor.Normalized, width, values);
        for (var i = 0; i < indices.Length; i++)
        {
            if (indices[i] >= accessor.Count)
                throw new InvalidDataException("A sparse accessor replaces what it does not have.");
            // With a width of 3, the second value (i = 1) for index 5 copies numbers 3 to 5 over
            // numbers 15 to 17.
            values.AsSpan(i * width, width).CopyTo(numbers[((int)indices[i] * width)..]);
        }
    }

    /// <summary>
    /// Fills the whole span, whose length decides how many elements are read.
    /// </summary>
    private void Read(int view, long offset, int componentType, bool normalized, int width, Span<float> numbers)
    {
        var size = ComponentType.SizeOf(componentType);
        var count = numbers.Length / width;
        // Without a stride, elements follow each other without gaps.
        var stride = json.BufferViews.At(view, "buffer view").ByteStride ?? size * width;
        var bytes = View(view).Span;
        // Without elements there is no last one for the check below to measure.
        if (count == 0)
            return;
        // The last element needs its own size but not a full stride: three elements of 12 bytes
        // with a stride of 16 at offset 4 need 4 + 32 + 12 = 48 bytes. The sum is a long, and the
        // offset is checked first so that it cannot overflow.
        if (offset < 0 || offset > bytes.Length || stride < size * width || offset + (count - 1L) * stride + size * width > bytes.Length)
            throw new InvalidDataException($"An accessor leaves buffer view {view}.");
        // Packed floats already have the layout of the target and are copied in one go; the rest
        // is converted number by number.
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
