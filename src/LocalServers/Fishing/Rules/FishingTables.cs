/*
 * Loads the tables of the game from JSON files and answers questions that join several of them,
 * such as which fish live at a spot. Each table property reads its file on first use and keeps the
 * result, so a changed file has no effect on a table that this object has already loaded. The
 * order of rows carries meaning: other code takes the first spot, boat, rod and bet as the
 * starting ones. Texts gathers the names and texts of the rows into one dictionary for a language.
 */
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;

namespace Tesmira.LocalServers;

/// <summary>All numbers and texts of the fishing game, from content/tables. Each is read when it is first needed.</summary>
internal sealed class FishingTables(ServerOptions options)
{
    /// <summary>
    /// Works on a copy, so the converter that lets tables write enums as words is not added to
    /// Calls.Format itself.
    /// </summary>
    private static readonly JsonSerializerOptions Format = new(Calls.Format) { Converters = { new JsonStringEnumConverter() } };

    /// <summary>
    /// The table has one row for each rule. They become the properties of a single JSON object,
    /// which is then read as the record: a row GaugePoints with 200 becomes "GaugePoints": 200. A
    /// fraction for an int parameter is refused.
    /// </summary>
    public FishingRules Rules =>
        field ??= new JsonObject(
            Read<RuleRow>("fishing-rules").Select(rule => KeyValuePair.Create(rule.Id, (JsonNode?)rule.Value))
        ).Deserialize<FishingRules>(Format)!;

    public IReadOnlyList<FishRow> Fish => field ??= Read<FishRow>("fish");
    public IReadOnlyList<AreaRow> Areas => field ??= Read<AreaRow>("fishing-areas");
    /// <summary>
    /// The first spot is where a beginner starts. The order also decides the index within an area
    /// and which spot is the first for a fish.
    /// </summary>
    public IReadOnlyList<SpotRow> Spots => field ??= Read<SpotRow>("fishing-spots");
    public IReadOnlyList<RarityRow> Rarities => field ??= Read<RarityRow>("fishing-rarities");
    public IReadOnlyList<ShapeRow> Shapes => field ??= Read<ShapeRow>("fishing-shapes");
    public IReadOnlyList<ColorRow> Colors => field ??= Read<ColorRow>("fishing-colors");
    /// <summary>
    /// The least bet must come first, for LeastBet and as the fallback, and the others must rise,
    /// because the suggested bet is the last one that fits.
    /// </summary>
    public IReadOnlyList<BetRow> Bets => field ??= Read<BetRow>("fishing-bets");
    public IReadOnlyList<LevelRow> Levels => field ??= Read<LevelRow>("fishing-levels");
    public IReadOnlyList<BoatRow> Boats => field ??= Read<BoatRow>("fishing-boats");
    public IReadOnlyList<RodRow> Rods => field ??= Read<RodRow>("fishing-rods");
    public IReadOnlyList<ItemRow> Items => field ??= Read<ItemRow>("fishing-items");
    public IReadOnlyList<ProductRow> Products => field ??= Read<ProductRow>("fishing-shop");
    public IReadOnlyList<RewardRow> Logins => field ??= Read<RewardRow>("fishing-logins");
    public IReadOnlyList<RewardRow> Invitations => field ??= Read<RewardRow>("fishing-invitations");
    public IReadOnlyList<MissionRow> Missions => field ??= Read<MissionRow>("fishing-missions");
    public IReadOnlyList<BannerRow> Banners => field ??= Read<BannerRow>("fishing-banners");
    public IReadOnlyList<PageRow> Pages => field ??= Read<PageRow>("fishing-pages");

    /// <summary>The stake on which the medals in the table of fish are based.</summary>
    public long LeastBet => Bets[0].Cost;

    /// <summary>
    /// One condition covers bosses and residents, so a boss that also lives at its spot is listed
    /// there once. A spot without fish yields an empty sequence.
    /// </summary>
    private ILookup<int, FishRow> FishBySpot =>
        field ??= Spots
            .SelectMany(spot => Fish.Where(fish => fish.Id == spot.Boss || fish.LivesAt(spot)), (spot, fish) => (spot.Id, fish))
            .ToLookup(pair => pair.Id, pair => pair.fish);

    /// <summary>The spot's page of the picture book, with its boss.</summary>
    public IEnumerable<FishRow> FishAt(SpotRow spot) => FishBySpot[spot.Id];

    /// <summary>The fish that live at no earlier spot, so that each kind is listed for one spot only.</summary>
    public IEnumerable<FishRow> FishFirstAt(SpotRow spot) => FishAt(spot).Except(Spots.TakeWhile(other => other != spot).SelectMany(FishAt));

    public IEnumerable<SpotRow> SpotsIn(int area) => Spots.Where(spot => spot.Area == area);

    /// <summary>
    /// Distinct is needed because a fish may live at several spots of the area.
    /// </summary>
    public IEnumerable<FishRow> FishIn(int area) => SpotsIn(area).SelectMany(FishAt).Distinct();

    /// <summary>
    /// Counts the spots of the area that come before this one: in an area with spots 4, 5 and 6,
    /// spot 5 has index 1.
    /// </summary>
    public int IndexInArea(SpotRow spot) => SpotsIn(spot.Area).TakeWhile(other => other != spot).Count();

    /// <summary>The text of every key that the servers send.</summary>
    public Dictionary<string, string> Texts(bool japanese)
    {
        // Read again on each call, unlike the tables above. An id that occurs twice throws here,
        // while the rows added below replace an equal key.
        var texts = Read<TextRow>("fishing-texts").ToDictionary(row => row.Id, row => japanese ? row.TextJa : row.Text);
        // Starting from an empty sequence of NamedRow lets lists of different row types be joined.
        // A new named table must be added to this chain, or its keys have no text.
        foreach (
            var row in Enumerable.Empty<NamedRow>().Concat(Fish).Concat(Areas).Concat(Spots).Concat(Boats).Concat(Rods).Concat(Items).Concat(Products)
        )
        {
            texts[row.NameKey] = japanese ? row.NameJa : row.Name;
            if ((japanese ? row.TextJa : row.Text) is { } text)
                texts[row.TextKey] = text;
        }
        // Pages have a text but no name, so they are not in the chain above.
        foreach (var page in Pages)
            texts[page.TextKey] = japanese ? page.TextJa : page.Text;
        return texts;
    }

    private T[] Read<T>(string table)
    {
        // Only errors in the JSON are turned into one that names the table. A missing file throws
        // its own exception.
        try
        {
            return JsonSerializer.Deserialize<T[]>(File.ReadAllBytes(Path.Combine(options.ContentFolder, "master", table + ".json")), Format)!;
        }
        catch (JsonException error)
        {
            throw new FormatException($"content/tables/{table}.csv: {error.Message}", error);
        }
    }

    /// <summary>
    /// All rules are read as double, and take the type of their parameter only when the record is
    /// made.
    /// </summary>
    private sealed record RuleRow(string Id, double Value);

    private sealed record TextRow(string Id, string Text, string TextJa);
}
