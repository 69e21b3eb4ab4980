namespace Tesmira.Content;

/// <summary>Makes a folder hold the given files, touching only what differs. Code that reads the folder meanwhile finds each file complete.</summary>
internal static class Mirror
{
    private const string CopySuffix = ".copy";

    /// <param name="folder">Replaces the first folder of each file's path.</param>
    /// <param name="files">The files that the folder shall hold.</param>
    /// <param name="isAll">Whether to delete all other files in the folder.</param>
    public static void Update(string folder, IEnumerable<MadeFile> files, bool isAll)
    {
        Directory.CreateDirectory(folder);
        var stale = Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories).ToHashSet();
        foreach (var file in files)
        {
            var target = Path.Combine(folder, file.Path[(file.Path.IndexOf('/') + 1)..]);
            stale.Remove(target);
            Directory.CreateDirectory(Path.GetDirectoryName(target)!);
            if (Same(new FileInfo(file.File), new FileInfo(target)))
                continue;
            File.Copy(file.File, target + CopySuffix, overwrite: true);
            File.Move(target + CopySuffix, target, overwrite: true);
        }
        if (isAll)
            foreach (var file in stale)
                File.Delete(file);
    }

    private static bool Same(FileInfo from, FileInfo to) => to.Exists && to.Length == from.Length && to.LastWriteTimeUtc == from.LastWriteTimeUtc;
}
