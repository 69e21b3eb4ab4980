using System.Collections.Concurrent;
using System.IO.Hashing;
using System.Xml.Linq;

namespace Engine;

/// <summary>
/// What was read from files and never changes, by what is in them, as long as somebody has it. Apps of one process that get the same store
/// parse and decode each file once, and of the pictures only those that somebody sees. Works on any thread.
/// </summary>
internal sealed class SharedFiles
{
    private readonly ConcurrentDictionary<UInt128, WeakReference<object>> _known = [];

    /// <summary>Reads a PNG, JPEG or WebP file; throws for anything else.</summary>
    public DecodedPicture ReadPicture(ReadOnlySpan<byte> file) => Read(file, DecodedPicture.ReadAtLeisure);

    /// <summary>The root element, for reading only.</summary>
    public XElement ReadXml(byte[] file) => Read(file, _ => AssetFile.ParseXml(file));

    private T Read<T>(ReadOnlySpan<byte> file, Func<ReadOnlySpan<byte>, T> read)
        where T : class
    {
        var key = XxHash128.HashToUInt128(file);
        if (_known.TryGetValue(key, out var reference) && reference.TryGetTarget(out var known) && known is T same)
            return same;
        var content = read(file);
        _known[key] = new WeakReference<object>(content);
        return content;
    }
}
