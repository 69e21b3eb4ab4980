/*
 * Keeps byte arrays as files in the "binary" folder of the app's data folder. Save, Load and
 * Remove all get their path from GetSavePath, so a name that leads out of the folder throws before
 * a file is touched.
 */
namespace Tesmira.Core;

/// <summary>Files of the user's by name, kept between runs.</summary>
public interface IBinaryStorage
{
    void Save(string fileName, byte[] bytes);

    /// <summary>Null when there is no such file.</summary>
    byte[]? Load(string fileName);

    void Remove(string fileName);
}

public sealed class BinaryStorage : IBinaryStorage
{
    public void Save(string fileName, byte[] bytes)
    {
        var path = GetSavePath(fileName);
        // A name may contain subfolders, so the file's own parent is created and not just the
        // storage folder.
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllBytes(path, bytes);
    }

    public byte[]? Load(string fileName) => GetSavePath(fileName) is var path && File.Exists(path) ? File.ReadAllBytes(path) : null;

    public void Remove(string fileName)
    {
        if (GetSavePath(fileName) is var path && File.Exists(path))
            File.Delete(path);
    }

    private static string GetSavePath(string fileName)
    {
        // The separator at the end matters for the check below: "../binary2/a" leads to a path
        // that begins with "binary" but not with "binary" and a separator.
        var folder = Path.GetFullPath(Path.Combine(AppHost.Current.DataFolder, "binary")) + Path.DirectorySeparatorChar;
        var path = Path.GetFullPath(fileName, folder);
        return path.StartsWith(folder, StringComparison.Ordinal) ? path : throw new ArgumentException($"'{fileName}' leads out of the storage.");
    }
}
