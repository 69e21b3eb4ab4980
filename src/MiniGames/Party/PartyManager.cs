using System.Text.Json;

namespace Tesmira.MiniGames;

/// <summary>Puts a party game into the live: loads its texts, lists and stage, lines the players up, and releases everything at the end.</summary>
public abstract class PartyManager<TGame> : IMultiGameManager, IMultiGameCollabHelper, IMultiGameGiftHelper
    where TGame : class, IPartyGame
{
    protected const float TweenTransformDuration = 0.5f;
    private static readonly Vector3 CameraPosition = new(0, 1.5f, -3.2f);

    private readonly Subject<Unit> _onQuit = new();
    private readonly CancellationTokenSource _end = new();
    private readonly AsyncLock _stopping = new();

    [Inject]
    private readonly Container _container;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly MultiGameClientService _client;

    [Inject]
    private readonly MatchManager _matchManager;

    [Inject]
    private readonly MultiGameResourceManager _resources;

    [Inject]
    private readonly MultiGameSoundService _sounds;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly IDeviceUtil _deviceUtil;

    private CollabHelper? _collabHelper;
    private SceneObject? _stage;
    private int _players = 1;

    public Observable<Unit> OnQuit => _onQuit;

    /// <summary>Null until it is loaded.</summary>
    public TGame? Game { get; private set; }

    protected LiveGame LiveGame { get; private set; } = new();
    protected LiveGamingMedia Media { get; private set; } = new();
    protected GiftManager? GiftManager { get; private set; }

    /// <summary>Cancelled by <see cref="Release"/>.</summary>
    protected CancellationToken Lifetime => _end.Token;
    protected abstract string StagePrefabPath { get; }

    /// <summary>The folder of the game whose lists and texts this one shares.</summary>
    protected virtual string? FirstEdition => null;

    public void SetCollabHelper(CollabHelper collabHelper)
    {
        _collabHelper = collabHelper;
        LineUp(collabHelper);
        CenterCamera(_players);
    }

    public void SetGiftManager(GiftManager giftManager) => GiftManager = giftManager;

    public void Start(LiveGamingMedia media, LiveGame game)
    {
        Media = media;
        LiveGame = game;
        App.Scene.Get<StageLens>()?.KeepsWidth = true;
        App.Frame.Watch(static () => PartyLineUp.Spread)
            .Skip(1)
            .Subscribe(_ =>
            {
                if (_collabHelper is { } collabHelper)
                    SetCollabHelper(collabHelper);
            })
            .RegisterTo(Lifetime);
        StartAsync().Forget();
    }

    public virtual void Release()
    {
        App.Scene.Get<StageLens>()?.KeepsWidth = false;
        TellWhoEndedIt();
        _end.Cancel();
        if (_stage != null)
            _stage.Destroy();
        _collabHelper?.ResetCustomTransforms(TweenTransformDuration);
        _collabHelper?.ResetCameraToCollabDefault();
        Game?.Dispose();
        _sounds.Release();
        _resources.Dispose();
    }

    protected abstract Task<TGame> CreateGameAsync(Party party, Roster roster);

    protected virtual void LineUp(CollabHelper collabHelper) =>
        collabHelper.SetCustomTransforms(PartyLineUp.SpreadPositions, PartyLineUp.Angles, TweenTransformDuration, ignorePosY: false);

    /// <summary>A list that is missing or cannot be read fails the start.</summary>
    protected async Task<T> LoadListAsync<T>(string path, string? folder = null)
    {
        var file = await _resources.LoadAssetAsync<TextAsset>(folder ?? FirstEdition ?? LiveGame.ServiceName, path, Lifetime);
        return (file != null ? JsonSerializer.Deserialize<T>(file.Text, MultiGameUtil.Format) : default) ?? throw Missing(path);
    }

    /// <summary>Centres the camera on the players: with one or three of them, an outer position is empty. The stage's X axis is reversed.</summary>
    private void CenterCamera(int players)
    {
        _players = players;
        var taken = PartyLineUp.SpreadPositions.Take(players).Select(static position => position.X).ToList();
        var middle = (taken.Min() + taken.Max()) / 2;
        _collabHelper?.SetCameraPosition(CameraPosition with { X = -middle }, TweenTransformDuration);
        // The props with which the stage celebrates are centred on the players too.
        if (_stage != null)
            _stage.Find("Props")?.LocalPosition = new Vector3(-middle, 0, 0);
    }

    private InvalidOperationException Missing(string path) => new($"The game '{LiveGame.ServiceName}' lacks {path}.");

    private async Task StartAsync()
    {
        try
        {
            await GameLocalizer.Initialize(Party.SharedFolder, _resources, ["en", "ja"], Lifetime);
            var texts = $"{GameLocalizer.LocalizeBasePath}{GameLocalizer.GetLanguageString()}/string.json";
            // In this order, so that a second edition's own texts replace those of the first.
            foreach (var folder in new[] { FirstEdition, LiveGame.ServiceName }.OfType<string>())
                GameLocalizer.MergeLocalizeStringDictionary(await LoadListAsync<Dictionary<string, string>>(texts, folder));

            var roster = _container.Construct<Roster>(Media.OwnerStreamer);
            Lifetime.Register(roster.Dispose);
            roster.OnStage.Subscribe(players => CenterCamera(players.Count)).RegisterTo(Lifetime);
            var game = await CreateGameAsync(
                new Party(_appDataHolder.PumloId, Media.OwnerStreamer.PumloId, roster.OnStage, _client, _matchManager),
                roster
            );
            _stage = await _resources.LoadAndInstantiatePrefabAsync(LiveGame.ServiceName, StagePrefabPath, Lifetime);
            CenterCamera(_players);
            var view = _stage != null ? _stage.Require<PartyStageView<TGame>>() : throw Missing(StagePrefabPath);
            Game = game;
            view.Setup(game, roster, new GameSounds(_sounds, LiveGame.ServiceName, Lifetime), Media, LiveGame);
            view.Frame.OnClickStop.Subscribe(_ => _stopping.TryRunAsync(StopAsync, Lifetime).Forget()).AddTo(view);
            game.Connect(LiveGame.WebSocketEndpoint);
        }
        catch (Exception error) when (!_end.IsCancellationRequested)
        {
            _onQuit.OnCompleted(error);
        }
    }

    /// <summary>Guests and viewers would wonder where the game has gone. If it ends with the live, that is what they are told.</summary>
    private void TellWhoEndedIt()
    {
        var isOver = Game is not null && _liveService.PlayingLiveGameId != LiveGame.GameId;
        if (isOver && Media.OwnerStreamer.PumloId != _appDataHolder.PumloId)
            _deviceUtil.ShowToast(GameLocalizer.GetFormattedString("party_ended", Media.OwnerStreamer.Nickname), ToastStyle.blue);
    }

    private async Task StopAsync(CancellationToken cancel)
    {
        if (await _dialogFactory.ConfirmGameEndAsync(cancel))
            _onQuit.OnNext(Unit.Default);
    }
}
