using System.Text.Json;

namespace Tesmira.Desktop;

/// <summary>The list of games. In a live the choice starts the game; from the front page it starts a live that plays it.</summary>
internal sealed class GameSheet : RowSheet, IArrowList
{
    /// <summary>Begins the service name of each world.</summary>
    private const string WorldPrefix = "world_";

    [Authored]
    private readonly SceneObject _tiles;

    [Authored]
    private readonly ObjectTemplate _tile;

    /// <summary>The lives in worlds that can be joined, while the list of worlds is shown.</summary>
    private LiveOnAir[] _inWorlds = [];
    private CancellationTokenSource? _following;

    public override IEnumerable<FrontPageEntry> Entries =>
        [
            new("DirectPlayLiveGame", "Icons/game_2_fill", Label.LiveTopicGames, 31, () => TryAsync(ShowGamesAsync(isLive: false)).Forget()),
            new("Worlds", "Icons/planet_fill", Label.StreamingMenuWorld, 25, () => TryAsync(ShowGamesAsync(isLive: false, isWorlds: true)).Forget()),
        ];

    public SceneObject? ArrowList => IsShown ? _tiles : null;

    public override void Install()
    {
        On("LiveGameListView", "Open", _ => TryAsync(ShowGamesAsync(isLive: true)));
        On("LiveGameView", "Open", _ => RefuseWebGameAsync());
    }

    protected override void OnDisable() => CancellationTokenSourceHelper.SafeRelease(ref _following);

    /// <summary>Refuses, since this host shows no web pages. Answers one frame later: the view shows its loading cover after asking.</summary>
    private async Task RefuseWebGameAsync()
    {
        await App.Frame.Next(Lifetime);
        RawNativeMessageReceiver.Instance!.OnLiveGameWebViewNotSupported("");
        Host.SendToView("LiveGameView", "Closed");
    }

    private async Task ShowGamesAsync(bool isLive, bool isWorlds = false)
    {
        var list = await Host.AwaitToOpenAsync(CallAsync<GameList>("v1/game/list", new { mediaId = 0 }));
        var lives = isWorlds ? await Host.AwaitWithSpinnerAsync(HostLives.FetchAsync(Lifetime)) ?? [] : [];
        var title =
            isWorlds ? Label.StreamingMenuWorld
            : isLive ? Label.LiveTopicGames
            : Label.HostGamesLive;
        CancellationTokenSourceHelper.SafeRelease(ref _following);
        Open(Text(title));
        _tiles.DestroyChildren();
        // This host shows no web pages.
        var games = list
            .LiveGames.Where(game => game.Type == LiveGameType.VantorMulti && (isLive || game.MinMember == 1))
            .Where(game => !isWorlds || IsWorld(game))
            .ToArray();
        foreach (var game in games)
        {
            var tile = _tile.Create(_tiles);
            tile.Name = $"PlayGame{game.GameId}";
            tile.Find("GameName")!.Require<TextGraphic>().Text = game.Name;
            tile.Find("Members")!.Require<TextGraphic>().Text = list.InEnglish.Contains(game.GameId) ? $"{game.MemberRange} · EN" : game.MemberRange;
            tile.Find("Icon")!.Require<HostPicture>().Show(game.IconUrl);
            tile.Require<Button>().Clicked.Where(_ => IsShown).Subscribe(_ => Choose(game, isLive)).AddTo(tile);
        }
        if (!isWorlds)
            return;
        _inWorlds = [];
        ShowFriends(lives, games);
        HostLives.FollowAsync(lives => ShowFriends(lives, games), CancellationTokenSourceHelper.Recreate(ref _following)).Forget();
    }

    /// <summary>Who is in a world now can be joined there. Friends often go there at the same time.</summary>
    private void ShowFriends(IEnumerable<LiveOnAir> lives, LiveGame[] worlds)
    {
        var inWorlds = lives.Where(live => Array.Exists(worlds, world => world.GameId == live.GameId)).ToArray();
        if (!IsShown || inWorlds.Select(RowOf).SequenceEqual(_inWorlds.Select(RowOf)))
            return;
        _inWorlds = inWorlds;
        Open(Text(Label.StreamingMenuWorld));
        // Nobody should join by a click on what was there before.
        if (_following != null)
            App.Ui.GuardFirstMoment(awaitsPause: false, over: Owner);
        foreach (var live in inWorlds)
        {
            var world = Array.Find(worlds, world => world.GameId == live.GameId)!;
            AddButton(
                AddRow($"{live.OwnerName} · {world.Name}", faceUrl: live.OwnerIcon),
                $"Join-{live.OwnerName}",
                Text(Label.HostCollabJoin),
                Join
            );

            Task Join()
            {
                Hide();
                return HostLive.WatchAsync(live.Id, Lifetime);
            }
        }

        static (int, int) RowOf(LiveOnAir live) => (live.Id, live.GameId);
    }

    private void Choose(LiveGame game, bool isLive)
    {
        var json = JsonSerializer.Serialize<LiveGameForPrepare>(game, JsonSerializerOptions.Web);
        if (isLive)
        {
            Hide();
            Host.SendToView("LiveGame", "Select", new { json });
            return;
        }
        // Whoever answers "Not now" is back in the list.
        var subject = IsWorld(game) ? Localizer.GetFormattedString(Label.HostWorldReason, game.Name) : game.Name;
        Host.Get<DirectLiveQuestion>().Ask(Text(Label.LivePrepareMessage), subject, Start);

        void Start()
        {
            Hide();
            Host.Launch("DirectPlayLiveGame", new { LiveGame = json });
        }
    }

    private static bool IsWorld(LiveGame game) => game.ServiceName.StartsWith(WorldPrefix, StringComparison.Ordinal);

    /// <param name="InEnglish">The ids of games that don't speak the user's language.</param>
    private sealed record GameList(LiveGame[] LiveGames, int[] InEnglish);
}
