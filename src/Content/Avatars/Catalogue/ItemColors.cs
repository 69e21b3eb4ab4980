namespace Tesmira.Content;

/// <summary>The colours in which an item is available, at most ten.</summary>
internal sealed class ItemColors
{
    public const string Table = "content/avatars/colors.csv";
    private const int MaxChoices = 10;

    /// <summary>The order in which the program reads a row.</summary>
    private static readonly string[] Columns = ["1", "2", "3", "4", "5", "6", "shadow", "7"];

    private readonly ILookup<string, IReadOnlyDictionary<string, string>> _rows;

    public ItemColors(ProjectFolder project)
    {
        _rows = CsvRows.Read(Path.Combine(project.Root, Table)).ToLookup(row => row["item"]);
        foreach (var item in _rows.Where(item => item.Count() > MaxChoices))
            throw new ContentException($"{Table}: {item.Key} has more than {MaxChoices} choices.");
    }

    /// <summary>The colours of the circles by which the closet offers the item's colours.</summary>
    public IEnumerable<string> SwatchesFor(string item) => _rows[item].Select(row => row["shown"]);

    /// <summary>The colour table that goes with each part, or null for an item without a choice of colours.</summary>
    public string? TableFor(string item) =>
        _rows.Contains(item) ? string.Concat(_rows[item].Select(row => string.Join(',', Columns.Select(column => Value(row, column))) + "\n")) : null;

    /// <summary>The materials' colours before one is chosen, by shader property.</summary>
    public IEnumerable<(string Property, string Color)> DefaultsFor(string item) => ValuesFor(item, 1);

    /// <summary>The materials' colours for one of the item's choices, counted from 1.</summary>
    public IEnumerable<(string Property, string Color)> ValuesFor(string item, int choice) =>
        _rows.Contains(item)
            ? Columns.Select(column =>
                (column == "shadow" ? "_CostumeShadowLayerColor" : "_CostumeLayerColor" + column, Value(_rows[item].ElementAt(choice - 1), column))
            )
            : [];

    private static string Value(IReadOnlyDictionary<string, string> row, string column) =>
        (row[column], column) switch
        {
            ("", "shadow") => "#00000000",
            ("", _) => "#ffffff",
            var (color, _) => color,
        };
}
