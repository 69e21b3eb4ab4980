/*
 * Splits a GLB file into its JSON and binary chunks, and puts them together again. Read checks the
 * header, then walks the chunks, each with its length and kind in front. Both parts are slices of
 * the memory passed in, not copies, so that memory must stay unchanged while they are used. Write
 * works out the padded sizes first and fills a single array.
 */
using System.Buffers.Binary;

namespace Engine;

/// <summary>The container format of a GLB file: a JSON part and a binary part.</summary>
public readonly record struct GlbFile(ReadOnlyMemory<byte> Json, ReadOnlyMemory<byte> Binary)
{
    /// <summary>
    /// Numbers are little-endian, so the lowest byte, 0x67 or "g", comes first in the file.
    /// </summary>
    private const uint Magic = 0x46546C67; // "glTF"
    private const uint JsonChunk = 0x4E4F534A; // "JSON"
    private const uint BinaryChunk = 0x004E4942; // "BIN"
    private const int HeaderSize = 12;
    private const int ChunkHeaderSize = 8;

    public static GlbFile Read(ReadOnlyMemory<byte> file)
    {
        if (file.Length < HeaderSize || BinaryPrimitives.ReadUInt32LittleEndian(file.Span) != Magic)
            throw new InvalidDataException("This is no GLB file.");
        var version = BinaryPrimitives.ReadUInt32LittleEndian(file.Span[4..]);
        if (version != 2)
            throw new InvalidDataException($"This GLB file has version {version}; only 2 can be read.");

        var result = new GlbFile();
        var rest = file[HeaderSize..];
        while (rest.Length >= ChunkHeaderSize)
        {
            var length = BinaryPrimitives.ReadUInt32LittleEndian(rest.Span);
            // The uint and the int are compared as long, so a huge length is caught here and the
            // casts to int below cannot overflow.
            if (length > rest.Length - ChunkHeaderSize)
                throw new InvalidDataException("The GLB file ends too early.");
            var content = rest.Slice(ChunkHeaderSize, (int)length);
            // The first chunk with content of each kind counts; later ones and unknown kinds are
            // skipped.
            result = BinaryPrimitives.ReadUInt32LittleEndian(rest.Span[4..]) switch
            {
                JsonChunk when result.Json.IsEmpty => result with { Json = content },
                BinaryChunk when result.Binary.IsEmpty => result with { Binary = content },
                _ => result,
            };
            rest = rest[(ChunkHeaderSize + (int)length)..];
        }
        return result.Json.IsEmpty ? throw new InvalidDataException("The GLB file has no JSON part.") : result;
    }

    public byte[] Write()
    {
        var json = Padded(Json.Length);
        var binary = Padded(Binary.Length);
        // With 5 bytes of JSON and 3 of binary: 12 + 8 + 8 + 8 + 4 = 40. Without binary content
        // its chunk is left out, header included.
        var file = new byte[HeaderSize + ChunkHeaderSize + json + (binary > 0 ? ChunkHeaderSize + binary : 0)];
        WriteNumbers(file, Magic, 2, (uint)file.Length);
        // JSON is padded with spaces, which a parser ignores; zeros would break it. The padding
        // counts towards the chunk's length, so reading the file again returns it as part of the
        // content.
        var rest = WriteChunk(file.AsSpan(HeaderSize), JsonChunk, Json.Span, (byte)' ');
        if (binary > 0)
            WriteChunk(rest, BinaryChunk, Binary.Span, 0);
        return file;
    }

    /// <summary>
    /// Returns what lies behind the chunk, where the next one begins.
    /// </summary>
    private static Span<byte> WriteChunk(Span<byte> to, uint kind, ReadOnlySpan<byte> content, byte padding)
    {
        var length = Padded(content.Length);
        WriteNumbers(to, (uint)length, kind);
        content.CopyTo(to[ChunkHeaderSize..]);
        to.Slice(ChunkHeaderSize + content.Length, length - content.Length).Fill(padding);
        return to[(ChunkHeaderSize + length)..];
    }

    private static void WriteNumbers(Span<byte> to, params ReadOnlySpan<uint> numbers)
    {
        for (var i = 0; i < numbers.Length; i++)
            BinaryPrimitives.WriteUInt32LittleEndian(to[(i * 4)..], numbers[i]);
    }

    /// <summary>Every part ends on a multiple of four.</summary>
    private static int Padded(int length) => (length + 3) & ~3;
}
