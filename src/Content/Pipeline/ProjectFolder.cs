namespace Tesmira.Content;

/// <summary>The files and folders of the project that a build reads and writes.</summary>
internal sealed record ProjectFolder(string Root)
{
    /// <summary>The built content; ignored by the repository.</summary>
    public string Output => Path.Combine(Root, "build", "content");

    /// <summary>The generators' results, from which the output is put together. All checkouts of a user share it.</summary>
    public string Cache { get; init; } =
        Path.Combine(
            Environment.GetEnvironmentVariable("XDG_CACHE_HOME") is { Length: > 0 } cacheHome
                ? cacheHome
                : Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.UserProfile), ".cache"),
            "tesmira",
            "content"
        );

    public bool Has(string file) => File.Exists(Path.Combine(Root, file));

    public string Text(string file) => File.ReadAllText(Path.Combine(Root, file));

    /// <summary>The files in and below a folder, in order and named from the root. Hidden ones are an editor's or the system's.</summary>
    public IEnumerable<string> FilesIn(string folder) =>
        Directory.Exists(Path.Combine(Root, folder))
            ? Directory
                .EnumerateFiles(Path.Combine(Root, folder), "*", new EnumerationOptions { RecurseSubdirectories = true })
                .Select(file => Path.GetRelativePath(Root, file).Replace('\\', '/'))
                .Order(StringComparer.Ordinal)
            : [];

    /// <summary>The nearest folder at or above the given one that holds the whole project, or null.</summary>
    public static ProjectFolder? Find(string start)
    {
        for (var folder = new DirectoryInfo(start); folder != null; folder = folder.Parent)
            if (File.Exists(Path.Combine(folder.FullName, "Tesmira.slnx")))
                return new ProjectFolder(folder.FullName);
        return null;
    }
}
