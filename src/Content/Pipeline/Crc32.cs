namespace Tesmira.Content;

/// <summary>The checksum of zip files, by which a download is checked.</summary>
internal static class Crc32
{
    private static readonly uint[] Table = [.. Enumerable.Range(0, 256).Select(i => Shift((uint)i))];

    public static uint Of(ReadOnlySpan<byte> bytes)
    {
        var crc = ~0u;
        foreach (var value in bytes)
            crc = (crc >> 8) ^ Table[(crc ^ value) & 0xff];
        return ~crc;
    }

    private static uint Shift(uint value)
    {
        for (var bit = 0; bit < 8; bit++)
            // The polynomial of CRC-32, with its bits in reverse.
            value = (value >> 1) ^ ((value & 1) * 0xedb88320);
        return value;
    }
}
