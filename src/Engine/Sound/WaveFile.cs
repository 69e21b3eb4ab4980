/*
 * Turns an uncompressed WAV stream into a clip of 16-bit samples. The public method walks the
 * chunks, remembers the format chunk and hands over to the private one at the first data chunk
 * that follows it. That one checks the format, then reads and converts block by block. The stream
 * must be seekable, and it is closed at the end.
 */
using System.Buffers.Binary;
using System.Runtime.InteropServices;
using System.Text;

namespace Engine;

/// <summary>Reads WAV files with plain samples: whole numbers of 8 to 32 bits, or floats.</summary>
internal static class WaveFile
{
    private const int Pcm = 1;
    private const int IeeeFloat = 3;

    /// <summary>Means that the real format comes later, in a longer header.</summary>
    private const int Extensible = 0xFFFE;

    /// <summary>How many samples are read at once. A piece of music fills many megabytes, which must not be in memory several times.</summary>
    private const int SamplesAtOnce = 1 << 14;

    public static AudioClip Read(Stream file)
    {
        // Latin1 maps each byte to one character, so reading 4 characters advances exactly 4
        // bytes.
        using var reader = new BinaryReader(file, Encoding.Latin1);
        if (new string(reader.ReadChars(12)) is not ['R', 'I', 'F', 'F', _, _, _, _, 'W', 'A', 'V', 'E'])
            throw new InvalidDataException("This is no WAV file.");

        ReadOnlySpan<byte> format = [];
        while (file.Position + 8 <= file.Length)
        {
            var name = new string(reader.ReadChars(4));
            var size = reader.ReadUInt32();
            // A size that reaches past the end of the file is cut to what is left.
            var length = (int)Math.Min(size, file.Length - file.Position);
            // The bit depth ends at byte 16 of the format. Data that comes before a format is
            // skipped.
            if (name == "data" && format.Length >= 16)
                return Read(format, file, length);
            // Chunks begin at even offsets.
            var next = Math.Min(file.Position + length + size % 2, file.Length);
            if (name == "fmt ")
                format = reader.ReadBytes(length);
            file.Position = next;
        }

        throw new InvalidDataException("The WAV file holds no sound.");
    }

    private static AudioClip Read(ReadOnlySpan<byte> format, Stream data, int length)
    {
        var kind = BinaryPrimitives.ReadUInt16LittleEndian(format);
        // The real kind is at bytes 24 and 25. With a shorter header the kind stays Extensible and
        // is refused below.
        if (kind == Extensible && format.Length >= 26)
            kind = BinaryPrimitives.ReadUInt16LittleEndian(format[24..]);
        var bits = BinaryPrimitives.ReadUInt16LittleEndian(format[14..]);
        if (kind is not (Pcm or IeeeFloat) || bits is not (8 or 16 or 24 or 32) || (kind == IeeeFloat && bits != 32))
            throw new InvalidDataException($"The WAV file is packed (kind {kind}, {bits} bits). Save it with plain samples.");

        var bytes = bits / 8;
        // The division drops an incomplete last sample: 10 bytes at 24 bits give 3 samples.
        var samples = new short[length / bytes];
        Span<byte> buffer = new byte[SamplesAtOnce * bytes];
        for (var i = 0; i < samples.Length; i++)
        {
            var offset = i % SamplesAtOnce * bytes;
            // Refills the buffer at each block's start: 20000 samples are read as 16384, then
            // 3616.
            if (offset == 0)
                data.ReadExactly(buffer[..(Math.Min(SamplesAtOnce, samples.Length - i) * bytes)]);
            samples[i] = AudioClip.Pack(Sample(buffer.Slice(offset, bytes), kind == IeeeFloat));
        }
        return new AudioClip(samples, BinaryPrimitives.ReadUInt16LittleEndian(format[2..]), BinaryPrimitives.ReadInt32LittleEndian(format[4..]));
    }

    /// <summary>
    /// Three bytes are shifted to the top of an int so that their sign bit becomes its sign: 00 00
    /// 80 gives -1.
    /// </summary>
    private static float Sample(ReadOnlySpan<byte> bytes, bool isFloat) =>
        bytes.Length switch
        {
            // Only samples of 8 bits have no sign.
            1 => (bytes[0] - 128) / 128f,
            2 => BinaryPrimitives.ReadInt16LittleEndian(bytes) / 32768f,
            3 => (bytes[0] << 8 | bytes[1] << 16 | bytes[2] << 24) / 2147483648f,
            _ => isFloat ? MemoryMarshal.Read<float>(bytes) : BinaryPrimitives.ReadInt32LittleEndian(bytes) / 2147483648f,
        };
}
