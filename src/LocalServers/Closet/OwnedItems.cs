namespace Tesmira.LocalServers;

/// <summary>The items that users have won or bought, each in a colour.</summary>
internal sealed class OwnedItems(Database database, TimeProvider clock)
{
    /// <summary>The table holds colours as "1" and as "0001".</summary>
    private const string Matches = "user = ?1 AND id = ?2 AND CAST(color AS INTEGER) = CAST(?3 AS INTEGER)";

    public bool Has(string user, ColoredItem item) =>
        database.Read(connection =>
            item.PartsSets.All(set =>
                connection.Select($"SELECT 1 FROM items WHERE {Matches}", _ => true, user, (long)set.Id, item.ColorId).Count > 0
            )
        );

    public void Give(string user, ColoredItem item) => Change("INSERT OR IGNORE INTO items VALUES (?1, ?2, ?3, ?4)", user, item);

    public void Take(string user, ColoredItem item) => Change($"DELETE FROM items WHERE {Matches}", user, item);

    private void Change(string sql, string user, ColoredItem item) =>
        database.Write(connection =>
        {
            foreach (var set in item.PartsSets)
                connection.Execute(sql, user, (long)set.Id, item.ColorId, $"{clock.GetUtcNow():O}");
        });
}

/// <summary>An item in one colour, for all bodies: a user who wins or buys it can wear it on each.</summary>
internal sealed record ColoredItem(IReadOnlyList<Api.PartsSet> PartsSets, int Color)
{
    public string ColorId => $"{Color:0000}";

    public IEnumerable<Api.GachaPartsSet> ForGacha => PartsSets.Select(set => new Api.GachaPartsSet { Id = (long)set.Id, ColorId = ColorId });

    /// <param name="code">Such as "To0009".</param>
    public static ColoredItem Of(Catalogue catalogue, string code, int color) =>
        new([.. catalogue.Master.PartsSets.Where(set => set.CodeName.StartsWith(code + "_", StringComparison.Ordinal))], color);

    public ColoredItem For(string body) =>
        this with
        {
            PartsSets = [.. PartsSets.Where(set => PartsSets.Count == 1 || set.CodeName.Contains($"_{body}_"))],
        };

    public string ThumbnailUrl(ServerAddress address) => $"{address.Http}origin/parts_set_thumbnail/{PartsSets[0].CodeName}_{ColorId}.png";
}
