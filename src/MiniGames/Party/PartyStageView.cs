namespace Tesmira.MiniGames;

/// <summary>The screen of a party game. It draws whatever the status says, and plays an effect once when a phase begins.</summary>
public abstract class PartyStageView<TGame> : Component, IAwaitsMove, IKeepsUserBusy
    where TGame : class, IPartyGame
{
    /// <summary>Seconds between two neighbours who react alike: in step, they would look like copies of each other.</summary>
    private const float GestureStagger = 0.35f;

    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    [Inject]
    private readonly GiftManagerService _giftManagerService;

    /// <summary>Rows with something for each player.</summary>
    [Authored("UnderPlayers")]
    private readonly List<SceneObject> _underPlayers = [];

    private CancellationTokenSource? _effect;
    private int _shownPhase = -1;

    [Authored]
    public PartyFrame Frame { get; private set; }

    public abstract SceneObject? Move { get; }

    /// <summary>The clock runs while they move.</summary>
    bool IKeepsUserBusy.IsUserBusy => Move is { ActiveInScene: true };

    protected TGame Game { get; private set; } = null!;
    protected Roster Roster { get; private set; } = null!;
    protected GameSounds Sounds { get; private set; } = null!;
    protected LiveGamingMedia Media { get; private set; } = new();
    protected LiveGame LiveGame { get; private set; } = new();
    protected Party Party => Game.Party;

    public void Setup(TGame game, Roster roster, GameSounds sounds, LiveGamingMedia media, LiveGame liveGame)
    {
        Game = game;
        Roster = roster;
        Sounds = sounds;
        Media = media;
        LiveGame = liveGame;
        Frame.Setup(game, roster);
        Bind();
        game.Changed.Merge(roster.Changed).Prepend(Unit.Default).Subscribe(_ => UpdateView()).AddTo(this);
        App.Frame.Watch(static () => PartyLineUp.RowOnScreen).Subscribe(_ => PlaceUnderPlayers()).AddTo(this);
    }

    protected static string Text(string label, params object?[] values) => GameLocalizer.GetFormattedString(label, values);

    /// <summary>Connects the buttons to the game.</summary>
    protected abstract void Bind();

    /// <summary>Called for every status, even if it is the same again.</summary>
    protected abstract void Draw();

    /// <summary>Called after the first drawing of a phase, and cancelled when the next one begins.</summary>
    protected virtual Task PlayAsync(CancellationToken cancel) => Task.CompletedTask;

    /// <summary>
    /// The heroes hold a thumb up and the others clap; without a hero, all wonder why. They stand too close together for wide gestures. Every device
    /// moves the avatars that it shows, and the face of its own user.
    /// </summary>
    protected async Task ReactAsync(IReadOnlyCollection<string?> heroes)
    {
        var face =
            heroes.Count == 0 ? FaceExpression.Sorry
            : heroes.Contains(Party.Self) ? FaceExpression.Cheering
            : FaceExpression.Happy;
        App.Scene.Get<IdleFace>()?.Show(face);
        foreach (var id in Party.OnStage)
        {
            var gesture =
                heroes.Count == 0 ? Gestures.Think
                : heroes.Contains(id) ? Gestures.ThumbsUp
                : Gestures.Clap;
            var animation = await MyResources.LoadGestureAnimationAsync(gesture, MyResources.FixedUnLoader, Lifetime);
            var avatar = _giftManagerService.GiftManager!.GetGiftTargetAvatar(id);
            if (avatar != null)
                avatar.Controller.Animation?.StartGestureEmoteAnimation(animation);
            await App.Frame.Delay(GestureStagger, Lifetime);
        }
    }

    protected void On(Button button, Action action) => button.Clicked.Subscribe(_ => action()).AddTo(this);

    protected void LogAction(params object?[] values) =>
        _nativeInterfaceOutput.SendEvent(
            NativeEventUserEventLog.MakeLiveGameAction(
                LiveGame.GameId,
                LiveGame.PeriodId,
                Party.Match.Match.CurrentValue?.Id,
                Media.MediaId,
                "game",
                values
            )
        );

    protected override void OnDestroy()
    {
        if (App.Scene.Get<ChatUiToolKitLayerView>() is { } chat)
        {
            chat.HasClues = false;
            chat.Speaker = null;
            chat.Place.IsDiscussion = false;
        }
        CancellationTokenSourceHelper.SafeRelease(ref _effect);
    }

    private void PlaceUnderPlayers()
    {
        foreach (var row in _underPlayers)
            PartyLineUp.PlaceUnderPlayers(row, Party.OnStage.Count);
    }

    private void UpdateView()
    {
        var isNew = _shownPhase != Game.Phase;
        _shownPhase = Game.Phase;
        // Before drawing: an effect that is cut short puts back what it has moved.
        var cancel = isNew ? CancellationTokenSourceHelper.Recreate(ref _effect) : default;
        PlaceUnderPlayers();
        if (App.Scene.Get<ChatUiToolKitLayerView>() is { } chat)
        {
            chat.HasClues = true;
            chat.Speaker = Game.Speaker;
            chat.Place.IsDiscussion = Game.IsDiscussion;
        }
        Frame.Draw();
        Draw();
        if (isNew)
            PlayAsync(cancel).Forget();
    }
}
