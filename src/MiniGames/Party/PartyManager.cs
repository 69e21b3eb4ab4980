/*
 * Runs one party game from loading to release. Start kicks off StartAsync, which loads the texts,
 * builds the roster and the game, instantiates the stage, and connects to the server last, when
 * the view is already listening. Subscriptions and loads hang on the Lifetime token, which Release
 * cancels before it tears anything down. OnQuit reports the end in two ways: a value when the user
 * stops the game, completion with an error when the start fails. Neither calls Release; that is
 * left to whoever owns the manager.
 */
using System.Text.Json;

namespace Tesmira.MiniGames;

/// <summary>Puts a party game into the live: loads its texts, lists and stage, lines the players up, and releases everything at the end.</summary>
public abstract class PartyManager<TGame> : IMultiGameManager, IMultiGameCollabHelper, IMultiGameGiftHelper, IMultiGameRounds
    where TGame : class, IPartyGame
{
    /// <summary>The owner may end one game to start another, which the servers tell in two steps.</summary>
    private const float SecondsToNextGame = 6;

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
    private PartyFrame? _frame;
    /// <summary>
    /// The last known number of people on stage, the owner included. It is kept because the collab
    /// helper may arrive after the roster has reported, or be set again later.
    /// </summary>
    private int _players = 1;

    public Observable<Unit> OnQuit => _onQuit;
    /// <summary>
    /// False while Game is null, before the first phase and once the game is over. StopAsync then
    /// quits without asking.
    /// </summary>
    public bool HasProgress => Game is { IsOver: false, Phase: not PartyStatus.PhaseBeforeStart };

    public bool HasStage => _frame != null;

    /// <summary>Null until it is loaded.</summary>
    public TGame? Game { get; private set; }

    /// <summary>
    /// This and Media hold empty objects until Start replaces them, so nothing should read them
    /// earlier.
    /// </summary>
    protected LiveGame LiveGame { get; private set; } = new();
    protected LiveGamingMedia Media { get; private set; } = new();
    protected GiftManager? GiftManager { get; private set; }

    /// <summary>Cancelled by <see cref="Release"/>.</summary>
    protected CancellationToken Lifetime => _end.Token;
    /// <summary>
    /// Looked up in the folder of LiveGame.ServiceName, not in FirstEdition. The prefab must carry
    /// a PartyStageView of the same TGame, or the start fails.
    /// </summary>
    protected abstract string StagePrefabPath { get; }

    /// <summary>The folder of the game whose lists and texts this one shares.</summary>
    protected virtual string? FirstEdition => null;

    /// <summary>
    /// Also runs again whenever PartyLineUp.Spread changes, so each step here must bear repeating.
    /// </summary>
    public void SetCollabHelper(CollabHelper collabHelper)
    {
        _collabHelper = collabHelper;
        LineUp(collabHelper, _players);
        collabHelper.ShowRow();
    }

    public void SetGiftManager(GiftManager giftManager) => GiftManager = giftManager;

    /// <summary>
    /// False as long as there is no stage. During a round it is true for those who are not members
    /// of the match.
    /// </summary>
    public virtual bool MustWait(string pumloId) => _frame != null && _frame.IsInRound && _matchManager.GetMemberFromAll(pumloId) is null;

    public void Start(LiveGamingMedia media, LiveGame game)
    {
        Media = media;
        LiveGame = game;
        // The first value is skipped since it is no change; later ones line the avatars up anew,
        // if a helper has been set.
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
        // Must come before the cancellation and the teardown: it reads Game up to its first await,
        // and then outlives this method.
        TellWhoEndedItAsync().Forget();
        // Ends the subscriptions first, so that no roster or layout change lines players up after
        // Disband. It also keeps a load that is cut short from being reported through OnQuit.
        _end.Cancel();
        if (_stage != null)
            _stage.Destroy();
        _collabHelper?.Disband();
        Game?.Dispose();
        _sounds.Release();
        _resources.Dispose();
    }

    /// <summary>
    /// Called once the texts are merged, but before the stage exists and while Game is still null.
    /// The implementation need not connect the game, as StartAsync does that. An exception ends the
    /// start and reaches OnQuit.
    /// </summary>
    protected abstract Task<TGame> CreateGameAsync(Party party, Roster roster);

    protected virtual void LineUp(CollabHelper collabHelper, int players) => PartyLineUp.LineUp(collabHelper, players);

    /// <summary>A list that is missing or cannot be read fails the start.</summary>
    protected async Task<T> LoadListAsync<T>(string path, string? folder = null)
    {
        // An explicit folder wins, then the first edition's, then the game's own. A JSON file that
        // holds just null counts as missing, too.
        var file = await _resources.LoadAssetAsync<TextAsset>(folder ?? FirstEdition ?? LiveGame.ServiceName, path, Lifetime);
        return (file != null ? JsonSerializer.Deserialize<T>(file.Text, MultiGameUtil.Format) : default) ?? throw Missing(path);
    }

    private void UpdatePlayers(int players)
    {
        _players = players;
        if (_collabHelper is { } collabHelper)
            LineUp(collabHelper, players);
    }

    private InvalidOperationException Missing(string path) => new($"The game '{LiveGame.ServiceName}' lacks {path}.");

    private async Task StartAsync()
    {
        // Any failure before Release is passed to OnQuit. After it, the filter no longer matches,
        // as a cancelled load is then expected.
        try
        {
            await GameLocalizer.Initialize(Party.SharedFolder, _resources, GameLocalizer.LanguagesOf(LiveGame.ServiceName), Lifetime);
            var texts = GameLocalizer.TextsOf(GameLocalizer.GetLanguageString());
            // In this order, so that a second edition's own texts replace those of the first.
            foreach (var folder in new[] { FirstEdition, LiveGame.ServiceName }.OfType<string>())
                GameLocalizer.MergeLocalizeStringDictionary(await LoadListAsync<Dictionary<string, string>>(texts, folder));
            await Phrases.PrepareAsync().WaitAsync(Lifetime);

            var roster = _container.Construct<Roster>(Media.OwnerStreamer);
            // Tied to the token rather than to Release, so the roster is disposed even if a later
            // step of the start fails.
            Lifetime.Register(roster.Dispose);
            // OnStage already holds the owner and the present guests, so this lines them up at
            // once. With two guests the count is 3. A guest who is swapped for another leaves the
            // count, and thus the line-up, alone.
            roster.OnStage.Select(static players => players.Count).DistinctUntilChanged().Subscribe(UpdatePlayers).RegisterTo(Lifetime);
            var game = await CreateGameAsync(
                new Party(_appDataHolder.PumloId, Media.OwnerStreamer.PumloId, roster.OnStage, _client, _matchManager),
                roster
            );
            _stage = await _resources.LoadAndInstantiatePrefabAsync(LiveGame.ServiceName, StagePrefabPath, Lifetime);
            var view = _stage != null ? _stage.Require<PartyStageView<TGame>>() : throw Missing(StagePrefabPath);
            // Set only now that the stage is there, so Game and the frame appear together, without
            // an await in between.
            Game = game;
            view.Setup(game, roster, new GameSounds(_sounds, LiveGame.ServiceName, Lifetime), Media, LiveGame);
            _frame = view.Frame;
            TellLatecomers(game.Party);
            view.Frame.OnClickStop.Subscribe(_ => _stopping.TryRunAsync(StopAsync, Lifetime).Forget()).AddTo(view);
            // Last, so that the view and the latecomers' notices are subscribed before the first
            // status can arrive.
            game.Connect(LiveGame.WebSocketEndpoint);
        }
        catch (Exception error) when (!_end.IsCancellationRequested)
        {
            _onQuit.OnCompleted(error);
        }
    }

    /// <summary>Whoever asks to join during a round, or comes on stage after the game has begun, is told when their time comes.</summary>
    private void TellLatecomers(Party party)
    {
        // Skips the state at the time of subscribing: only a request made from now on is answered.
        _liveService
            .CollabGuestState.Skip(1)
            .Where(state => state == CollabGuestState.Apply && MustWait(party.Self))
            .Subscribe(_ => Tell("party_request_waits", Media.OwnerStreamer.Nickname))
            .RegisterTo(Lifetime);
        // Skips whether the user is on stage at the start. Someone who goes from absent to present
        // is told, unless the match has them as a member, such as a player who returns.
        party
            .Players.Select(players => players.Contains(party.Self))
            .DistinctUntilChanged()
            .Skip(1)
            .Where(isOnStage => isOnStage && Game?.Phase != PartyStatus.PhaseBeforeStart && _matchManager.GetMemberFromAll(party.Self) is null)
            .Subscribe(_ => Tell("party_next_game"))
            .RegisterTo(Lifetime);
    }

    /// <summary>Guests and viewers would wonder where the game has gone. If it ends with the live, that is what they are told.</summary>
    private async Task TellWhoEndedItAsync()
    {
        // Nothing to tell if the game never loaded, if this user is the owner, or if the live
        // still lists this game as playing.
        if (Game is null || Game.Party.IsOwner || _liveService.PlayingLiveGameId == LiveGame.GameId)
            return;
        // Lifetime is cancelled by now and would end the wait at once, hence no token.
        await App.Frame.Delay(SecondsToNextGame, CancellationToken.None);
        // After the wait, 0 means that no other game has followed, and the same MediaId that the
        // user is still in this live.
        if (_liveService.PlayingLiveGameId == 0 && _liveService.MediaId.Value == Media.MediaId)
            _deviceUtil.ShowToast(Localizer.GetFormattedString(Label.PartyEnded, Media.OwnerStreamer.Nickname), ToastStyle.blue);
    }

    private void Tell(string label, params object?[] values) =>
        _deviceUtil.ShowToast(GameLocalizer.GetFormattedString(label, values), ToastStyle.blue);

    /// <summary>
    /// The dialog is shown only if there is progress to lose; declining it leaves the game running.
    /// </summary>
    private async Task StopAsync(CancellationToken cancel)
    {
        if (!HasProgress || await _dialogFactory.ConfirmGameEndAsync(cancel))
            _onQuit.OnNext(Unit.Default);
    }
}
