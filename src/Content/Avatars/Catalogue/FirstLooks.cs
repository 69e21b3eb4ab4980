/*
 * Turns rows of the looks table into the JSON of saved avatars. The constructor reads the table
 * and indexes the items by code; Json then picks rows, Look builds one avatar from a row, and Worn
 * turns each item text into an entry with the item's id for that body and its colours. An item
 * code that is not in the index ends in a ContentException.
 */
using System.Globalization;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Tesmira.Content;

/// <summary>Whole looks, written as the program saves them.</summary>
internal sealed class FirstLooks
{
    public const string Table = "content/avatars/looks.csv";
    /// <summary>
    /// The fixed line ending keeps the text the same on every platform.
    /// </summary>
    private static readonly JsonSerializerOptions Format = new()
    {
        WriteIndented = true,
        NewLine = "\n",
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
    };

    private readonly IReadOnlyList<IReadOnlyDictionary<string, string>> _rows;
    private readonly Dictionary<string, AvatarItem> _items;

    public FirstLooks(ProjectFolder project, IReadOnlyList<AvatarItem> items)
    {
        _rows = CsvRows.Read(Path.Combine(project.Root, Table));
        _items = items.ToDictionary(item => item.Code);
    }

    /// <summary>The first look of a body, or all looks.</summary>
    public string Json(string? body)
    {
        // Rows are numbered before they are filtered, so a look keeps its id in both kinds of
        // output: a body whose first look is the table's third row gets id 2.
        var looks = _rows.Index().Where(row => body == null || row.Item["body"] == body).Select(row => Look(row.Item, row.Index));
        return new JsonObject { ["avatars"] = new JsonArray([.. body == null ? looks : looks.Take(1)]) }.ToJsonString(Format) + "\n";
    }

    /// <summary>
    /// Items and stage are joined and split at single spaces, so neither column may be empty: an
    /// empty entry would be looked up as an item.
    /// </summary>
    private JsonObject Look(IReadOnlyDictionary<string, string> row, int id) =>
        new()
        {
            ["id"] = id,
            ["name"] = row["name"],
            ["base_body"] = row["body"],
            ["skincolor"] = row["skin"],
            ["skinHexColor1"] = "",
            ["skinHexColor2"] = "",
            ["skinHexColor3"] = "",
            ["bustsize"] = Number(row["bust"]),
            ["tall"] = Number(row["tall"]),
            ["parts_sets"] = new JsonArray([.. $"{row["items"]} {row["stage"]}".Split(' ').Select(item => Worn(item, row["body"]))]),
        };

    private JsonObject Worn(string text, string body)
    {
        var (code, color) = WornItem.Read(text);
        if (!_items.TryGetValue(code, out var item))
            throw new ContentException($"{Table}: there is no item {code}.");
        var worn = new JsonObject
        {
            ["id"] = item.Id(body),
            ["texture"] = color.TextureName,
            ["color1"] = color.HexColor1,
            ["color2"] = color.HexColor2,
            ["color3"] = color.HexColor3,
            ["gesture_emote_index"] = "",
            ["scale"] = 0,
        };
        foreach (var adjustment in (string[])["position", "rotation"])
        foreach (var axis in "xyz")
            worn[$"{adjustment}_{axis}"] = 0;
        return worn;
    }

    /// <summary>
    /// The invariant culture reads 0.5 the same way on every machine.
    /// </summary>
    private static double Number(string text) => double.Parse(text, CultureInfo.InvariantCulture);
}
