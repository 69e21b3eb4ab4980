namespace Tesmira.Content;

/// <summary>
/// The asset paths that code loads, in a table for each feature: a row has a path and what needs it. Whoever writes such a call adds its row, so
/// that a missing file is found here and not by a user.
/// </summary>
internal static class RequestedAssets
{
    /// <summary>A message for each row whose path has no file.</summary>
    public static IReadOnlyList<string> Missing(ProjectFolder project, ContentIndex index) =>
        [
            .. from file in project.FilesIn("content/asked")
            from row in CsvRows.Read(Path.Combine(project.Root, file))
            let path = row["path"].Replace("~/", AssetPaths.Root)
            where !index.Has(path)
            select $"Nobody makes {path}, which {row["needed by"]} needs.",
        ];
}
