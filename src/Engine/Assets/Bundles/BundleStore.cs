using System.IO.Hashing;
using System.Security.Cryptography;

namespace Engine;

/// <summary>
/// The lists and bundles on this device. A file gets its name only when it is whole, so that a crash leaves no half one.
/// Works on any thread.
/// </summary>
internal sealed class BundleStore(string folder)
{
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
        using (var file = File.Create(unfinished))
        {
            file.Write(BundleListFile.Write(list));
            file.Flush(flushToDisk: true);
        }
        File.Move(unfinished, ListOf(identity), overwrite: true);
    }

    public string ZipOf(BundleInfo bundle) => Path.Combine(folder, bundle.Hash + ".zip");

    /// <summary>Looks at the size only, which is quick; <see cref="Check"/> reads the whole file before it is opened.</summary>
    public bool Has(BundleInfo bundle) => new FileInfo(ZipOf(bundle)) is { Exists: true } file && file.Length == bundle.Size;

    /// <summary>What has arrived of a bundle so far.</summary>
    public FileStream OpenPart(BundleInfo bundle)
    {
        Directory.CreateDirectory(folder);
        return new FileStream(PartOf(bundle), FileMode.OpenOrCreate, FileAccess.ReadWrite);
    }

    public bool HasPart(BundleInfo bundle) => File.Exists(PartOf(bundle));

    /// <summary>Makes the part a bundle, unless it is damaged; then it is gone.</summary>
    public bool Accept(BundleInfo bundle)
    {
        if (Has(bundle))
        {
            File.Delete(PartOf(bundle));
            return true;
        }
        var whole = IsSound(PartOf(bundle), bundle);
        if (whole)
            File.Move(PartOf(bundle), ZipOf(bundle), overwrite: true);
        else
            File.Delete(PartOf(bundle));
        return whole;
    }

    /// <summary>Looks whether a stored bundle has been damaged since; then it is gone.</summary>
    public bool Check(BundleInfo bundle)
    {
        var sound = Has(bundle) && IsSound(ZipOf(bundle), bundle);
        if (!sound)
            File.Delete(ZipOf(bundle));
        return sound;
    }

    /// <summary>Removes the bundles that no list here names any more.</summary>
    public void RemoveOld()
    {
        var named = Directory
            .GetFiles(Lists, "*.json")
            .SelectMany(list => BundleListFile.Read(File.ReadAllBytes(list)).Bundles)
            .Select(ZipOf)
            .ToHashSet();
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

    private string PartOf(BundleInfo bundle) => ZipOf(bundle) + ".part";

    private static bool IsSound(string path, BundleInfo bundle)
    {
        using var file = File.OpenRead(path);
        if (file.Length != bundle.Size)
            return false;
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
