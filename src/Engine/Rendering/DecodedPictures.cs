using System.Collections.Concurrent;
using System.IO.Hashing;

namespace Engine;

/// <summary>
/// The pictures that some texture still has, by what is in their files. Apps of one process that get the same store decode each of them once.
/// Works on any thread.
/// </summary>
internal sealed class DecodedPictures
{
    private readonly ConcurrentDictionary<UInt128, WeakReference<DecodedPicture>> _known = [];

    /// <summary>Reads a PNG, JPEG or WebP file; throws for anything else.</summary>
    public DecodedPicture Read(ReadOnlySpan<byte> file)
    {
        var key = XxHash128.HashToUInt128(file);
        if (_known.TryGetValue(key, out var reference) && reference.TryGetTarget(out var known))
            return known;
        var picture = DecodedPicture.Read(file);
        _known[key] = new WeakReference<DecodedPicture>(picture);
        return picture;
    }
}
