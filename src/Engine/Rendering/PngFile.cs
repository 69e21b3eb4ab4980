using System.Buffers.Binary;
using System.IO.Hashing;

namespace Engine;

/// <summary>The chunks of a PNG file: a length, a name, the content and the checksum of both.</summary>
internal static class PngFile
{
    private const int NumberBytes = 4;
    private static ReadOnlySpan<byte> Signature => [0x89, (byte)'P', (byte)'N', (byte)'G', 0x0D, 0x0A, 0x1A, 0x0A];

    /// <summary>Whether this is a PNG file that has arrived whole and undamaged. Much faster than decoding.</summary>
    public static bool IsIntact(ReadOnlySpan<byte> file)
    {
        if (!file.StartsWith(Signature))
            return false;
        var rest = file[Signature.Length..];
        while (rest.Length >= 3 * NumberBytes)
        {
            var length = BinaryPrimitives.ReadUInt32BigEndian(rest);
            if (length > rest.Length - 3 * NumberBytes)
                return false;
            var nameAndContent = rest.Slice(NumberBytes, NumberBytes + (int)length);
            rest = rest[(NumberBytes + nameAndContent.Length)..];
            if (Crc32.HashToUInt32(nameAndContent) != BinaryPrimitives.ReadUInt32BigEndian(rest))
                return false;
            if (nameAndContent.StartsWith("IEND"u8))
                return true;
            rest = rest[NumberBytes..];
        }
        return false;
    }
}
