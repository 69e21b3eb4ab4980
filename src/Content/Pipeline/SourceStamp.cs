using System.Security.Cryptography;
using System.Text;

namespace Tesmira.Content;

/// <summary>One text that changes whenever any of some files does.</summary>
internal static class SourceStamp
{
    /// <summary>The stamp of files and folders, named from the root. A folder of "content" may still be missing.</summary>
    public static string Of(string root, IEnumerable<string> sources)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        foreach (var file in sources.SelectMany(source => Files(root, source)).Distinct().Order(StringComparer.Ordinal))
        {
            hash.AppendData(Encoding.UTF8.GetBytes(file + "\n"));
            hash.AppendData(SHA256.HashData(File.ReadAllBytes(Path.Combine(root, file))));
        }
        return Convert.ToHexStringLower(hash.GetHashAndReset())[..32];
    }

    public static string Of(string text) => Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(text)))[..32];

    private static IEnumerable<string> Files(string root, string source)
    {
        var path = Path.Combine(root, source);
        if (File.Exists(path))
            return [source];
        if (!Directory.Exists(path))
            return source.StartsWith("content/") ? [] : throw new ContentException($"The source {source} does not exist.");
        return Directory.EnumerateFiles(path, "*", SearchOption.AllDirectories).Select(file => Path.GetRelativePath(root, file).Replace('\\', '/'));
    }
}
