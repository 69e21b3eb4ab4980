/*
 * Reads fields on demand by following offsets within one shared byte array. Find looks a field up
 * in the table's vtable, and the typed readers decode what lies there or return a default if it is
 * absent. Nested tables are new views on the same bytes, while vectors and texts are copied out.
 */
using System.Runtime.InteropServices;
using System.Text;

namespace Tesmira.Landmarks;

/// <summary>A table inside a FlatBuffer, read in place. Fields are identified by their index in the schema.</summary>
internal sealed class FlatTable(byte[] file, int start)
{
    /// <summary>
    /// The file begins with the position of its root table.
    /// </summary>
    public static FlatTable Root(byte[] file) => new(file, BitConverter.ToInt32(file));

    public int Int(int field, int fallback = 0) => Find(field) is { } at ? BitConverter.ToInt32(file, at) : fallback;

    public int Byte(int field) => Find(field) is { } at ? (sbyte)file[at] : 0;

    public FlatTable? Table(int field) => Find(field) is { } at ? new FlatTable(file, Follow(at)) : null;

    public string Text(int field) => Encoding.UTF8.GetString(Vector<byte>(field));

    public T[] Vector<T>(int field)
        where T : struct
    {
        var (first, count) = FindVector(field);
        return MemoryMarshal.Cast<byte, T>(file.AsSpan(first))[..count].ToArray();
    }

    /// <summary>
    /// The elements are 4-byte offsets, each counted from its own place.
    /// </summary>
    public FlatTable[] Tables(int field)
    {
        var (first, count) = FindVector(field);
        return [.. Enumerable.Range(0, count).Select(i => new FlatTable(file, Follow(first + 4 * i)))];
    }

    private int Follow(int offsetAt) => offsetAt + BitConverter.ToInt32(file, offsetAt);

    /// <summary>
    /// Skips the 4-byte count before the elements. An absent field gives a count of 0, hence an
    /// empty result.
    /// </summary>
    private (int First, int Count) FindVector(int field) => Find(field) is { } at ? (Follow(at) + 4, BitConverter.ToInt32(file, Follow(at))) : (0, 0);

    private int? Find(int field)
    {
        var vtable = start - BitConverter.ToInt32(file, start);
        // The offsets come after two lengths, of the vtable and of the table.
        var entry = 4 + 2 * field;
        // A vtable of 8 bytes covers fields 0 and 1; field 2, at entry 8, lies past its end and
        // counts as absent, as does a stored 0.
        var offset = entry < BitConverter.ToUInt16(file, vtable) ? BitConverter.ToUInt16(file, vtable + entry) : 0;
        return offset == 0 ? null : start + offset;
    }
}
