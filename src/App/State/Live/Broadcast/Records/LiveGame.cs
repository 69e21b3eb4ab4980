using System.Diagnostics.CodeAnalysis;
using System.Text.Json.Serialization;

namespace Tesmira.Features;

/// <summary>A game as it is offered before a live.</summary>
public record LiveGameForPrepare
{
    /// <summary>0 is no game.</summary>
    public int GameId { get; init; }
    public string Name { get; init; } = "";
    public LiveGameType Type { get; init; }

    /// <summary>The kinds of avatar photos that the game shows.</summary>
    public IReadOnlyList<int> ImageTypes { get; init; } = [];
    public string IconUrl { get; init; } = "";
    public int MinMember { get; init; }

    /// <summary>The oldest version of the program that runs it.</summary>
    public string MinVersion { get; init; } = "";
    public string InviteCode { get; init; } = "";
}

/// <summary>A game that is played in a live.</summary>
public sealed record LiveGame : LiveGameForPrepare
{
    public int PeriodId { get; init; }

    /// <summary>Names the game's bundle.</summary>
    public string ServiceName { get; init; } = "";

    /// <summary>The page of a web game.</summary>
    public string Url { get; init; } = "";
    public int MaxMember { get; init; }
    public string WebSocketEndpoint { get; init; } = "";
    public LiveGameUiType UiType { get; init; }

    [JsonIgnore]
    public bool IsWorld => ServiceName.StartsWith("world_", StringComparison.Ordinal);

    /// <summary>Whether it shows cards over its stage, as all games do but worlds.</summary>
    [JsonIgnore]
    public bool HasCards => GameId != 0 && !IsWorld;

    /// <summary>For example "2-4", or "3".</summary>
    [JsonIgnore]
    public string MemberRange => MinMember == MaxMember ? $"{MinMember}" : $"{MinMember}-{MaxMember}";

    public bool CanBePlayedBy(int memberCount) =>
        (memberCount <= 1 || Type != LiveGameType.WebSolo) && MinMember <= memberCount && memberCount <= MaxMember;

    public static bool IsEmpty([NotNullWhen(false)] LiveGame? liveGame) => liveGame is null or { GameId: 0 };

    public static LiveGame ToLiveGame(Api.LiveStatusGetResponse.Types.Livegame? game) =>
        game is null
            ? new LiveGame()
            : new LiveGame
            {
                GameId = (int)game.GameId,
                PeriodId = (int)game.PeriodId,
                ServiceName = game.ServiceName,
                Name = game.Name,
                Url = game.Url,
                IconUrl = game.IconUrl,
                ImageTypes = [.. game.ImageTypes.Select(static type => (int)type)],
                Type = (LiveGameType)game.Type,
                MinMember = (int)game.MinMember,
                MaxMember = (int)game.MaxMember,
                WebSocketEndpoint = game.WebSocketEndpoint,
                MinVersion = game.MinVersion,
                UiType = (LiveGameUiType)game.UiType,
            };
}

public enum LiveGameType
{
    WebSolo,
    WebMulti,

    /// <summary>Runs inside the view.</summary>
    VantorMulti,
}

public enum LiveGameUiType
{
    /// <summary>The live's own controls stay.</summary>
    Default,

    /// <summary>The game's layer takes their place.</summary>
    UiType1,

    /// <summary>The controls of a world take their place.</summary>
    UiType2,
}

/// <summary>What a game needs to know of its live.</summary>
public sealed record LiveGamingMedia
{
    public int MediaId { get; init; }
    public MediaStreamer OwnerStreamer { get; init; } = new();
    public Collab Collab { get; init; } = new();

    [return: NotNullIfNotNull(nameof(media))]
    public static LiveGamingMedia? From(Media? media) =>
        media is null
            ? null
            : new LiveGamingMedia
            {
                MediaId = media.MediaId,
                OwnerStreamer = media.OwnerStreamer,
                Collab = media.Collab,
            };
}
