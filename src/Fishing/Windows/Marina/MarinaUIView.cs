/*
 * Holds the harbour's buttons and texts, offers their clicks as streams, and plays the sound for
 * some of them. Initialize sets once, from the user's role, which buttons exist and which respond.
 * After that, visibility has separate layers that don't know of each other: the sliding controls,
 * the alpha of two canvas groups, the touch cover and the owner's timed block. The presenter
 * decides when each of them changes.
 */
namespace Tesmira.Fishing;

/// <summary>The harbour's buttons: which of them the owner, a guest and a viewer see and can press.</summary>
public sealed class MarinaUIView : SynchronizedViewBase
{
    private const float BlockSeconds = 10;

    [Inject]
    private readonly SynchronizedViewManager _viewManager;

    [Inject]
    private readonly SoundManager _soundManager;

    [Authored]
    private readonly CanvasGroup _root;

    [Authored]
    private readonly CanvasGroup _mainUI;

    [Authored]
    private readonly UISlideAnimation _controls;

    [Authored]
    private readonly GameButton _locationSelectButton;

    [Authored]
    private readonly GameButton _matchingButton;

    [Authored]
    private readonly GameButton _mainMenuButton;

    [Authored]
    private readonly GameButton _parameterButton;

    [Authored]
    private readonly GameButton _itemInventoryButton;

    [Authored]
    private readonly GameButton _boatSelectButton;

    [Authored]
    private readonly GameButton _informationButton;

    [Authored]
    private readonly GameButton _inviteButton;

    [Authored]
    private readonly GameButton _emoteButton;

    /// <summary>Tells guests and viewers what the host is doing.</summary>
    [Authored]
    private readonly TextGraphic _hostStatus;

    [Authored]
    private readonly TextGraphic _confluenceText;

    [Authored]
    private readonly TextGraphic _remainingInvitationNumber;

    [Authored]
    private readonly SceneObject _inviteRewardUp;

    [Authored]
    private readonly SceneObject _confluence;

    [Authored]
    private readonly SceneObject _allUIBlocker;

    [Authored]
    private readonly SceneObject _touchCover;

    [Authored]
    private readonly ModalBG _modalBg;

    [Authored]
    private readonly VodoEmotionView _marinaEmotionModal;

    /// <summary>
    /// Holds the pending end of the block. Assigning a new timer disposes the one before it, so at
    /// most one is running.
    /// </summary>
    private readonly SerialDisposable _blockRelease = new();

    public Observable<Unit> OnClickLocationSelectButton => _locationSelectButton.Clicked;
    public Observable<Unit> OnClickMatchingButton => _matchingButton.Clicked;
    public Observable<Unit> OnClickMainMenu => _mainMenuButton.Clicked;
    public Observable<Unit> OnClickParameterButton => _parameterButton.Clicked;
    public Observable<Unit> OnClickItemInventory => _itemInventoryButton.Clicked;
    public Observable<Unit> OnClickBoatSelect => _boatSelectButton.Clicked;
    public Observable<Unit> OnClickInformationIcon => _informationButton.Clicked;
    /// <summary>
    /// Reads the blocker object itself, so it is right both after an explicit release and after the
    /// timer's.
    /// </summary>
    public bool IsBlocked => _allUIBlocker.Active;

    /// <param name="isIdle">The buttons ignore taps while this returns false.</param>
    public void Initialize(bool isOwner, bool isPlayer, Func<bool> isIdle)
    {
        // The first argument is the role a button needs, and isIdle is asked again later because
        // it is passed as a function. Choosing a spot, matching and the boat belong to the owner,
        // while the inventory and the information are open to every player.
        _locationSelectButton.Restrict(isOwner, isIdle, throttle: 0.4f);
        _matchingButton.Restrict(isOwner, isIdle, throttle: 0.4f);
        _itemInventoryButton.Restrict(isPlayer, isIdle, throttle: 1);
        _boatSelectButton.Restrict(isOwner, isIdle);
        _informationButton.Restrict(isPlayer, isIdle);
        // This merged stream only plays the sound. What a tap does is subscribed elsewhere through
        // Clicked, here for invitations and emotes and in the presenter for the menu and the
        // parameters. The invitation and emote buttons are not given isIdle.
        Observable
            .Merge(
                _mainMenuButton.Taps(when: isIdle),
                _parameterButton.Taps(isPlayer, isIdle),
                _inviteButton.Taps(isPlayer),
                _emoteButton.Taps(isPlayer)
            )
            .Subscribe(_ => _soundManager.PlaySE(VodoSoundNames.SeButtonOpen01))
            .AddTo(this);
        _inviteButton.Clicked.Subscribe(_ => _viewManager.OpenModal(new ModalOpenRequest("InvitationTargetSelectView"))).AddTo(this);
        _emoteButton.Clicked.Subscribe(_ => _marinaEmotionModal.Show().Forget()).AddTo(this);
        _marinaEmotionModal.Initialize();
        // Buttons that a role can't use are removed from view here. A guest, who is a player but
        // not the owner, sees the information, invitation and emote buttons, and also the host's
        // status. The status is switched through its parent, so whatever surrounds the text goes
        // with it.
        _locationSelectButton.Owner.Active = isOwner;
        _matchingButton.Owner.Active = isOwner;
        _hostStatus.Owner.Parent!.Active = !isOwner;
        _boatSelectButton.Owner.Active = isOwner;
        _informationButton.Owner.Active = isPlayer;
        _inviteButton.Owner.Active = isPlayer;
        _emoteButton.Owner.Active = isPlayer;
    }

    /// <summary>
    /// Starts the slide and returns without waiting for it. The alpha and touch state of the canvas
    /// groups stay as they are.
    /// </summary>
    public void Show() => _controls.Show().Forget();

    public void Hide() => _controls.Hide().Forget();

    /// <summary>Shows or hides all but the choice of a spot, which a guest also sees before their own buttons appear.</summary>
    public void ForceEnableUI(bool isEnable) => SetVisible(_root, isEnable);

    public void SetVisibleMainUI(bool isVisible) => SetVisible(_mainUI, isVisible);

    /// <summary>
    /// Stays as set until the next call. Unlike the owner's block, it has no timer to end it.
    /// </summary>
    public void SetActiveTouchCover(bool isActive) => _touchCover.Active = isActive;

    /// <param name="label">What the user waits for; null hides it.</param>
    public void BlinkConfluenceText(string? label)
    {
        _confluenceText.Localize(label ?? "");
        // Each call with a label starts the blink again from transparent, so callers should pass
        // on only changes. Null stops the loop and deactivates the object.
        MarinaUITweener.Blink(_confluence, label is not null);
    }

    public void SetHostStatus(string text) => _hostStatus.Text = text;

    public void SetRemainingInvitationNumber(int number) => _remainingInvitationNumber.Text = number.ToString();

    public Task ShowModalBg() => _modalBg.Show();

    public Task HideModalBg() => _modalBg.Hide();

    public void SetModalBgCallback(Action action) => _modalBg.SetBackGroundCallback(action);

    public void HideMarinaEmotionModal() => _marinaEmotionModal.Hide().Forget();

    /// <summary>A block that is never removed ends after ten seconds.</summary>
    public void EnableUIBlockIfOwner(bool isEnable, bool isOwner)
    {
        // For guests and viewers the call does nothing, whatever isEnable says.
        if (!isOwner)
            return;
        _allUIBlocker.Active = isEnable;
        // A second block starts the time afresh: blocked at 0 and again at 6 seconds, the buttons
        // come free at 16. Releasing assigns null, which cancels the timer, so that it can't cut
        // short a later block.
        _blockRelease.Disposable = isEnable
            ? Observable.Timer(TimeSpan.FromSeconds(BlockSeconds)).Subscribe(_ => _allUIBlocker.Active = false)
            : null;
    }

    /// <summary>Points out, once, that a catch has raised the reward for inviting.</summary>
    public void ShowRequestSendInviteRewardUp()
    {
        // A device without the stored value reads 0 and shows nothing.
        if (App.Preferences.Get(Defines.VodoShowInviteRewardUp, 0) > 0)
            ShowInviteRewardUpAsync().Forget();
    }

    /// <summary>
    /// Stops a pending timer from reaching for the blocker after the view is gone.
    /// </summary>
    protected override void OnDestroy() => _blockRelease.Dispose();

    /// <summary>
    /// Alpha and touch change together, because a group with alpha 0 could otherwise still take
    /// taps. The object itself stays active.
    /// </summary>
    private static void SetVisible(CanvasGroup group, bool isVisible)
    {
        group.Alpha = isVisible ? 1 : 0;
        group.TakesTouches = isVisible;
    }

    /// <summary>
    /// The stored mark is cleared only after the wait. If the view is destroyed within those 2.5
    /// seconds, the mark remains and the hint can still appear another time.
    /// </summary>
    private async Task ShowInviteRewardUpAsync()
    {
        await App.Frame.Delay(2.5f, Lifetime);
        App.Preferences.Set(Defines.VodoShowInviteRewardUp, 0);
        App.Preferences.Save();
        _inviteRewardUp.Active = true;
    }
}
