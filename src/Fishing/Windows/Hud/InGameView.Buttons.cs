/*
 * Connects the touches and buttons of the display to the game. A press on the water passes
 * TakesTouches, sets _isHolding and reaches the presenter as a down, a call per frame and an up.
 * Buttons that open something go through OnPress, which raises the blocker before it acts. The
 * free camera is switched by a card that turns: the end of the turn calls Enter or Leave, which
 * hide or show the display. Whether the camera is free is read from the active state of the
 * zoomer's owner.
 */
namespace Tesmira.Fishing;

// The water that takes the touches, the buttons, and the free camera.
public sealed partial class InGameView
{
    private const float CameraThrottleSeconds = 0.5f;
    private const float IconPollSeconds = 3;
    private const float SecondsBetweenInvitations = 5;

    private bool _isHolding;

    [Authored]
    private readonly SceneObject _touchAreaButton;

    [Authored]
    private readonly GameButton _menuButton;

    [Authored]
    private readonly GameButton _videoButton;

    [Authored]
    private readonly GameButton _touchOffButton;

    [Authored]
    private readonly GameButton _emoteButton;

    [Authored]
    private readonly GameButton _emoteTeamBattleButton;

    [Authored]
    private readonly GameButton _inviteButton;

    [Authored]
    public TextGraphic RemainingInvitationNumber { get; private set; }

    [Authored]
    private readonly VodoEmotionView _emotionView;

    [Authored]
    private readonly MultiGameCameraZoomer _cameraZoomer;

    [Inject]
    private readonly FishingPresenter _fishingPresenter;

    [Inject]
    private readonly SynchronizedViewManager _viewManager;

    [Inject]
    private readonly WaitingGuests _waitingGuests;

    [Inject]
    private readonly IDeviceUtil _deviceUtil;

    [Inject]
    private readonly LiveService _liveService;

    /// <summary>While this is true, the water takes no touches.</summary>
    public bool IsCameraFree => _cameraZoomer.Owner.Active;

    private bool TakesTouches => _playerManager.IsPlayer && _fishingPresenter.CanPlay;

    /// <summary>Then the whole screen is tapped.</summary>
    private bool IsFighting => _fishingPresenter.FishermanOf(_fishingPresenter.GetPumloId()) is { IsFighting: true };

    /// <summary>Whether the live shows a viewer the button "Join".</summary>
    private bool CanJoin => _liveService is { CollabAvailable.Value: true, CollabGuestState.Value: CollabGuestState.None or CollabGuestState.Left };

    /// <summary>
    /// Used twice: passed to the poll, and checked again at the tap, since a fight or a block can
    /// begin between two polls.
    /// </summary>
    private bool CanFetch => !_uiBlocking.Value.CurrentValue && !IsFighting;

    /// <summary>True shows the button that enters the free camera, false the one that leaves it.</summary>
    public void SetEnableCameraModeUI(bool isActivate)
    {
        // A request for the enter button is ignored while the camera is free, so ShowRightMenu can
        // pass true at any time without bringing back the water under the free camera.
        if (!_cameraZoomer.Owner.Active || !isActivate)
        {
            _touchOffButton.Owner.Active = !isActivate;
            _videoButton.Owner.Active = isActivate;
            _touchAreaButton.Active = isActivate;
        }
    }

    /// <summary>Ends the free camera, even while it is starting. The display comes back as soon as nothing blocks it.</summary>
    public void SetDisableCameraZoomer()
    {
        // The leave button is active from the tap that enters, the zoomer only once the display is
        // hidden. Checking both also finds a camera that is still starting.
        if (!_cameraZoomer.Owner.Active && !_touchOffButton.Owner.Active)
            return;
        _cameraZoomer.Owner.Active = false;
        // Cleared before the card turns back, so that neither a pending Enter nor a Leave runs at
        // its end.
        _touchOffButton.Owner.Require<RotateImageChange>().SetCompleteAction(null);
        _touchOffButton.Owner.Require<RotateImageChange>().SetSurface(RotateImageChange.ImageSurface.Front);
        SetEnableCameraModeUI(true);
        ShowAllUIViews().Forget();
    }

    protected override void OnUpdate()
    {
        // TakesTouches is asked again in each frame, so a hold stops acting when play does,
        // although _isHolding stays set until the touch ends.
        if (_isHolding && TakesTouches)
            _fishingPresenter.TouchAction();
    }

    private void FishingSetup()
    {
        _touchAreaButton
            .On(PointerAction.Press)
            .Where(_ => TakesTouches)
            .Subscribe(press =>
            {
                _isHolding = true;
                _fishingPresenter.TouchActionDown(press.Position);
            })
            .AddTo(this);
        // The hold ends on release, on cancel, or when the water is switched off, as
        // SetEnableCameraModeUI(false) does. TakesTouches isn't asked here: if play stops during a
        // hold, the presenter still gets its TouchActionUp. Whichever signal comes first clears
        // the flag, so the others pass without a second call.
        _touchAreaButton
            .On(PointerAction.Release)
            .Merge(_touchAreaButton.On(PointerAction.Cancel))
            .AsUnitObservable()
            .Merge(_touchAreaButton.Deactivated)
            .Where(_ => _isHolding)
            .Subscribe(_ =>
            {
                _isHolding = false;
                _fishingPresenter.TouchActionUp();
            })
            .AddTo(this);
        if (!_playerManager.IsPlayer && !IsTeamBattle)
            _touchAreaButton
                .On(PointerAction.Click)
                .Where(_ => CanJoin)
                .ThrottleFirst(TimeSpan.FromSeconds(SecondsBetweenInvitations))
                .Subscribe(_ => _deviceUtil.ShowToast(GameLocalizer.GetString("play_message_watching"), ToastStyle.pink))
                .AddTo(this);
        // Presses on the slots count only during a fight. They don't set _isHolding, so they bring
        // neither the repeated action nor a TouchActionUp.
        _teamBattleUIPresenter
            .SlotPresses.Where(_ => TakesTouches && IsFighting)
            .Subscribe(press => _fishingPresenter.TouchActionDown(press.Position))
            .AddTo(this);
    }

    private void MainMenuSetup()
    {
        OnPress(_menuButton.Taps(when: () => !_uiBlocking.Value.CurrentValue), () => _viewManager.OpenModal("MainMenuView"));
        // An example: MainMenuView opens and hides the display. It opens SettingView, and its own
        // closing is ignored because OpenViewName now holds SettingView. The closing of
        // SettingView matches that name and shows the display.
        _viewManager.OpenViewName.Where(CoversDisplay).Subscribe(_ => HideAllUIViews().Forget()).AddTo(this);
        _viewManager.CloseViewName.Where(UncoversDisplay).Subscribe(_ => ShowAllUIViews().Forget()).AddTo(this);

        static bool CoversDisplay(string? view) => view is "MainMenuView" or "SettingView" or "PictureBookView";

        // Of several names that are written at once, guests and viewers only receive the last: that of the modal stack, which closes after the menu.
        // If the menu has opened another of these views, the display returns when that one closes.
        bool UncoversDisplay(string? closed) =>
            _viewManager.OpenViewName.CurrentValue is ("SettingView" or "PictureBookView") and var opened
                ? closed == opened
                : CoversDisplay(closed) || closed == nameof(ModalsManagePresenter);
    }

    private void InviteSetup()
    {
        OnPress(_inviteButton.Taps(_playerManager.IsPlayer), () => _viewManager.OpenModal("InvitationTargetSelectView"));
        _invitationManager.RemainingInvitationNumber.Subscribe(left => RemainingInvitationNumber.Text = $"{left}").AddTo(this);
    }

    private void EmoteSetup() =>
        OnPress(
            (IsTeamBattle ? _emoteTeamBattleButton : _emoteButton).Taps(when: () => !_uiBlocking.Value.CurrentValue),
            () => _emotionView.Show().Forget()
        );

    private void OnPress(Observable<Unit> taps, Action act) =>
        taps.Subscribe(_ =>
            {
                BlockUIMoment();
                _soundManager.PlaySE(VodoSoundNames.SeButtonOpen01);
                act();
            })
            .AddTo(this);

    private void SetupCameraModeButton()
    {
        _freeCamera.Attach(_cameraZoomer, static stage => stage.TouchControllCam).AddTo(this);
        _videoButton
            .Taps(_playerManager.IsPlayer, throttle: CameraThrottleSeconds)
            .Subscribe(_ =>
            {
                BlockUIAtMoment(0.8f).Forget();
                _soundManager.PlaySE(VodoSoundNames.SeButtonOpen01);
                // The leave button has to be active before the turn, since the card sits on it and
                // Enter reads its state later.
                SetEnableCameraModeUI(false);
                Turn(RotateImageChange.ImageSurface.Back, Enter);
            })
            .AddTo(this);
        _touchOffButton
            .Taps(_playerManager.IsPlayer, throttle: CameraThrottleSeconds)
            .Subscribe(_ =>
            {
                BlockUIMoment();
                _soundManager.PlaySE(VodoSoundNames.SeButtonClose01);
                Turn(RotateImageChange.ImageSurface.Front, Leave);
            })
            .AddTo(this);

        void Turn(RotateImageChange.ImageSurface surface, Func<Task> then)
        {
            var card = _touchOffButton.Owner.Require<RotateImageChange>();
            card.SetCompleteAction(() => then().Forget());
            card.SetSurface(surface);
        }

        async Task Enter()
        {
            await HideAllUIViews();
            // The await also returns when a later change has cancelled the hiding. If
            // SetDisableCameraZoomer has run meanwhile, the leave button is inactive and the
            // camera stays off.
            _cameraZoomer.Owner.Active = _touchOffButton.Owner.Active;
        }

        Task Leave()
        {
            // Switched off first, because SetEnableCameraModeUI, which ShowRightMenu calls to swap
            // the buttons back, ignores true while the zoomer is active.
            _cameraZoomer.Owner.Active = false;
            return ShowAllUIViews();
        }
    }

    private void SetupWaitingGuests()
    {
        // Polls every three seconds, but not while the display is hidden. isHidden is passed as a
        // function because a face may wait up to ten seconds for its avatar, and the display can
        // be hidden in that time.
        Observable
            .Interval(TimeSpan.FromSeconds(IconPollSeconds))
            .Where(_ => !_isStopPolling)
            .Subscribe(_ => _waitingGuests.Update(CanFetch, isHidden: () => _isStopPolling, Lifetime))
            .AddTo(this);
        OnPress(_waitingGuests.TakeTaps().Where(_ => CanFetch), _waitingGuests.Fetch);
    }
}
