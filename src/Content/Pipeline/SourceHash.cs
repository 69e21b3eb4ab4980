using System.IO.Hashing;
using System.Security.Cryptography;
using System.Text;

namespace Tesmira.Content;

/// <summary>A hash that changes whenever one of the given files does.</summary>
internal static class SourceHash
{
    /// <summary>The hash of files and folders, whose paths are relative to the root. A folder of "content" may still be missing.</summary>
    public static string Of(string root, IEnumerable<string> sources)
    {
        var files = sources.SelectMany(source => Files(root, source)).Distinct().Order(StringComparer.Ordinal);
        return Of(string.Concat(files.Select(file => $"{file}\n{XxHash128.HashToUInt128(File.ReadAllBytes(Path.Combine(root, file)))}\n")));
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
