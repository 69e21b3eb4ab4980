/*
 * Turns each line of a table into a dictionary from column name to text, by splitting the header
 * and the rows with the same Split. Each line is split on its own, so a quoted text can't run over
 * a line break.
 */
namespace Tesmira.Content;

/// <summary>Reads authored tables: the first line names the columns, "//" begins a comment, a text in quotes may hold commas.</summary>
internal static class CsvRows
{
    public static IReadOnlyList<IReadOnlyDictionary<string, string>> Read(string file) => [.. ReadNumbered(file).Select(row => row.Fields)];

    /// <summary>The rows of a table with their line numbers, for messages.</summary>
    public static IReadOnlyList<(int Line, IReadOnlyDictionary<string, string> Fields)> ReadNumbered(string file)
    {
        if (!File.Exists(file))
            throw new ContentException($"The table {Path.GetFileName(file)} is missing.");
        var lines = File.ReadAllLines(file).Index().Where(line => line.Item.Trim() != "" && !line.Item.StartsWith("//")).ToList();
        var columns = Split(lines[0].Item);
        var rows = new List<(int, IReadOnlyDictionary<string, string>)>();
        foreach (var (index, line) in lines[1..])
        {
            var fields = Split(line);
            if (fields.Count != columns.Count)
                throw new ContentException($"{Path.GetFileName(file)}, line {index + 1}: {fields.Count} fields instead of {columns.Count}.");
            rows.Add((index + 1, columns.Zip(fields).ToDictionary(pair => pair.First, pair => pair.Second)));
        }
        return rows;
    }

    private static List<string> Split(string line)
    {
        var fields = new List<string>();
        var quoted = false;
        var start = 0;
        // Runs one step past the end to close the last field: "a,b" gives "a" at 1 and "b" at 3,
        // and "a," ends with an empty field.
        for (var i = 0; i <= line.Length; i++)
        {
            // A doubled quote flips this twice, so the text stays quoted.
            if (i < line.Length && line[i] == '"')
                quoted = !quoted;
            if (i < line.Length && (line[i] != ',' || quoted))
                continue;
            fields.Add(line[start..i].Trim().Trim('"').Replace("\"\"", "\""));
            start = i + 1;
        }
        return fields;
    }
}
