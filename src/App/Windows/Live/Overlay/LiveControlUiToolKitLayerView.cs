/*
 * Turns taps on the overlay into observables, and shows the state that callers pass in through the
 * Show, Set and Update methods. Opening and closing the menu is handled here: OnStart wires it,
 * and entries that go through FromMenu close it before the tap reaches the subscriber. The
 * microphone and mission observables emit what was last shown, so their values are only as current
 * as the last call of SetMicMuteToggle or UpdateMissionInfo.
 */
namespace Tesmira.Features;

/// <summary>The overlay's buttons and its menu, and the badges for the streamer's rank, event and missions.</summary>
public sealed partial class LiveControlUiToolKitLayerView : Component
{
    private const int MissionsBadgeCountDisplayMax = 99;

    [Authored]
    private readonly SceneObject _bottomMenu;

    [Authored]
    private readonly Button _outsideOfMenu;

    [Authored]
    private readonly Button _extraButton;

    [Authored]
    private readonly Button _eventButton;

    [Authored]
    private readonly Button _gachaButton;

    [Authored]
    private readonly Button _closetButton;

    [Authored]
    private readonly Button _youTubeButton;

    [Authored]
    private readonly Button _bgmButton;

    [Authored]
    private readonly Button _whiteBoardButton;

    [Authored]
    private readonly Button _pcStreamButton;

    [Authored]
    private readonly Button _videoMissing;

    [Authored]
    private readonly SceneObject _scoreChips;

    [Authored]
    private readonly Button _shareButton;

    [Authored]
    private readonly Button _settingButton;

    [Authored]
    private readonly SceneObject _commentInputField;

    [Authored]
    private readonly Button _micButton;

    [Authored]
    private readonly SceneObject _micOn;

    [Authored]
    private readonly SceneObject _micMeter;

    [Authored]
    private readonly Button _streamerInfoPanel;

    [Authored]
    private readonly Button _streamerEvent;

    [Authored]
    private readonly TextGraphic _streamerEventLabel;

    [Authored]
    private readonly WebPicture _eventIcon;

    [Authored]
    private readonly Button _missionButton;

    [Authored]
    private readonly WebPicture _missionIcon;

    [Authored]
    private readonly SceneObject _missionBadge;

    [Authored]
    private readonly TextGraphic _missionBadgeLabel;

    [Inject]
    private readonly IDeviceUtil _deviceUtil;

    /// <summary>
    /// Read at the moment of the tap, so a later UpdateMissionInfo also changes what existing
    /// subscribers receive.
    /// </summary>
    private int _missionGroupId;

    [Authored]
    public Button RankInfo { get; private set; }

    [Authored]
    public TextGraphic RankScoreLabel { get; private set; }

    /// <summary>
    /// Read from the menu object itself, so there is no separate flag to keep in step.
    /// </summary>
    public bool IsMenuOpen => _bottomMenu.Active;
    /// <summary>
    /// Reacts to the press and doesn't wait for a full click.
    /// </summary>
    public Observable<Unit> OnCommentInputButtonTapped => _commentInputField.Watch(PointerAction.Press).AsUnitObservable();

    /// <summary>Emits whether the microphone is to be muted.</summary>
    public Observable<bool> OnMicToggleButtonTapped => _micButton.Clicked.FirstOfFrame().Select(_ => _micOn.Active);
    /// <summary>
    /// The menu entry and the streamer's event badge lead to the same place, but only the entry
    /// closes the menu.
    /// </summary>
    public Observable<Unit> OnEventButtonTapped => FromMenu(_eventButton).Merge(_streamerEvent.Clicked);
    public Observable<Unit> OnRankScoreButtonTapped => RankInfo.Clicked;

    /// <summary>Emits the id of the mission group.</summary>
    public Observable<int> OnMissionButtonTapped => _missionButton.Clicked.Select(_ => _missionGroupId);
    public Observable<Unit> OnWhiteBoardButtonTapped => FromMenu(_whiteBoardButton);
    public Observable<Unit> OnNoticeFriendButtonTapped => FromMenu(_shareButton);
    public Observable<Unit> OnLiveClosetButtonTapped => FromMenu(_closetButton);
    public Observable<Unit> OnGachaButtonTapped => FromMenu(_gachaButton);
    public Observable<Unit> OnPcStreamButtonTapped => FromMenu(_pcStreamButton).Merge(_videoMissing.Clicked);
    public Observable<Unit> OnSettingsButtonTapped => FromMenu(_settingButton);
    public Observable<Unit> OnYoutubeButtonTapped => FromMenu(_youTubeButton);
    public Observable<Unit> OnBgmButtonTapped => FromMenu(_bgmButton);
    public Observable<Unit> OnStreamerInfoTapped => _streamerInfoPanel.Clicked;

    public void HideBottomMenu() => _bottomMenu.Active = false;

    public void ShowButtons(bool closet, bool gacha, bool whiteBoard, bool youTube, bool bgm)
    {
        _closetButton.Owner.Active = closet;
        _gachaButton.Owner.Active = gacha;
        _whiteBoardButton.Owner.Active = whiteBoard;
        _youTubeButton.Owner.Active = youTube;
        _bgmButton.Owner.Active = bgm;
    }

    /// <summary>Leads to the server and key for the program that sends the picture.</summary>
    public void ShowPcStreamButton(bool isPcLive) => _pcStreamButton.Owner.Active = isPcLive;

    /// <summary>A warning that viewers see no picture. It leads to the server and key too.</summary>
    public void ShowVideoMissing(bool isMissing)
    {
        _videoMissing.Owner.Active = isMissing;
        _scoreChips.Active = !isMissing;
    }

    /// <summary>
    /// Must follow each change of the microphone. OnMicToggleButtonTapped emits whether _micOn is
    /// active, so without this call the next tap would ask for the same state again.
    /// </summary>
    public void SetMicMuteToggle(bool micMuted) => _micOn.Active = !micMuted;

    /// <param name="percentage">Below 0 while the microphone is muted.</param>
    public void UpdateLoudnessLevel(int percentage) => _micMeter.LocalScale = new Vector3(1, Math.Clamp(percentage / 100f, 0, 1), 1);

    public void UpdateEventIcon(string url) => _eventIcon.Show(url);

    public void UpdateBroadcasterEventInfo(BroadcasterEventResult eventResult, EventType eventType)
    {
        var format = new EventScoreUtil(_deviceUtil);
        // The achievement types show the score that is still missing. A difference of 250 is
        // formatted as a score, while 0 or less shows the text for a reached goal.
        _streamerEventLabel.Text = eventType switch
        {
            EventType.Ranking => format.FormatRankString(eventResult.Rank, Localizer.Culture),
            EventType.Achievement or EventType.AchievementRanking => eventResult.ScoreDifference < 1
                ? Localizer.GetString(Label.BroadcasterEventGoal)
                : format.FormatScoreString(eventResult.ScoreDifference, Localizer.Culture),
            _ => "",
        };
        // An event type without a case above gets no label, and the badge is hidden with it.
        _streamerEvent.Owner.Active = _streamerEventLabel.Text != "";
    }

    public void UpdateMissionInfo(MissionGroup? missionGroup)
    {
        // Hidden both for null and for the invalid id, but only null ends the method early. The
        // id, badge and icon then keep their old values behind the hidden button.
        _missionButton.Owner.Active = missionGroup is { MissionGroupId: not MissionGroup.InvalidGroupId };
        if (missionGroup is null)
            return;

        var count = missionGroup.RewardBadgeCount;
        _missionGroupId = missionGroup.MissionGroupId;
        _missionBadge.Active = count > 0;
        // A count of 99 is shown as 99, and 100 as 99+. At 0 the badge is hidden, so its text
        // isn't seen.
        _missionBadgeLabel.Text = count > MissionsBadgeCountDisplayMax ? $"{MissionsBadgeCountDisplayMax}+" : $"{count}";
        _missionIcon.Show(missionGroup.MiniIconUrl);
    }

    /// <summary>Sets the width of the area that shows the score; longer text is clipped.</summary>
    public void SetRankInfoWidth(float width)
    {
        // The width belongs to the label's parent, which acts as the window onto the text, so the
        // label must have a parent.
        var window = RankScoreLabel.Owner.Parent!.Rect;
        // Rounded up so that a fraction doesn't cut off the last digit: 120.2 becomes 121. The
        // height stays as it was.
        window.SizeDelta = window.SizeDelta with { X = MathF.Ceiling(width) };
    }

    protected override void OnStart()
    {
        _extraButton.Clicked.Subscribe(_ => _bottomMenu.Active = true).AddTo(this);
        _outsideOfMenu.ClickedOrBackKey().Subscribe(_ => HideBottomMenu()).AddTo(this);
        // A press outside the menu is handed on along with HideBottomMenu, in addition to the
        // click and back key above. Closing twice does no harm, since it only sets Active to false
        // again.
        _outsideOfMenu.Owner.On(PointerAction.Press).Subscribe(press => App.Ui.PassOn(press, HideBottomMenu)).AddTo(this);
        _outsideOfMenu.Owner.ShowPointer(PointerShape.Behind);
    }

    /// <summary>
    /// The closing is part of the stream, so it happens only while somebody subscribes to the
    /// entry's observable. A new menu entry should be exposed through this method, or the menu
    /// stays open after its tap.
    /// </summary>
    private Observable<Unit> FromMenu(Button button) => button.Clicked.Do(_ => HideBottomMenu());
}
