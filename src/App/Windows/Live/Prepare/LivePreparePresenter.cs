/*
 * Runs the preparation window from the wiring in OnStart; after that, events drive it. Typing and
 * closing the menu plate both lead to UpdateStartButton, which decides whether a start is
 * possible. A tap on start runs StartLiveAsync under a lock, and OnAir then leads to the live
 * window, while back leads home. Background and zoom are set for the time of this window and reset
 * when it is destroyed. The typed title lives in the preferences, so it outlasts the window until
 * a real live is on air.
 */
namespace Tesmira.Features;

/// <summary>The last step before a live: the user gives it a title, chooses its settings and starts it.</summary>
public sealed partial class LivePreparePresenter : AbstractPresenter
{
    /// <summary>In UTF-16 units, as the servers count them.</summary>
    private const int LiveTitleCountMax = 100;

    /// <summary>
    /// Held during StartLiveAsync, which awaits the controller. UpdateStartButton doesn't disable
    /// the button meanwhile, so this lock is what deals with a second tap.
    /// </summary>
    private readonly AsyncLock _starting = new();

    [Authored]
    private readonly LivePrepareView _view;

    [Authored]
    private readonly LivePrepareMenuPlatePresenter _menus;

    [Authored]
    private readonly SceneObject _plainBackground;

    /// <summary>Says where the live will be, as the plain background doesn't.</summary>
    [Authored]
    private readonly SceneObject _placeBadge;

    [Authored]
    private readonly PlainText _placeName;

    [Inject]
    private readonly RoomService _roomService;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly Preference _preference;

    [Inject]
    private readonly ProfileService _profileService;

    [Inject]
    private readonly WorldLobbyService _worldLobbyService;

    [Inject]
    private readonly LoadingManager _loadingManager;

    [Inject]
    private readonly LoadingCover _loadingCover;

    [Inject]
    private readonly AvatarGesture _avatarGesture;

    [Inject]
    private readonly FaceAutoAdjustSetting _faceAutoAdjustSetting;

    [Inject]
    private readonly LivePlayController _livePlayController;

    [Inject]
    private readonly LivePrepareBackground _background;

    /// <summary>A live from a PC is always in the studio.</summary>
    private LiveSettingsStreamingLocationKind Place =>
        _menus.IsCategoryVisibleAndEnabled(LiveSettingsCategory.PcStreaming)
            ? LiveSettingsStreamingLocationKind.Booth
            : _menus.Get<LiveSettingsStreamingLocationPresenter>().Model.GetCorrectLocation();

    protected override void OnStart()
    {
        _loadingManager.Loading.HoldWhile(() => _loadingCover.Hold()).AddTo(this);
        _livePlayController.OnAir.Where(static isOnAir => isOnAir).Subscribe(_ => GoToLive()).AddTo(this);
        _avatarGesture.EnableZoom.Value = false;
        // Tied to the window's end and not to a button, so zoom comes back whichever way the user
        // leaves.
        Owner.Destroyed.Take(1).Subscribe(_ => _avatarGesture.EnableZoom.Value = true);
        _faceAutoAdjustSetting.Enable.Value = true;
        // Must come before the watch on Place and the first UpdateStartButton, as both read the
        // menus.
        InitMenus(_roomService.RoomLiveGame);
        // Place depends on two menus, PC streaming and location, so the result is watched instead
        // of either menu.
        App.Frame.Watch(() => Place).Subscribe(ShowPlace).AddTo(this);
        Owner.Destroyed.Take(1).Subscribe(_ => _background.IsPlain.Value = false);
        // IsTestLive is read when the media arrives, not when the user taps start.
        _livePlayController.PCLiveMedia.WhereNotNull().Subscribe(media => _pcLiveSetup.Show(media, IsTestLive, LiveFromLabel, Lifetime)).AddTo(this);

        App.Frame.Watch(() => _menus.IsVisible).Subscribe(_ => UpdateTitleBalloon()).AddTo(this);
        // Filled in before Changed is subscribed, so that a restored title can't pass for typing
        // and retire the balloon.
        _view.LiveTitleField.Text = _preference.GetString(PreferenceKey.LivePrepareTypedTitle);
        _view.LiveTitleField.Changed.Subscribe(_ => OnTyped()).AddTo(this);
        if (_view.LiveTitleField.Text == "")
            _view.LiveTitleField.AutoFocus();
        // The prepended value sets the button once at the start, for the restored title. Later,
        // closing the plate is the moment to check again, because a menu may have changed
        // IsLiveStartOk; OnTyped covers the title.
        _menus.OnClosePlate.Prepend(Unit.Default).Subscribe(_ => UpdateStartButton()).AddTo(this);
        _view.OnClickLiveStart.Subscribe(_ => _starting.TryRunAsync(StartLiveAsync, Lifetime).Forget()).AddTo(this);
        _view.OnClickBack.Subscribe(_ => GoToHome()).AddTo(this);
        // With the plate open the condition is false, so the back key doesn't leave the window
        // then.
        BackKeyHelper.Subscribe(_view.BackButton, () => !_menus.IsVisible, GoToHome);

        if (DirectStartLiveLaunchOptions.MatchType(_appDataHolder.LaunchOption))
            Router.GoToVantorCloseState(startFromDownload: false);
    }

    /// <param name="roomLiveGame">Null hides the choice of the live's location.</param>
    private void InitMenus(LiveGameForPrepare? roomLiveGame)
    {
        // These three are offered to every user. The flags decide more than which buttons show: a
        // category left out counts as off in IsCategoryVisibleAndEnabled, whatever is stored for
        // it.
        var visible = LiveSettingsCategory.Collab | LiveSettingsCategory.LiveTopic | LiveSettingsCategory.PublicScope;
        // The host links no accounts, so the menu is only for users who have one.
        if (!string.IsNullOrEmpty(_profileService.StreamerUser.SnsProps?.TwitterUrl))
            visible |= LiveSettingsCategory.Tweet;
        if (_profileService.IsRtmpRevealed)
            visible |= LiveSettingsCategory.PcStreaming;
        if (roomLiveGame is not null)
            visible |= LiveSettingsCategory.StreamingLocation;
        _menus.Init(visible, roomLiveGame, _worldLobbyService.WorldLobbyLiveGame);
    }

    /// <summary>
    /// Only the booth shows its own background; the room and the world lobby get the plain one with
    /// the badge.
    /// </summary>
    private void ShowPlace(LiveSettingsStreamingLocationKind place)
    {
        var isPlain = place != LiveSettingsStreamingLocationKind.Booth;
        _background.IsPlain.Value = isPlain;
        _plainBackground.Active = isPlain;
        _placeBadge.Active = isPlain;
        _placeName.Text = LiveSettingsStreamingLocationPresenter.NameOf(place);
    }

    /// <summary>
    /// The flag is set before the balloon is updated, because UpdateTitleBalloon reads it. The
    /// title is stored on each change, so nothing is lost if the program ends.
    /// </summary>
    private void OnTyped()
    {
        _preference.SetBool(PreferenceKey.LivePrepareTypedLiveTitleOnce, true);
        UpdateTitleBalloon();
        _preference.SetString(PreferenceKey.LivePrepareTypedTitle, _view.LiveTitleField.Text);
        UpdateStartButton();
    }

    /// <summary>The balloon points at the title field, which an open menu covers.</summary>
    private void UpdateTitleBalloon() =>
        _view.SetLiveTitleTipsBalloonVisible(!_menus.IsVisible && !_preference.GetBool(PreferenceKey.LivePrepareTypedLiveTitleOnce));

    /// <summary>
    /// With a collab setting still missing, a title of 1 to 100 units shows the password hint and
    /// the button stays off. At 0 or 101 the title itself is the obstacle, so the hint is hidden. A
    /// title of three spaces counts as 3 but can't start a live.
    /// </summary>
    private void UpdateStartButton()
    {
        var title = _view.LiveTitleField.Text;
        _view.UpdateLiveTitleCounter(title.Length, LiveTitleCountMax);
        _view.SetPasswordHintVisible(!_menus.IsLiveStartOk && title.Length is > 0 and <= LiveTitleCountMax);
        _view.SetLiveStartInteractable(title.Length <= LiveTitleCountMax && !string.IsNullOrWhiteSpace(title) && _menus.IsLiveStartOk);
    }

    private void GoToLive()
    {
        // After a test the live itself follows, under the same title.
        if (!_liveService.IsTest)
            _preference.DeleteKey(PreferenceKey.LivePrepareTypedTitle);
        Router.Transition(WindowType.Live);
    }

    /// <summary>
    /// The typed title stays stored, so the window offers it again next time.
    /// </summary>
    private void GoToHome() => Router.Transition(WindowType.Home);
}
