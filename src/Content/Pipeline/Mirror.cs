namespace Tesmira.Content;

/// <summary>Makes a folder hold exactly the given files, touching only what differs.</summary>
internal static class Mirror
{
    /// <summary>The first folder of each file's path is the target's own name and falls away.</summary>
    public static void Update(string folder, IEnumerable<MadeFile> files)
    {
        Directory.CreateDirectory(folder);
        var stale = Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories).ToHashSet();
        foreach (var file in files)
        {
            var target = Path.Combine(folder, file.Path[(file.Path.IndexOf('/') + 1)..]);
            stale.Remove(target);
            Directory.CreateDirectory(Path.GetDirectoryName(target)!);
            if (!Same(new FileInfo(file.File), new FileInfo(target)))
                File.Copy(file.File, target, overwrite: true);
        }
        foreach (var file in stale)
            File.Delete(file);
    }

    private static bool Same(FileInfo from, FileInfo to) => to.Exists && to.Length == from.Length && to.LastWriteTimeUtc == from.LastWriteTimeUtc;
}
