using System.Text;

namespace Tesmira.Content;

/// <summary>
/// Takes what a generator makes and keeps it in a folder of its own until all content is put together. May be called from several
/// threads.
/// </summary>
internal sealed class ContentOutput(string folder)
{
    public const string BuiltInFolder = "built-in";
    public const string BundleFolder = "bundles";
    public const string MasterFolder = "master";

    /// <summary>A file that is available before the first download, at the path by which code loads it, followed by its extension.</summary>
    public void WriteBuiltIn(string path, ReadOnlySpan<byte> bytes) => Write(Path.Combine(BuiltInFolder, path), bytes);

    public void WriteBuiltIn(string path, string text) => WriteBuiltIn(path, Encoding.UTF8.GetBytes(text));

    /// <summary>A file of a bundle. The bundle's name may hold "shader" or "master": such bundles are fetched at the start.</summary>
    public void WriteBundled(string bundle, string path, ReadOnlySpan<byte> bytes) =>
        Write(Path.Combine(BundleFolder, bundle.Replace('/', '+'), path), bytes);

    public void WriteBundled(string bundle, string path, string text) => WriteBundled(bundle, path, Encoding.UTF8.GetBytes(text));

    /// <summary>A table of the catalogue that the local servers read.</summary>
    public void WriteMaster(string name, string json) => Write(Path.Combine(MasterFolder, name + ".json"), Encoding.UTF8.GetBytes(json));

    /// <summary>A file that the local servers hand out below their addresses for storage and images.</summary>
    public void WriteServed(string path, ReadOnlySpan<byte> bytes) => Write(Path.Combine(MasterFolder, "files", path), bytes);

    private void Write(string path, ReadOnlySpan<byte> bytes)
    {
        var file = Path.Combine(folder, path);
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        if (File.Exists(file))
            throw new ContentException($"{path} is made twice.");
        File.WriteAllBytes(file, bytes);
    }
}
