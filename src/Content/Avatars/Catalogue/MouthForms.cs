/*
 * Yields the blend shape weights of a mouth set by parsing the forms column of the table's rows
 * with its code; an unknown code gives an empty sequence.
 */
using System.Globalization;

namespace Tesmira.Content;

/// <summary>The mouth sets: weights of the one mouth's forms.</summary>
internal static class MouthForms
{
    public const string Table = "content/avatars/mouths.csv";

    public static IEnumerable<(string Shape, float Weight)> Of(ProjectFolder project, string item) =>
        CsvRows.Read(Path.Combine(project.Root, Table)).Where(row => row["code"] == item).SelectMany(Of);

    /// <summary>
    /// The form smile:40 becomes FaceMouth.smile with weight 40; an empty column yields nothing.
    /// </summary>
    public static IEnumerable<(string Shape, float Weight)> Of(IReadOnlyDictionary<string, string> row) =>
        from form in row["forms"].Split(' ', StringSplitOptions.RemoveEmptyEntries)
        let parts = form.Split(':')
        select ("FaceMouth." + parts[0], float.Parse(parts[1], CultureInfo.InvariantCulture));
}
