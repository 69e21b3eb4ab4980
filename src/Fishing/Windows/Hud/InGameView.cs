/*
 * Decides when the display and its menus show. OnCreate takes a block for the entry, SetupUIEvents
 * subscribes the parts that suit the mode, and ViewInitialize lifts the block. ShowAllUIViews
 * waits until no block is left, HideAllUIViews acts at once, and both run through
 * CancelPreviousAndRun, so the latest request wins. Apart from these, SetEnableGameViewVisible
 * switches the whole display through its alpha, and BlockUIAtMoment raises the blocker for a short
 * time.
 */
namespace Tesmira.Fishing;

/// <summary>The head-up display of a trip. Every device has its own; a viewer's follows the owner's.</summary>
public sealed partial class InGameView : SynchronizedViewBase
{
    private const float BlockSeconds = 0.5f;

    /// <summary>
    /// Belongs to the latest show or hide, and is replaced by the next.
    /// </summary>
    private CancellationTokenSource _transitionCts = new();
    /// <summary>
    /// Holds back ShowAllUIViews, and also the taps on the menu button, the emote button and the
    /// faces of waiting guests.
    /// </summary>
    private readonly BooleanCounter _uiBlocking = new();
    private IDisposable? _entryBlocking;
    /// <summary>
    /// Set by HideAllUIViews until a ShowAllUIViews gets past its wait. It stops the poll for
    /// waiting guests and keeps gauge updates from sliding in the left menu.
    /// </summary>
    private bool _isStopPolling;
    /// <summary>
    /// Follows SetEnableGameViewVisible, not the sliding menus. BlockUIAtMoment reads it to decide
    /// whether the blocker may go.
    /// </summary>
    private bool _isHidden;
    private bool _isEndTeamBattle;

    /// <summary>All but the overlay of celebrations.</summary>
    [Authored]
    private readonly CanvasGroup _hud;

    [Authored]
    private readonly SceneObject _uiBlocker;

    [Authored]
    private readonly SceneObject _rightMenuOnlyPlayer;

    [Authored]
    private readonly UISlideAnimation _sideMenuParentLeft;

    [Authored]
    private readonly UISlideAnimation _sideMenuParentRight;

    [Authored]
    private readonly PictureBookProgressGaugeView _pictureBookProgressGaugeView;

    [Authored]
    private readonly InGameLevelUpUIView _levelUpView;

    [Inject]
    private readonly InvitationManager _invitationManager;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly AreaDataPresenter _areaDataPresenter;

    [Inject]
    private readonly VodoFooter _footer;

    [Inject]
    private readonly StageObjects _stage;

    [Inject]
    private readonly FreeCamera _freeCamera;

    [Inject]
    private readonly VodoAvatarController _avatars;

    [Authored]
    public DirectingUI DirectingUI { get; private set; }

    [Authored]
    private readonly TeamBattleUIPresenter _teamBattleUIPresenter;

    [Authored]
    public TeamBattleResultView TeamBattleResultViewInstance { get; private set; }

    /// <summary>Emits when the play time of a team battle begins.</summary>
    public Observable<Unit> OnStartObservable => _teamBattleUIPresenter.OnStartObservable;

    private bool IsTeamBattle => _areaDataPresenter.IsTeamBattle;
    private VodoFooterDisplayType FooterType => IsTeamBattle ? VodoFooterDisplayType.TeamBattle : VodoFooterDisplayType.Common;

    /// <summary>
    /// Meant to run once per view, since a second call would double the subscriptions. In a team
    /// battle the start is awaited first, so touches, emotes and the gauge aren't connected until
    /// it completes.
    /// </summary>
    public async Task SetupUIEvents()
    {
        if (IsTeamBattle)
        {
            await _teamBattleUIPresenter.OnStartTeamBattle();
            _teamBattleUIPresenter.OnEndObservable.Subscribe(_ => EndTeamBattle()).AddTo(this);
        }
        else
        {
            MainMenuSetup();
            InviteSetup();
            SetupCameraModeButton();
            BossGaugeDecreaseSetup();
            BetSetup();
            SetupWaitingGuests();
        }
        FishingSetup();
        EmoteSetup();
        CommonBossGaugeSetup();
        BossGaugeInNormalPhaseSetup();
        _levelUpView.SetupEvents();
    }

    /// <summary>From now on, a hidden display isn't shown again.</summary>
    public void EndTeamBattle() => _isEndTeamBattle = true;

    /// <summary>The entry is over: from now on the display may show.</summary>
    public void ViewInitialize() => _entryBlocking?.Dispose();

    public void SetEnableGameViewVisible(bool isEnable)
    {
        _hud.Alpha = isEnable ? 1 : 0;
        _hud.Interactable = isEnable;
        _hud.TakesTouches = isEnable;
        _uiBlocker.Active = !isEnable;
        _isHidden = !isEnable;
    }

    public void SetDirectingCloseButtonCallback(Action? callback) => DirectingUI.DirectingCloseButton.SetCallback(callback);

    /// <summary>Counts a reason not to show the display, until the result is disposed.</summary>
    public IDisposable IncrementUIBlockingCount() => _uiBlocking.Increment();

    public void BlockUIMoment() => BlockUIAtMoment(BlockSeconds).Forget();

    /// <summary>Shows the display as soon as nothing blocks it. A later show or hide cancels this one.</summary>
    public Task ShowAllUIViews() =>
        CancelPreviousAndRun(async token =>
        {
            await _uiBlocking.WaitOffAsync(token);
            // Checked after the wait, because the battle can end while a block holds this back.
            if (_isEndTeamBattle)
                return;
            _isStopPolling = false;
            _footer.Show(FooterType);
            await Task.WhenAll(ShowLeftMenu(), ShowRightMenu(), _teamBattleUIPresenter.ShowTeamBattleUI()).WaitAsync(token);
        });

    public Task HideAllUIViews() =>
        CancelPreviousAndRun(token =>
        {
            _stage.AvatarIconUis.ForEach(icon => icon.Hide(updateStatus: false));
            _isStopPolling = true;
            _footer.Hide();
            return Task.WhenAll(HideLeftMenu(), HideMenuInFishingResult()).WaitAsync(token);
        });

    public Task ShowLeftMenu()
    {
        SetBonusVisible(true);
        return _sideMenuParentLeft.Show();
    }

    public Task HideLeftMenu()
    {
        SetBonusVisible(false);
        return _sideMenuParentLeft.Hide();
    }

    /// <summary>The menu and the bet stay away while the user's float is out.</summary>
    public Task ShowRightMenu()
    {
        if (IsTeamBattle)
            return _teamBattleUIPresenter.ShowRightMenu();
        if (_fishingPresenter.GetFishingState(_fishingPresenter.GetPumloId()) is FishermanState.Sea or FishermanState.Move or FishermanState.Fight)
            return Task.CompletedTask;
        SetEnableCameraModeUI(true);
        return Task.WhenAll(_sideMenuParentRight.Show(), _betSelectUI.Show());
    }

    public Task HideRightMenu()
    {
        _emotionView.Hide().Forget();
        // Both kinds of right menu are hidden whatever the mode, unlike in ShowRightMenu, which
        // picks one.
        return Task.WhenAll(_sideMenuParentRight.Hide(), _betSelectUI.Hide(), _teamBattleUIPresenter.HideRightMenu());
    }

    public Task HideMenuInFishingResult() => Task.WhenAll(HideRightMenu(), _teamBattleUIPresenter.HideTeamBattleUI());

    public Task ShowMenuInFishingResult() => Task.WhenAll(ShowRightMenu(), _teamBattleUIPresenter.ShowTeamBattleUI());

    public Task DisplayPictureBookProgressGauge(float beginAmount, float endAmount, bool isExistMaxPowerUp) =>
        _pictureBookProgressGaugeView.Initialize(beginAmount, endAmount, isExistMaxPowerUp);

    public async Task PlaySelfPlayerUILevelUpDirectionAsync(FishCatch fishCatch)
    {
        // Catches of anyone but the monitored player are ignored. For theirs, the level-up is
        // awaited before the unlock starts.
        if (fishCatch.UserId != _playerManager.GetMonitorPlayerPumloId())
            return;
        _footer.UpdateLevelView();
        await _levelUpView.PlaySelfPlayerUILevelUpDirectionAsync(fishCatch);
        await _levelUpView.PlaySelfPlayerUnlockDirectionAsync(fishCatch);
    }

    public Task PlaySelfPlayerMaxPowerUpDirectionAsync(bool isUpdateBetInfo) =>
        isUpdateBetInfo ? _levelUpView.PlayMaxPowerUpDirectionAsync() : Task.CompletedTask;

    protected override void OnCreate()
    {
        // Makes a ShowAllUIViews that comes during the entry wait until ViewInitialize disposes
        // this.
        _entryBlocking = IncrementUIBlockingCount();
        SetBonusVisible(false);
        BetSpeedUI.SetVisibleBetSelectUI(!IsTeamBattle);
        _emoteTeamBattleButton.Owner.Active = _playerManager.IsPlayer;
        _rightMenuOnlyPlayer.Active = _playerManager.IsPlayer;
        _teamBattleUIPresenter.Owner.Active = IsTeamBattle;
        if (IsTeamBattle)
            _teamBattleUIPresenter.Initialize();
        _emotionView.Initialize();
    }

    protected override void OnDestroy() => _transitionCts.Cancel();

    private void SetBonusVisible(bool isVisible)
    {
        // Works through the alpha rather than Owner.Active, because CommonBossGaugeSetup sets
        // Owner.Active on the same object by phase. Both have to allow the bonus for it to show.
        var bonus = _collabBonusUI.Owner.GetOrAdd<CanvasGroup>();
        bonus.Alpha = isVisible ? 1 : 0;
        bonus.TakesTouches = isVisible;
    }

    /// <summary>
    /// The new source is in the field before the earlier one is cancelled, so code that resumes on
    /// the cancellation and starts another change finds the current source. The token is kept in a
    /// local, since the field may be replaced while the change runs. A cancelled change ends
    /// normally, so a caller such as Enter can't tell from the await whether the change was
    /// completed.
    /// </summary>
    private async Task CancelPreviousAndRun(Func<CancellationToken, Task> change)
    {
        var earlier = _transitionCts;
        _transitionCts = new();
        var token = _transitionCts.Token;
        earlier.Cancel();
        try
        {
            await change(token);
        }
        catch (OperationCanceledException)
        {
            // A later change has taken over and decides what shows.
        }
    }

    private async Task BlockUIAtMoment(float seconds)
    {
        // A block that is already up isn't extended: a call for 0.8 seconds during one of 0.5
        // still ends with the first.
        if (_uiBlocker.Active)
            return;
        _uiBlocker.Active = true;
        await App.Frame.Delay(seconds, Lifetime);
        // If the display is hidden when the delay ends, the blocker stays up, unless DirectingUI
        // is running.
        _uiBlocker.Active = _isHidden && !DirectingUI.Running;
    }
}
