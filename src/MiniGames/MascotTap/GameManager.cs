namespace Tesmira.MiniGames.ZadovadoduVar;

public sealed class GameInstaller : MiniGameInstaller<GameManager>;

/// <summary>
/// Everybody in a live taps the mascot, and one total grows. The owner's device holds the total and keeps it on the leaderboard; the
/// others report their taps once a second.
/// </summary>
public sealed class GameManager(
    AppDataHolder appDataHolder,
    MultiGameClientService client,
    MultiGameResourceManager resources,
    MatchManager matchManager,
    MultiGameSoundService sounds,
    MultiGameLeaderboardService leaderboard,
    LiveService liveService,
    RoomService roomService,
    CollabHelperService collabHelperService,
    DialogFactory dialogFactory
) : IMultiGameManager
{
    public const string RankingKey = "score";
    private const float SendPhaseInterval = 0.5f;
    private const float SendCommandInterval = 1;
    private const float RecordInterval = 30;
    private const float RetryInterval = 1;

    /// <summary>Short, since the next game waits for it.</summary>
    private const float RetryIntervalAtEnd = 5;
    private const int MaxTriesAtEnd = 30;
    private const int AddValue = 1;
    private const string ZuzorivariTap = "se_zuzorivari_tap.mp3";
    private const float TapVolume = 0.5f;

    private readonly GameStatus _status = new();
    private readonly Subject<Unit> _onQuit = new();
    private readonly CompositeDisposable _subscriptions = [];
    private readonly CancellationTokenSource _end = new();
    private readonly AsyncLock _stopping = new();
    private LiveGamingMedia _media = new();
    private LiveGame _game = new();
    private GameView _view = null!;
    private bool _isTotalKnown;
    private int _ownTaps;

    /// <summary>The taps that the owner's device has counted before the stored total was fetched.</summary>
    private BigInteger _earlyTaps;

    public Observable<Unit> OnQuit => _onQuit;

    /// <summary>The total is kept, and the next game in this live adds to it.</summary>
    public bool HasProgress => false;

    public bool HasStage => _view != null;

    /// <summary>Its room is where a live is between games.</summary>
    private bool IsLiveWithoutGame =>
        liveService.IsOnAir
        && (liveService.PlayingLiveGameId == 0 || liveService.PlayingLiveGame.CurrentValue?.ServiceName == RoomService.ServiceName);

    /// <summary>The room's splash counts as one, but is only on the way there.</summary>
    private bool IsMenuOpen => App.Scene.Get<ClearsStage>() != null && !roomService.ShouldShowSplash.CurrentValue;

    private bool IsOwner => appDataHolder.PumloId == _media.OwnerStreamer.PumloId;

    public void Start(LiveGamingMedia media, LiveGame game)
    {
        _media = media;
        _game = game;
        App.Frame.Watch(() => (PartyLineUp.Spread, Players: 1 + liveService.CollabUsers.Count))
            .Subscribe(now =>
            {
                collabHelperService.CollabHelper?.LineUp(now.Players);
                collabHelperService.CollabHelper?.ShowRow();
            })
            .AddTo(_subscriptions);
        StartAsync(_end.Token).Forget();
    }

    public void Release()
    {
        _end.Cancel();
        _subscriptions.Dispose();
        // Not cancelled with the rest: the last taps must be stored too.
        leaderboard.Totals.RunAsync(RecordLastScoreAsync, CancellationToken.None).Forget();
        collabHelperService.CollabHelper?.Disband();
        matchManager.End();
        matchManager.Dispose();
        client.Close();
        sounds.Release();
        CloseAsync().Forget();
    }

    /// <summary>
    /// When the owner has ended the game, all are shown for a moment what they have achieved, unless the live ends, its next game begins or
    /// they open the menu.
    /// </summary>
    private async Task CloseAsync()
    {
        if (_view != null && _isTotalKnown && IsLiveWithoutGame)
        {
            // The owner's device has not counted a viewer's last taps.
            var total = BigInteger.Max(_status.TotalCount, _ownTaps);
            await Task.WhenAny(_view.ThankAsync(total, _ownTaps), App.Frame.Until(() => !IsLiveWithoutGame || IsMenuOpen, _view.Lifetime));
        }
        if (_view != null)
            _view.Owner.Destroy();
        resources.Dispose();
    }

    private async Task StartAsync(CancellationToken cancel)
    {
        try
        {
            var view = await resources.LoadAndInstantiatePrefabAsync(_game.ServiceName, "Prefabs/GameView.prefab", cancel);
            _view = view != null ? view.Require<GameView>() : throw new InvalidOperationException("The mascot's view is missing.");
            _view.OnClickZuzorivari.Subscribe(_ => Tap()).AddTo(_subscriptions);
            _view.EndButton.Owner.Active = IsOwner;
            _view.EndButton.Clicked.Subscribe(_ => _stopping.TryRunAsync(StopAsync, cancel).Forget()).AddTo(_subscriptions);
            client.OnReceiveMessage.Subscribe(Receive).AddTo(_subscriptions);
            matchManager.Match.WhereNotNull().Subscribe(_status.UpdateGameMember).AddTo(_subscriptions);
            matchManager.Setup();

            // Starts waiting before it connects, or it could miss the response.
            var response = client.OnReceiveMessage.FirstAsync(static message => message.Type == MultiGameMessageType.SystemConnectionResult, cancel);
            client.Connect(_game.WebSocketEndpoint);
            if ((await response).System?.ConnectionResult?.Code != 0)
                throw new InvalidOperationException("The game's relay has refused the connection.");
            if (IsOwner)
                await HostAsync(cancel);
            else
                Every(SendCommandInterval, SendTaps);
        }
        catch (Exception error) when (!cancel.IsCancellationRequested)
        {
            _onQuit.OnCompleted(error);
        }
    }

    private async Task StopAsync(CancellationToken cancel)
    {
        if (await dialogFactory.ConfirmGameEndAsync(cancel))
            _onQuit.OnNext(Unit.Default);
    }

    private async Task HostAsync(CancellationToken cancel)
    {
        // Begins the match again whenever it is gone, such as after a restart of the relay.
        BeginMatchIfNeeded();
        Every(RetryInterval, BeginMatchIfNeeded);
        // An empty role says that the relay has no match.
        client
            .OnReceiveMessage.Where(static message => message.System?.ConnectionResult is { Role: "" })
            .Subscribe(_ => matchManager.Begin(appDataHolder.PumloId, []))
            .AddTo(_subscriptions);

        await leaderboard.Totals.RunAsync(LoadTotalAsync, cancel);
        SendPhase();
        Every(SendPhaseInterval, SendPhase);
        Every(RecordInterval, () => leaderboard.Totals.TryRunAsync(RecordScoreAsync, cancel).Forget());
    }

    private async Task LoadTotalAsync(CancellationToken cancel)
    {
        BigInteger? total;
        while ((total = await FetchTotalAsync(cancel)) is null)
            await App.Frame.Delay(RetryInterval, cancel);
        cancel.ThrowIfCancellationRequested();
        ShowTotal(total.Value);
    }

    /// <summary>Fetches the stored total and adds the taps since. Without it, the count would restart from 0 and overwrite it.</summary>
    /// <returns>Null for a failure.</returns>
    private async Task<BigInteger?> FetchTotalAsync(CancellationToken cancel) =>
        await leaderboard.GetRankingInfoStringAsync(_game.GameId, _media.MediaId, RankingKey, cancel) is { } entry
            ? BigInteger.Max(_status.TotalCount, new GameStatus { TotalCountString = entry.Score }.TotalCount) + _earlyTaps
            : null;

    private void Every(float seconds, Action action) =>
        Observable.Interval(TimeSpan.FromSeconds(seconds)).Subscribe(_ => action()).AddTo(_subscriptions);

    private void BeginMatchIfNeeded()
    {
        if (matchManager.Match.CurrentValue is null)
            matchManager.Begin(appDataHolder.PumloId, []);
    }

    private void Tap()
    {
        _ownTaps += AddValue;
        _view.SpawnOwnCount(AddValue);
        PlayTapSoundAsync().Forget();
        if (!IsOwner)
            _status.TapCountSinceLastTime++;
        else
            Add(AddValue);
    }

    private void Add(int taps)
    {
        if (!_isTotalKnown)
        {
            _earlyTaps += taps;
            return;
        }
        var isFirst = _status.TotalCount.IsZero;
        ShowTotal(_status.TotalCount + taps);
        // Else the ranking would be empty until the next regular record.
        if (isFirst)
            leaderboard.Totals.TryRunAsync(RecordScoreAsync, _end.Token).Forget();
    }

    private async Task PlayTapSoundAsync()
    {
        var source = await sounds.PlaySeAsync(_game.ServiceName, ZuzorivariTap, 0, _end.Token);
        if (source != null)
            source.Volume = TapVolume;
    }

    private void Receive(MultiGameMessage message)
    {
        if (MultiGameUtil.ExtractGamePhase<GameStatus>(message) is { } phase)
        {
            // The only phase that an owner receives is their own last one, on coming back.
            if (IsOwner)
                _status.TotalCount = BigInteger.Max(_status.TotalCount, phase.TotalCount);
            else
                ShowTotal(phase.TotalCount);
        }
        else if (IsOwner && MultiGameUtil.ExtractGameCommand<GameStatus>(message) is { TapCountSinceLastTime: > 0 and var taps })
        {
            _view.SpawnOthersCount(taps);
            Add(taps);
        }
    }

    /// <summary>The first total shows at once; the view counts up to later ones.</summary>
    private void ShowTotal(BigInteger total)
    {
        _status.TotalCount = total;
        if (_isTotalKnown)
            _view.SetCount(total);
        else
            _view.Setup(total, _game.GameId, _media, IsOwner);
        _isTotalKnown = true;
    }

    private void SendPhase() => client.SendGameMessage(GameMessageType.Phase, _status);

    /// <summary>While the owner or the relay is away the taps wait.</summary>
    private void SendTaps()
    {
        if (_status.TapCountSinceLastTime == 0 || !client.CanSend || matchManager.GetOwner() is not { IsConnected: true })
            return;
        client.SendGameMessage(GameMessageType.Command, _status);
        _status.TapCountSinceLastTime = 0;
    }

    /// <summary>Retries until the game's last total is stored, because no later one would correct it.</summary>
    private async Task RecordLastScoreAsync(CancellationToken cancel)
    {
        for (var tries = 0; tries < MaxTriesAtEnd && !await RecordScoreAsync(cancel); tries++)
            await App.Frame.Delay(RetryIntervalAtEnd, cancel);
    }

    private async Task<bool> RecordScoreAsync(CancellationToken cancel)
    {
        // A game can end before the leaderboard has ever answered.
        if (!_isTotalKnown && _earlyTaps > 0)
        {
            if (await FetchTotalAsync(cancel) is not { } total)
                return false;
            _status.TotalCount = total;
            _isTotalKnown = true;
        }
        return !_isTotalKnown
            || await leaderboard.UpdateScoreStringAsync(_game.GameId, _media.MediaId, RankingKey, _status.TotalCountString!, cancel) is not null;
    }
}
