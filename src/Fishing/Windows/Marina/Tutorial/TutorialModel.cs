/*
 * Runs a restartable timer and emits PlayerIdle when it elapses, while the presenter reports
 * activity and checks CanOpenTutorial before it helps. Initialize must come first, as StartTimer
 * does nothing without a duration. The media ID kept in the preferences marks the live in which
 * help is no longer needed.
 */
namespace Tesmira.Fishing;

/// <summary>Notices an owner who stands ready and does not cast. They are helped at most once in a live.</summary>
public sealed class TutorialModel(
    FishingPresenter fishingPresenter,
    SynchronizedViewManager viewManager,
    PlayerManager playerManager,
    LiveService liveService,
    ReturnToMarinaTutorialModel returnToMarinaTutorial,
    ScreenTransitionManager screenTransitionManager,
    Preference preference
) : IDisposable
{
    private const string ReturnTutorial = nameof(ReturnToMarinaTutorialPresenter);
    /// <summary>
    /// Views that may be open without counting as something the player is busy with.
    /// </summary>
    private static readonly string[] IgnoredViews =
    [
        nameof(MarinaUIView),
        nameof(MarinaAvatarPresenter),
        nameof(VodoCountDownUI),
        nameof(TutorialPresenter),
        nameof(InGameView),
        ReturnTutorial,
    ];

    private readonly Subject<Unit> _playerIdle = new();
    private IDisposable? _timer;
    private int? _tutorialTimerSeconds;

    public Observable<Unit> PlayerIdle => _playerIdle;
    /// <summary>
    /// A live with another media ID doesn't match the stored one, so help becomes possible again.
    /// </summary>
    public bool IsOpenedTutorial => GetOpenedMediaId() == liveService.MediaId.Value;
    public bool IsOpeningView => viewManager.GetAllViewNames().Except(IgnoredViews).Any();

    /// <summary>
    /// The notice about returning is among the ignored views, so it is checked separately here: it
    /// holds the help back only while it is still due.
    /// </summary>
    public bool CanOpenTutorial =>
        playerManager.IsPlayer
        && !IsOpenedTutorial
        && !IsOpeningView
        && !(returnToMarinaTutorial.CanOpenTutorial && viewManager.GetAllViewNames().Contains(ReturnTutorial))
        && screenTransitionManager.CurrentScreenType.CurrentValue == ScreenType.Location
        && playerManager.FishingPlayerState == FishingPlayerState.CanPlay
        && fishingPresenter.GetFishingState(playerManager.GetSelfVodoPlayerPumloId()) == FishermanState.Ready;

    public void Initialize(int tutorialTimerSeconds)
    {
        if (!playerManager.IsPlayer)
            return;
        _tutorialTimerSeconds = tutorialTimerSeconds;
        StartTimer();
    }

    /// <summary>
    /// Each call starts the full time again: with 7 seconds, activity at second 5 moves the signal
    /// to second 12.
    /// </summary>
    public void StartTimer()
    {
        CancelTimer();
        if (_tutorialTimerSeconds is { } seconds && !IsOpenedTutorial)
            _timer = Observable.Timer(TimeSpan.FromSeconds(seconds)).Subscribe(_playerIdle.OnNext);
    }

    public void CancelTimer() => _timer?.Dispose();

    public int GetOpenedMediaId() => preference.GetInt(Defines.VodoTutorialOpenedMediaId, -1);

    public void SaveMediaId(int mediaId)
    {
        preference.SetInt(Defines.VodoTutorialOpenedMediaId, mediaId);
        preference.SyncSave();
    }

    /// <summary>
    /// Someone who casts unaided needs no help, so the cast marks this live as well.
    /// </summary>
    public void OnPlayerCasted(int mediaId)
    {
        if (!IsOpenedTutorial)
            SaveMediaId(mediaId);
    }

    public void Dispose() => CancelTimer();
}
