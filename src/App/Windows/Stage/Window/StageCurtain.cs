namespace Tesmira.Features;

/// <summary>
/// Hides the stage between two games, until the next one is there, and after a game or a world that has brought avatars of its own, until
/// everybody is back in their position. It names the game that follows. After all other games people stay in view.
/// </summary>
public sealed class StageCurtain : Component
{
    /// <summary>How long nothing may change before the curtain rises.</summary>
    private const float RestSeconds = 0.3f;

    /// <summary>Guests and viewers learn of a game's end and of the next one from two statuses, which come once a second.</summary>
    private const float StatusSeconds = 1.2f;

    /// <summary>It rises after this time in any case: a look or a game may never load.</summary>
    private const float MaxSeconds = 12;
    private const float FadeSeconds = 0.4f;

    [Authored]
    private readonly CanvasGroup _curtain;

    [Authored]
    private readonly TextGraphic _nextGame;

    [Inject]
    private readonly AvatarManagerService _avatarManagerService;

    [Inject]
    private readonly CollabHelperService _collabHelperService;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly MultiGameService _multiGameService;

    [Inject]
    private readonly LiveGameSelection _games;

    [Inject]
    private readonly LoadingCover _loadingCover;

    private readonly SerialDisposable _waiting = new();
    private List<AvatarModerator> _avatars = [];
    private CancellationTokenSource? _rise;

    private bool IsStageChanging =>
        _collabHelperService.CollabHelper is { IsSettled: false } || _avatars.Exists(static avatar => avatar.IsLoading.CurrentValue) || IsGameLoading;

    private bool IsGameLoading => _games.IsSelecting || _multiGameService is { LiveGame: not null, MultiGameManager: not { HasStage: true } };

    protected override void OnStart()
    {
        _avatars = [.. Owner.GetAllBelow<AvatarModerator>(inactiveToo: true)];
        _avatarManagerService
            .DisableDefaultAvatarSystem.Select(static isReplaced => !isReplaced)
            .Skip(1)
            .Merge(_collabHelperService.IsActive.Skip(1))
            .Where(static isBack => isBack)
            .AsUnitObservable()
            // The owner's device has the servers end a game before it asks for the next one. All others may learn of both at once.
            .Merge(_multiGameService.OnQuit.Where(quit => _games.IsSelecting || _liveService.HasReplaced(quit)).AsUnitObservable())
            .Subscribe(_ => Fall())
            .AddTo(this);
    }

    protected override void OnDestroy()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _rise);
        _waiting.Dispose();
    }

    /// <summary>Falls at once, since the stage is still empty, and rises again at once if the live ends with it. Only lives have a curtain.</summary>
    private void Fall()
    {
        if (!_liveService.IsOnAir)
            return;
        _curtain.KillTweens();
        _curtain.Alpha = 1;
        _curtain.Owner.Active = true;
        _waiting.Disposable = _loadingCover.Hold(takesTouches: false);
        RiseAsync(CancellationTokenSourceHelper.Recreate(ref _rise)).Forget();
    }

    private async Task RiseAsync(CancellationToken cancel)
    {
        var latest = App.Time.Now + MaxSeconds;
        var restsSince = App.Time.Now;
        var mustKnowNextAt = App.Time.Now + StatusSeconds;
        await App.Frame.Until(
            () =>
            {
                _nextGame.Text = (_games.Selected ?? _multiGameService.LiveGame)?.Name ?? "";
                if (IsStageChanging || (_multiGameService.LiveGame is null && App.Time.Now < mustKnowNextAt))
                    restsSince = App.Time.Now;
                return App.Time.Now >= Math.Min(latest, restsSince + RestSeconds) || !_liveService.IsOnAir;
            },
            cancel
        );
        _waiting.Disposable = null;
        await _curtain.FadeTo(0, FadeSeconds).Finished(cancel);
        _curtain.Owner.Active = false;
    }
}
