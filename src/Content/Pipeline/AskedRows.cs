namespace Tesmira.Content;

/// <summary>
/// The paths that code asks for, one a row with the place that needs it. Whoever writes such a call adds the row, so that
/// a missing file is found here and not by a user.
/// </summary>
internal static class AskedRows
{
    /// <summary>A message for each row that no file answers.</summary>
    public static IReadOnlyList<string> Missing(string file, ContentIndex index) =>
        [.. from row in CsvRows.Read(file) where !index.Has(row["path"]) select $"Nobody makes {row["path"]}, which {row["needed by"]} needs."];
}
