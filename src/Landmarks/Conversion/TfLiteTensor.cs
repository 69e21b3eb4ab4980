/*
 * Decodes the bytes of a constant tensor into numbers. Floats widens half precision, then hands
 * sparse tensors to Densify, which walks the storage levels recursively and puts each stored value
 * in its place in a zeroed array. Ints doesn't look at the type, so the caller must know that the
 * tensor holds 32-bit integers.
 */
using System.Runtime.InteropServices;

namespace Tesmira.Landmarks;

/// <summary>A tensor of a TFLite graph; only constants have data.</summary>
internal sealed record TfLiteTensor(string Name, int[] Shape, int Type, byte[] Data, FlatTable? Sparsity)
{
    private const int Float32 = 0;
    private const int Float16 = 1;

    public int[] Ints() => MemoryMarshal.Cast<byte, int>(Data).ToArray();

    /// <summary>All values, including the zeros that a sparse tensor leaves out.</summary>
    public float[] Floats()
    {
        var stored = Type switch
        {
            Float32 => MemoryMarshal.Cast<byte, float>(Data).ToArray(),
            Float16 => Array.ConvertAll(MemoryMarshal.Cast<byte, Half>(Data).ToArray(), half => (float)half),
            _ => throw new NotSupportedException($"Tensor {Name} is of type {Type}."),
        };
        return Sparsity is null ? stored : Densify(stored, Sparsity);
    }

    /// <summary>Each level of the storage is a dimension, or one of a block; it is dense, or lists the indices that it has.</summary>
    private float[] Densify(float[] stored, FlatTable sparsity)
    {
        // Numbers below the tensor's rank are its own axes; higher ones are block dimensions,
        // which blockMap assigns to axes.
        var order = sparsity.Vector<int>(0);
        var blockMap = sparsity.Vector<int>(1);
        var levels = sparsity.Tables(2);
        var segments = Array.ConvertAll(levels, level => Indices(level, 2));
        var indices = Array.ConvertAll(levels, level => Indices(level, 4));
        var dense = new float[Shape.Aggregate(1, (product, size) => product * size)];
        var path = new int[levels.Length];
        // Stored values are used up in the order of the walk, so the levels must be visited as
        // they were stored.
        var next = 0;
        Walk(0, 0);
        return dense;

        // The parent is the entry's position among all those of the level above. A dense level
        // computes the next one: parent 2, size 4 and index 1 give 9. In a sparse level, segments
        // [0, 2, 3] give parent 0 the entries 0 and 1, and parent 1 the entry 2.
        void Walk(int level, int parent)
        {
            if (level == levels.Length)
                dense[Offset()] = stored[next++];
            else if (segments[level] is [])
                for (path[level] = 0; path[level] < levels[level].Int(1); path[level]++)
                    Walk(level + 1, parent * levels[level].Int(1) + path[level]);
            else
                for (var i = segments[level][parent]; i < segments[level][parent + 1]; i++)
                {
                    path[level] = indices[level][i];
                    // Passes the entry's position, not its index, because the next level counts
                    // its segments by entries.
                    Walk(level + 1, i);
                }
        }

        int Offset()
        {
            Span<int> position = stackalloc int[Shape.Length];
            for (var level = 0; level < levels.Length; level++)
            {
                var axis = order[level] < Shape.Length ? order[level] : blockMap[order[level] - Shape.Length];
                // A block's level refines the position on its axis: block 2 of size 4 with index 3
                // inside gives 2 * 4 + 3 = 11. At an axis's first level the position is still 0,
                // so the size has no effect.
                position[axis] = position[axis] * levels[level].Int(1) + path[level];
            }
            var offset = 0;
            for (var axis = 0; axis < Shape.Length; axis++)
                offset = offset * Shape[axis] + position[axis];
            return offset;
        }
    }

    /// <summary>A union: one field tells the width of the numbers, the next holds them.</summary>
    private static int[] Indices(FlatTable level, int field) =>
        level.Table(field + 1) is not { } numbers
            ? []
            : level.Byte(field) switch
            {
                1 => numbers.Vector<int>(0),
                2 => Array.ConvertAll(numbers.Vector<ushort>(0), number => (int)number),
                _ => Array.ConvertAll(numbers.Vector<byte>(0), number => (int)number),
            };
}
