/*
 * Gives tests a temporary project folder to write sources into, build and read bundles from. The
 * constructor adds the item list and palette, and Dispose deletes everything, cache included, so
 * no test sees what another has made.
 */
using System.IO.Compression;

namespace Tesmira.Content;

/// <summary>A small project with a cache of its own, for the real build.</summary>
internal sealed class TestProject : IDisposable
{
    public TestProject()
    {
        var root = Directory.CreateTempSubdirectory("content-").FullName;
        // Must be set before the first Write, which takes its root from here.
        Folder = new ProjectFolder(root) { Cache = Path.Combine(root, "cache") };
        Write("content/avatars/items.csv", "code, name, category, recipe, F001 id, M001 id, part ids");
        Write(Palette.Table, "name, color\nred, #ff0000\nblue, #0000ff\nwhite, #ffffff");
    }

    public ProjectFolder Folder { get; }

    public void Write(string path, string text)
    {
        var file = Path.Combine(Folder.Root, path);
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllText(file, text);
    }

    /// <summary>Builds its files, and returns the faults.</summary>
    public IReadOnlyList<string> Build(params Generator[] more) =>
        new ContentBuild(Folder, [new FinishedFiles(), .. BundledFiles.Of(Folder), .. ThingTable.GeneratorsOf(Folder), .. more]).Run(_ => { });

    /// <summary>
    /// Needs a build first: GetFiles throws if the folder does not exist.
    /// </summary>
    public string[] Bundles => Directory.GetFiles(Path.Combine(Folder.Output, "bundles"), "*.zip", SearchOption.AllDirectories);

    /// <summary>A file as it lies in its bundle.</summary>
    public byte[] Bundled(string path)
    {
        foreach (var bundle in Bundles)
        {
            using var zip = ZipFile.OpenRead(bundle);
            // ReadBytes goes on until it has the whole unpacked length, while a single Read of a
            // compressed entry may return less.
            if (zip.GetEntry(AssetPaths.Root + path) is { } entry)
                return new BinaryReader(entry.Open()).ReadBytes((int)entry.Length);
        }
        throw new FileNotFoundException(path);
    }

    public void Dispose() => Directory.Delete(Folder.Root, recursive: true);
}
