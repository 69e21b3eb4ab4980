/*
 * Feeds touches, casts, opened views and dialogs into the model's idle timer, and opens the help
 * dialog when that timer runs out. InitWithBindData sets the timer up and subscribes for the owner
 * only, while OnUpdate watches the fishing state every frame. The path to the dialog is
 * PlayerIdle, HelpAsync, ShowTutorial, and it ends by storing the live's media ID, after which the
 * timer no longer starts.
 */
namespace Tesmira.Fishing;

/// <summary>Reports the player's activity to the model, and tells an idle owner in a dialog how to fish.</summary>
public sealed class TutorialPresenter : SynchronizedViewBase
{
    [Inject]
    private readonly FishingPresenter _fishingPresenter;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly SynchronizedViewManager _viewManager;

    [Inject]
    private readonly TutorialModel _model;

    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly ScreenTransitionManager _screenTransitionManager;

    [Inject]
    private readonly CommonDialog _commonDialog;

    [Authored]
    private readonly int _tutorialTimerSeconds = 7;

    /// <summary>Touches count up to this fraction of the screen's height; the live's own controls lie above.</summary>
    [Authored]
    private readonly float _platformUIHeight = 0.7135f;

    private FishermanState _prevStatus;
    private bool _isShowing;
    /// <summary>
    /// Set only while the help dialog is open, so that CloseDialog can end that one.
    /// </summary>
    private CancellationTokenSource? _dialog;

    public override Task InitWithBindData(object? bindData)
    {
        if (!_playerManager.IsOwner)
            return Task.CompletedTask;
        _model.Initialize(_tutorialTimerSeconds);
        _playerManager.PlayerStateChange.Where(_ => _model.CanOpenTutorial).Subscribe(_ => _model.StartTimer()).AddTo(this);
        // Another view means the player is busy, so the timer stops. This presenter's own view and
        // the in-game view don't count as such.
        _viewManager
            .OpenViewName.Where(static name => name is not (nameof(TutorialPresenter) or nameof(InGameView)))
            .Subscribe(_ => _model.CancelTimer())
            .AddTo(this);
        // The timer only says that time has passed, so the conditions are checked again when it
        // fires. Without an in-game view the camera test passes.
        _model
            .PlayerIdle.Where(_ => _model.CanOpenTutorial && !_isShowing && _viewManager.InGameView is not { IsCameraFree: true })
            .Subscribe(_ => HelpAsync().Forget())
            .AddTo(this);
        // Returning to the harbour makes the advice on casting pointless, so an open dialog is
        // closed.
        _screenTransitionManager
            .CurrentScreenType.Where(screen => screen == ScreenType.Marina && _isShowing)
            .Subscribe(_ => CloseDialog())
            .AddTo(this);
        // The timer rests while a common dialog is showing and starts from the beginning when it
        // closes.
        _commonDialog.IsShowingDialog.Subscribe(OnDialog).AddTo(this);
        // Their state only changes when the float has landed, which would let the help open over the cast.
        _fishingPresenter
            .OnOwnCast.Where(static step => step == OwnCastStep.Cast)
            .Subscribe(_ => _model.OnPlayerCasted(_liveService.MediaId.Value))
            .AddTo(this);
        return Task.CompletedTask;
    }

    protected override void OnUpdate()
    {
        // Only the first touch is looked at. On a screen 1000 high, a touch at 700 gives 0.7 and
        // restarts the timer, while one at 750 lies above the limit and doesn't.
        if (_playerManager.IsOwner && App.Input.Touches is [var touch, ..] && touch.Position.Y / App.Screen.Height < _platformUIHeight)
            _model.StartTimer();
        // Only a change of state matters: entering Ready restarts the timer, and leaving it counts
        // as a cast.
        var state = _fishingPresenter.GetFishingState(_playerManager.GetMonitorPlayerPumloId());
        if (state != _prevStatus && state == FishermanState.Ready)
            _model.StartTimer();
        else if (state != _prevStatus && _prevStatus == FishermanState.Ready)
            _model.OnPlayerCasted(_liveService.MediaId.Value);
        _prevStatus = state;
    }

    protected override void OnDestroy() => _model.CancelTimer();

    private void OnDialog(bool isShowing)
    {
        if (isShowing)
            _model.CancelTimer();
        else
            _model.StartTimer();
    }

    /// <summary>
    /// Passes the conditions on as a function, so that they can be judged after the wait and not
    /// only when the timer fired.
    /// </summary>
    private async Task HelpAsync()
    {
        // Meanwhile they may have found out how to cast.
        if (await Interruption.WaitForTurnAsync(Lifetime, isStillDue: () => _model.CanOpenTutorial && !_isShowing))
            await ShowTutorial();
    }

    /// <summary>
    /// Cancelling makes the wait in ShowTutorial throw, and the cleanup there then runs as it does
    /// after an answer.
    /// </summary>
    private void CloseDialog()
    {
        _soundManager.PlaySE(VodoSoundNames.SeButtonClose01);
        // Closes only this dialog, because another one may lie over it.
        _dialog?.Cancel();
    }

    private async Task ShowTutorial()
    {
        _isShowing = true;
        var title = GameLocalizer.GetString("common_message_tutorial_title");
        var text = GameLocalizer.GetString("common_message_tutorial_text");
        // Linked to Lifetime, so the dialog ends with this component as well as through
        // CloseDialog.
        using var dialog = CancellationTokenSource.CreateLinkedTokenSource(Lifetime);
        _dialog = dialog;
        try
        {
            await _commonDialog.ShowDialog(
                new DialogData(title, text, isOutSideCloseEnabled: true, DialogShowPriority.Middle, DialogSize.Small),
                dialog.Token
            );
        }
        catch (OperationCanceledException) when (Alive)
        {
            // The trip ended before the user answered.
        }
        // Reached after an answer and also after CloseDialog, so both count as having been helped.
        // If the component is no longer alive, the exception passes through and nothing is saved.
        _dialog = null;
        _isShowing = false;
        _model.SaveMediaId(_liveService.MediaId.Value);
    }
}
