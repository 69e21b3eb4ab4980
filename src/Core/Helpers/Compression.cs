/*
 * Packs and unpacks byte arrays in memory, as raw DEFLATE or as gzip. The two public classes only
 * choose the stream type, and the file-local helper moves the bytes.
 */
using System.IO.Compression;

namespace Tesmira.Core;

/// <summary>Raw DEFLATE, without header or checksum.</summary>
public static class DeflateUtil
{
    public static byte[] Compress(byte[] data) => Compression.Pack(data, static to => new DeflateStream(to, CompressionMode.Compress));

    public static byte[] Decompress(byte[] buffer) => Compression.Unpack(new DeflateStream(new MemoryStream(buffer), CompressionMode.Decompress));
}

public static class GzipUtil
{
    public static byte[] Compress(byte[] data) => Compression.Pack(data, static to => new GZipStream(to, CompressionMode.Compress));

    public static byte[] Decompress(byte[] buffer) => Compression.Unpack(new GZipStream(new MemoryStream(buffer), CompressionMode.Decompress));
}

file static class Compression
{
    public static byte[] Pack(byte[] data, Func<Stream, Stream> open)
    {
        var packed = new MemoryStream();
        // The packer must be disposed before the result is read, because it writes its last bytes
        // only then. ToArray still works on a MemoryStream that has been closed with it.
        using (var packer = open(packed))
            packer.Write(data);
        return packed.ToArray();
    }

    public static byte[] Unpack(Stream unpacker)
    {
        var data = new MemoryStream();
        using (unpacker)
            unpacker.CopyTo(data);
        return data.ToArray();
    }
}
