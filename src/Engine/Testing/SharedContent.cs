using System.Collections.Concurrent;
using System.IO.Hashing;
using System.Reflection;
using System.Xml.Linq;

namespace Engine;

/// <summary>
/// Caches what never changes. Apps of one process that share this cache look through their classes only once, and parse or decode each file
/// only once; images only when they are needed. Works on any thread.
/// </summary>
internal sealed class SharedContent
{
    /// <summary>By the names of the assemblies.</summary>
    private readonly ConcurrentDictionary<string, AuthoredClasses> _classes = [];

    /// <summary>By a hash of the file's content. Held weakly, so only as long as an app uses it.</summary>
    private readonly ConcurrentDictionary<UInt128, WeakReference<object>> _known = [];

    /// <summary>Reads a PNG, JPEG or WebP file; throws for anything else.</summary>
    public DecodedPicture ReadPicture(ReadOnlySpan<byte> file) => Read(file, DecodedPicture.ReadLazily);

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
