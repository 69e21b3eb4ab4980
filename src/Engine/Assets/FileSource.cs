using System.IO.Compression;

namespace Engine;

/// <summary>Files by their path below a root, which is a folder or a zip. Reading works on any thread.</summary>
internal abstract class FileSource
{
    /// <summary>All paths, with "/" between the folders.</summary>
    public abstract IEnumerable<string> Paths { get; }

    public abstract byte[] Read(string path);

    public virtual Stream OpenFile(string path) => new MemoryStream(Read(path), writable: false);

    public static FileSource Open(string root) =>
        Directory.Exists(root) ? new Folder(root)
        : File.Exists(root) ? Open(new FileStream(root, FileMode.Open, FileAccess.Read, FileShare.Read | FileShare.Delete))
        : throw new FileNotFoundException($"There is no folder and no zip '{root}'.", root);

    public static FileSource Open(FileStream zip) => new Zip(zip);

    private sealed class Folder(string root) : FileSource
    {
        public override IEnumerable<string> Paths =>
            Directory.EnumerateFiles(root, "*", SearchOption.AllDirectories).Select(file => Path.GetRelativePath(root, file).Replace('\\', '/'));

        public override byte[] Read(string path) => File.ReadAllBytes(Path.Combine(root, path));

        public override Stream OpenFile(string path) => File.OpenRead(Path.Combine(root, path));
    }

    /// <summary>The file stays open as long as somebody may read from it, so deleting it on the device harms nobody.</summary>
    private sealed class Zip(FileStream file) : FileSource
    {
        private const long MaxInitialCapacity = 64 << 20;

        private readonly ZipArchive _archive = new(file, ZipArchiveMode.Read);

        public override IEnumerable<string> Paths => _archive.Entries.Where(entry => !entry.FullName.EndsWith('/')).Select(entry => entry.FullName);

        public override byte[] Read(string path)
        {
            lock (_archive)
            {
                var entry = _archive.GetEntry(path)!;
                using var content = entry.Open();
                // The length in the archive may be wrong.
                using var bytes = new MemoryStream((int)Math.Min(entry.Length, MaxInitialCapacity));
                content.CopyTo(bytes);
                return bytes.Length == bytes.Capacity ? bytes.GetBuffer() : bytes.ToArray();
            }
        }
    }
}
