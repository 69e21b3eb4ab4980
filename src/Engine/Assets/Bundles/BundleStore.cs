using System.IO.Hashing;
using System.Security.Cryptography;
using System.Text.Json;

namespace Engine;

/// <summary>
/// The lists and bundles on this device. A file gets its name only when it is complete, so that a crash leaves no broken one.
/// Works on any thread.
/// </summary>
internal sealed class BundleStore(string folder)
{
    /// <summary>Locks a file against all other programs, but lets it be renamed while it is open.</summary>
    private static readonly FileShare Exclusive = OperatingSystem.IsWindows() ? FileShare.Delete : FileShare.None;

    private string Lists => Path.Combine(folder, "lists");

    public BundleList? ReadList(string identity)
    {
        var file = ListOf(identity);
        return File.Exists(file) ? BundleListFile.Read(File.ReadAllBytes(file)) : null;
    }

    public void WriteList(string identity, BundleList list)
    {
        Directory.CreateDirectory(Lists);
        // A second program of the user may write the same list.
        var unfinished = $"{ListOf(identity)}.{Path.GetRandomFileName()}";
        try
        {
            using (var file = File.Create(unfinished))
            {
                file.Write(BundleListFile.Write(list));
                file.Flush(flushToDisk: true);
            }
            File.Move(unfinished, ListOf(identity), overwrite: true);
        }
        finally
        {
            File.Delete(unfinished); // it is still there if the disk was full
        }
    }

    public string ZipOf(BundleInfo bundle) => Path.Combine(folder, bundle.Hash + ".zip");

    /// <summary>Looks at the size only, which is quick; <see cref="OpenAsync"/> reads the whole file.</summary>
    public bool Has(BundleInfo bundle) => new FileInfo(ZipOf(bundle)) is { Exists: true } file && file.Length == bundle.Size;

    /// <summary>Opens the partial file of a bundle. Waits while a second program of the user downloads the same one.</summary>
    public Task<FileStream> OpenPartAsync(BundleInfo bundle, CancellationToken cancel)
    {
        Directory.CreateDirectory(folder);
        return OpenWhenUnlockedAsync(PartOf(bundle), path => new FileStream(path, FileMode.OpenOrCreate, FileAccess.ReadWrite, Exclusive), cancel);
    }

    /// <summary>Turns the partial file into the bundle, or deletes it if damaged or not needed. Returns whether the bundle is there now.</summary>
    public bool Accept(BundleInfo bundle, FileStream part)
    {
        var isStored = Has(bundle);
        var isIntact = !isStored && IsIntact(part, bundle);
        if (isIntact)
            File.Move(PartOf(bundle), ZipOf(bundle), overwrite: true);
        else
            File.Delete(PartOf(bundle));
        return isStored || isIntact;
    }

    /// <summary>Opens a stored bundle. If it is damaged or missing, returns null and deletes the file.</summary>
    public async Task<FileStream?> OpenAsync(BundleInfo bundle)
    {
        if (Has(bundle))
        {
            // A download gives the file its name before closing it, so it may still be locked.
            var file = await IdleTimeout.WatchAsync(idleTimeout => OpenWhenUnlockedAsync(ZipOf(bundle), OpenZip, idleTimeout.Token), default);
            if (IsIntact(file, bundle))
                return file;
            await file.DisposeAsync();
        }
        File.Delete(ZipOf(bundle));
        return null;
    }

    /// <summary>Removes the bundles that no list here names any more.</summary>
    public void RemoveUnlisted()
    {
        var named = Directory.GetFiles(Lists, "*.json").SelectMany(BundlesIn).Select(ZipOf).ToHashSet();
        foreach (var zip in Directory.GetFiles(folder, "*.zip").Where(zip => !named.Contains(zip)))
            File.Delete(zip);
    }

    public string[] AllFiles() => Directory.Exists(folder) ? Directory.GetFiles(folder, "*", SearchOption.AllDirectories) : [];

    public void Clear()
    {
        if (Directory.Exists(folder))
            Directory.Delete(folder, recursive: true);
    }

    private string ListOf(string identity) => Path.Combine(Lists, Uri.EscapeDataString(identity) + ".json");

    /// <summary>The bundles that a stored list names. None if it is damaged: it is downloaded again when it is needed.</summary>
    private static IReadOnlyList<BundleInfo> BundlesIn(string list)
    {
        try
        {
            return BundleListFile.Read(File.ReadAllBytes(list)).Bundles;
        }
        catch (JsonException)
        {
            return [];
        }
    }

    private string PartOf(BundleInfo bundle) => ZipOf(bundle) + ".part";

    private static FileStream OpenZip(string path) => new(path, FileMode.Open, FileAccess.Read, FileShare.Read | FileShare.Delete);

    /// <summary>Opens a file as soon as it is no longer locked, by this program or another.</summary>
    private static async Task<FileStream> OpenWhenUnlockedAsync(string path, Func<string, FileStream> open, CancellationToken cancel)
    {
        while (true)
        {
            try
            {
                return open(path);
            }
            catch (IOException) when (File.Exists(path))
            {
                await Task.Delay(50, cancel);
            }
            catch (UnauthorizedAccessException) when (File.Exists(path))
            {
                // The file belongs to another user, as after a start with sudo. It is deleted and downloaded again.
                File.Delete(path);
            }
        }
    }

    private static bool IsIntact(FileStream file, BundleInfo bundle)
    {
        if (file.Length != bundle.Size)
            return false;
        file.Position = 0;
        var crc = new Crc32();
        var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        var buffer = new byte[1 << 16];
        int read;
        while ((read = file.Read(buffer)) > 0)
        {
            crc.Append(buffer.AsSpan(0, read));
            hash.AppendData(buffer, 0, read);
        }
        return crc.GetCurrentHashAsUInt32() == bundle.Crc
            && Convert.ToHexString(hash.GetHashAndReset()).StartsWith(bundle.Hash, StringComparison.OrdinalIgnoreCase);
    }
}
