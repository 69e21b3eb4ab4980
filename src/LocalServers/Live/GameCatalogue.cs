namespace Tesmira.LocalServers;

/// <summary>The games and worlds that a live can play: the rows of the table "live-games".</summary>
internal sealed class GameCatalogue(ServerOptions options, Texts texts, ServerAddress address)
{
    public IReadOnlyList<CatalogueGame> All { get; } = MasterTable.Read<CatalogueGame>(options, "live-games");

    public CatalogueGame? Find(int id) => All.FirstOrDefault(game => game.Id == id);

    /// <param name="live">Null for a game that is only looked up.</param>
    public Api.LiveStatusGetResponse.Types.Livegame ToMessage(CatalogueGame game, Live? live, User currentUser) =>
        new()
        {
            GameId = game.Id,
            Name = texts.Choose(currentUser, game.Name),
            ServiceName = game.ServiceName,
            Type = game.Type,
            UiType = game.UiType,
            MinMember = game.MinMember,
            MaxMember = game.MaxMember,
            Url = game.Url,
            IconUrl = game.Icon == "" ? "" : address.Http + game.Icon,
            ImageTypes = { game.ImageType == 0 ? [] : new long[] { game.ImageType } },
            WebSocketEndpoint = live is null ? "" : $"{address.Socket}play/{live.Id}/{game.Id}",
        };
}

/// <param name="Name">In English and Japanese, for <see cref="Texts.Choose(User, string)"/>.</param>
/// <param name="Type">0 and 1 are web games at <paramref name="Url"/>; 2 runs inside the view, from the bundle <paramref name="ServiceName"/>.</param>
/// <param name="Icon">A path on these servers.</param>
/// <param name="ImageType">The kind of avatar photo that it shows; 0 for none.</param>
/// <param name="IsInTwoLanguages">Whether the game itself speaks only English and Japanese.</param>
internal sealed record CatalogueGame(
    int Id,
    string Name,
    string ServiceName,
    int Type = 2,
    int UiType = 0,
    int MinMember = 1,
    int MaxMember = 4,
    string Url = "",
    string Icon = "",
    int ImageType = 0,
    bool IsInTwoLanguages = false
)
{
    /// <summary>The room isn't listed, since it has a button of its own.</summary>
    public bool IsListed => ServiceName != "world_room";

    /// <summary>Whether it speaks the protocol of worlds.</summary>
    public bool IsWorld => ServiceName.StartsWith("world_", StringComparison.Ordinal) || ServiceName.StartsWith("tolvane_", StringComparison.Ordinal);
}
