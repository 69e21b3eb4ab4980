/*
 * Decodes the numbers of glTF accessors. SizeOf times WidthOf gives the bytes of a packed element,
 * so a VEC3 of Float takes 4 * 3 = 12. Read turns one number into a float, and clamps normalized
 * signed ones because -128 / 127 would lie just below -1.
 */
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>The types of numbers in the binary part of a model, by their codes in the file.</summary>
internal static class ComponentType
{
    /// <summary>
    /// The glTF format fixes these codes. 5124 is not among them, so SizeOf throws for it.
    /// </summary>
    public const int Byte = 5120;
    public const int UnsignedByte = 5121;
    public const int Short = 5122;
    public const int UnsignedShort = 5123;
    /// <summary>
    /// A float holds whole numbers exactly up to 16,777,216; Read may round larger ones.
    /// </summary>
    public const int UnsignedInt = 5125;
    public const int Float = 5126;

    /// <summary>
    /// Rejects unknown codes, which Read would take for Float.
    /// </summary>
    public static int SizeOf(int type) =>
        type switch
        {
            Byte or UnsignedByte => 1,
            Short or UnsignedShort => 2,
            UnsignedInt or Float => 4,
            _ => throw new InvalidDataException($"There is no component type {type}."),
        };

    /// <summary>How many numbers an element has.</summary>
    public static int WidthOf(string element) =>
        element switch
        {
            "SCALAR" => 1,
            "VEC2" => 2,
            "VEC3" => 3,
            "VEC4" => 4,
            "MAT4" => 16,
            _ => throw new InvalidDataException($"Elements of the type '{element}' cannot be read."),
        };

    /// <summary>One number; a normalized one lies between -1 and 1.</summary>
    public static float Read(ReadOnlySpan<byte> bytes, int type, bool normalized) =>
        (type, normalized) switch
        {
            (Byte, false) => (sbyte)bytes[0],
            (Byte, true) => Math.Max((sbyte)bytes[0] / 127f, -1),
            (UnsignedByte, false) => bytes[0],
            (UnsignedByte, true) => bytes[0] / 255f,
            (Short, false) => MemoryMarshal.Read<short>(bytes),
            (Short, true) => Math.Max(MemoryMarshal.Read<short>(bytes) / 32767f, -1),
            (UnsignedShort, false) => MemoryMarshal.Read<ushort>(bytes),
            (UnsignedShort, true) => MemoryMarshal.Read<ushort>(bytes) / 65535f,
            (UnsignedInt, _) => MemoryMarshal.Read<uint>(bytes),
            _ => MemoryMarshal.Read<float>(bytes),
        };
}
