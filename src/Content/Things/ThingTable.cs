/*
 * Turns each CSV table of the content folder into a JSON array, and photographs the models that
 * rows of the listed kinds name. GeneratorsOf sets up one generator for each table and one for
 * each row with a model, all photos sharing one studio. Things checks and reads the rows of a
 * listed kind, and feeds the photos, the check for missing templates and the picture names in the
 * JSON. Table and photo run as separate generators and agree on a picture's place only through
 * ServedPicture.
 */
using System.Globalization;
using System.Text.Json.Nodes;

namespace Tesmira.Content;

/// <summary>
/// "content/tables/X.csv" becomes "X.json" of the servers' master. The tables of gifts, furniture and fish also have each row's model
/// photographed. Those of gifts and furniture require the template that the program loads by the row's id.
/// </summary>
internal sealed class ThingTable(ProjectFolder project, string source) : Generator
{
    /// <summary>Where a row's template and picture lie in the bundles.</summary>
    private static readonly Dictionary<string, (string? Template, string Picture, Shot Shot)> Kinds = new()
    {
        ["gifts"] = ("Prefabs/Gift/Gift{0:D7}.prefab", "Images/GiftIcon/Gift{0:D7}.png", new()),
        ["furniture"] = ("Prefabs/Room/RoomItem/Furniture/RF{0:D7}.prefab", "Images/FurnitureIcon/RF{0:D7}.png", new()),
        ["fish"] = (null, "MultiGames/Vodo/Additional/Sprites/FishImage/{0:D5}.png", new(384, 384, Turn: 68, Rise: 8)),
    };

    public override string Name => source;
    public override IReadOnlyList<string> Sources => [source];

    /// <summary>
    /// The key into Kinds: "content/tables/fish.csv" gives "fish". A table of another name is still
    /// written as JSON, but has no things.
    /// </summary>
    private string Kind => Path.GetFileNameWithoutExtension(source);
    /// <summary>
    /// Reads the file again at each access, so keep the result in a local. The line number
    /// identifies a row across two readings and in messages.
    /// </summary>
    private IReadOnlyList<(int Line, IReadOnlyDictionary<string, string> Fields)> Rows => CsvRows.ReadNumbered(Path.Combine(project.Root, source));

    public static IEnumerable<ThingTable> AllOf(ProjectFolder project) =>
        project.FilesIn("content/tables").Where(file => file.EndsWith(".csv")).Select(file => new ThingTable(project, file));

    /// <summary>The tables, and a photograph for each row with a model.</summary>
    public static IEnumerable<Generator> GeneratorsOf(ProjectFolder project)
    {
        var studio = new ThingStudio(project);
        var photos =
            from table in AllOf(project)
            from thing in table.Things()
            where thing.Model != ""
            select new RowPhoto(project, table, thing, studio);
        // The spread runs the query here, so a row with a bad id throws while the generators are
        // listed, before any of them is made.
        return [.. AllOf(project), .. photos];
    }

    /// <summary>A message for each row whose template has no file.</summary>
    public IEnumerable<string> Missing(ContentIndex index) =>
        from thing in Things()
        where Kinds[Kind].Template != null && !thing.Borrows
        let path = PathOf(Kinds[Kind].Template!, thing.Id)
        where !index.Has(path)
        select $"Nobody makes {path}, which {source}:{thing.Line} needs.";

    public override void Make(ProjectFolder _, ContentOutput output)
    {
        var rows = Rows;
        var master = new JsonArray();
        // Keyed by line, to be matched with the rows below. Empty for a table that is not in
        // Kinds.
        var pictures = Things().Where(thing => thing.Model != "").ToDictionary(thing => thing.Line, thing => ServedPicture(thing.Id));
        // A column has one type: a fish named "007" keeps its name.
        var readers = rows.Take(1)
            .SelectMany(row => row.Fields.Keys)
            .ToDictionary(column => column, column => ReaderOf(rows.Select(row => row.Fields[column])));
        foreach (var (line, fields) in rows)
        {
            var row = new JsonObject(fields.Select(field => KeyValuePair.Create(field.Key, readers[field.Key](field.Value))));
            // Set through the indexer, so it replaces a column that is itself called "picture".
            if (pictures.TryGetValue(line, out var picture))
                row["picture"] = picture;
            master.Add(row);
        }
        // Cuts off folder and extension: "content/tables/gifts.csv" gives "gifts". The source must
        // therefore begin with exactly that folder.
        output.WriteMaster(source["content/tables/".Length..^".csv".Length], master.ToJsonString());
    }

    /// <summary>
    /// Decides by all filled cells of a column together. "true" and "" become true and false; "1",
    /// "" and "2.5" become 1, 0 and 2.5; a single "x" among numbers keeps the whole column as text,
    /// as does a column with no filled cell.
    /// </summary>
    private static Func<string, JsonNode?> ReaderOf(IEnumerable<string> column)
    {
        var given = column.Where(text => text != "").ToList();
        if (given.Count > 0 && given.All(text => text is "true" or "false"))
            return text => text == "true";
        // Decimal keeps the digits as written, where a binary fraction could not. The style takes
        // signs and exponents but no thousands separators, so "1,000" is text.
        if (given.Count > 0 && given.All(text => decimal.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out _)))
            return text => text == "" ? 0 : decimal.Parse(text, NumberStyles.Float, CultureInfo.InvariantCulture);
        return text => text;
    }

    /// <summary>
    /// Ids are compared as numbers, so "7" and "007" clash, and the later row is the one reported.
    /// A missing "model" column counts as empty, and any text in "base" marks the row as borrowing.
    /// </summary>
    private List<Thing> Things()
    {
        var things = new List<Thing>();
        foreach (var (line, fields) in Kinds.ContainsKey(Kind) ? Rows : [])
            things.Add(
                int.TryParse(fields.GetValueOrDefault("id"), out var id) && things.All(thing => thing.Id != id)
                    ? new Thing(line, id, fields.GetValueOrDefault("model", ""), fields.GetValueOrDefault("base", "") != "")
                    : throw ContentException.At(source, line, "Each row needs an id of its own.")
            );
        return things;
    }

    private string ServedPicture(int id) => $"{Kind}/{id}.png";

    /// <summary>
    /// The pattern pads the id with zeros: 42 becomes Gift0000042 for a gift and 00042 for a fish.
    /// </summary>
    private static string PathOf(string pattern, int id) => AssetPaths.Root + string.Format(CultureInfo.InvariantCulture, pattern, id);

    /// <param name="Borrows">It uses the template of another row.</param>
    private sealed record Thing(int Line, int Id, string Model, bool Borrows);

    private sealed class RowPhoto(ProjectFolder project, ThingTable table, Thing thing, ThingStudio studio)
        : ThingPhoto(project, $"{table.Name}, id {thing.Id}", ModelName.Find(project, thing.Model.Replace("~/", AssetPaths.Root)), studio)
    {
        public override IReadOnlyList<string> Sources => [];
        public override string Settings => thing.Model;

        public override void Make(ProjectFolder _, ContentOutput output)
        {
            // Cannot fail: photos are made only from Things, which is empty for a kind that is not
            // listed.
            var kind = Kinds[table.Kind];
            // The callback ties a message about the model to the table's line, where the author of
            // the row can find it.
            using var picture = Take(kind.Shot, message => ContentException.At(table.Name, thing.Line, message));
            var file = Picture.Png(picture);
            Put(output, PathOf(kind.Picture, thing.Id), file);
            // The same bytes go to the bundles and to the servers. This path must equal the one
            // that the table's Make writes into the row.
            output.WriteServed(table.ServedPicture(thing.Id), file);
        }
    }
}
