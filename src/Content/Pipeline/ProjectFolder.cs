namespace Tesmira.Content;

/// <summary>The places of the project that a build reads and writes.</summary>
internal sealed record ProjectFolder(string Root)
{
    /// <summary>Authored sources: recipes, key poses, texts, templates.</summary>
    public string Content => Path.Combine(Root, "content");

    /// <summary>What is made from them; ignored by the repository.</summary>
    public string Output => Path.Combine(Root, "build", "content");

    /// <summary>What each generator made, before it is put together.</summary>
    public string Made => Path.Combine(Output, ".made");

    /// <summary>The nearest folder at or above the given one that holds the whole project, or null.</summary>
    public static ProjectFolder? Find(string start)
    {
        for (var folder = new DirectoryInfo(start); folder != null; folder = folder.Parent)
            if (File.Exists(Path.Combine(folder.FullName, "Tesmira.slnx")))
                return new ProjectFolder(folder.FullName);
        return null;
    }
}
