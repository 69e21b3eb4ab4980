using System.Collections.Concurrent;
using System.IO.Hashing;
using System.Reflection;
using System.Xml.Linq;

namespace Engine;

/// <summary>
/// What never changes. Apps of one process that get the same store look through their classes once, and parse or decode each file once; of the
/// pictures only those that somebody sees. Works on any thread.
/// </summary>
internal sealed class SharedContent
{
    /// <summary>By the names of the assemblies.</summary>
    private readonly ConcurrentDictionary<string, AuthoredClasses> _classes = [];

    /// <summary>By what is in the file, as long as somebody has it.</summary>
    private readonly ConcurrentDictionary<UInt128, WeakReference<object>> _known = [];

    /// <summary>Reads a PNG, JPEG or WebP file; throws for anything else.</summary>
    public DecodedPicture ReadPicture(ReadOnlySpan<byte> file) => Read(file, DecodedPicture.ReadAtLeisure);

    /// <summary>The root element, for reading only.</summary>
    public XElement ReadXml(byte[] file) => Read(file, _ => AssetFile.ParseXml(file));

    /// <summary>The classes of these assemblies that files may name.</summary>
    public AuthoredClasses ClassesOf(IReadOnlyList<Assembly> assemblies) =>
        _classes.GetOrAdd(string.Join('|', assemblies), _ => new AuthoredClasses(assemblies));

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
