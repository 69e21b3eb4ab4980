/*
 * Shows the chosen spot with its catch rate, cost and card, and exposes the buttons for other code
 * to subscribe to. Initialize sets up the closed screen for an owner or an onlooker, Open and
 * Close switch it, and UpdateLocationInfo fills it. The card, MarinaLocationSelectFrame, shows
 * either the boss gauge or the conditions for unlocking.
 */
namespace Tesmira.Fishing;

/// <summary>The screen that shows one spot at a time, with the button that sets sail for it.</summary>
[Needs(typeof(MarinaUITweener))]
public sealed class MarinaLocationSelectUIView : Component
{
    [Authored]
    private readonly SceneObject _locationScreen;

    [Authored]
    private readonly ModalTitle _modalTitle;

    [Authored]
    private readonly MarinaLocationSelectFrame _locationFrame;

    [Authored]
    private readonly TextGraphic _locationName;

    [Authored]
    private readonly TextGraphic _fishCompleteRate;

    [Authored]
    private readonly TextGraphic _offsetPowerText;

    /// <summary>Tells guests and viewers that the host is choosing.</summary>
    [Authored]
    private readonly TextGraphic _hostChoice;

    [Authored]
    private readonly SceneObject _shareFrameHost;

    [Authored]
    private readonly SceneObject _shareFrameGuest;

    [Authored]
    public GameButton StartButton { get; private set; }

    [Authored]
    public GameButton NextLocation { get; private set; }

    [Authored]
    public GameButton PrevLocation { get; private set; }

    [Authored]
    public GameButton CloseLocation { get; private set; }

    [Authored]
    public GameButton PictureBookButton { get; private set; }

    /// <summary>
    /// The screen object's own active state is the only record of being open, so there is no flag
    /// to keep in step.
    /// </summary>
    public bool IsOpen => _locationScreen.Active;

    public void Initialize(bool isOwner)
    {
        SceneObject[] ownerButtons = [StartButton.Owner, NextLocation.Owner, PrevLocation.Owner, CloseLocation.Owner, PictureBookButton.Owner];
        foreach (var button in ownerButtons)
            button.Active = isOwner;
        _hostChoice.Owner.Parent!.Active = !isOwner;
        _shareFrameGuest.Active = false;
        _shareFrameHost.Active = false;
        _locationScreen.Active = false;
        _modalTitle.InitializeModalTitle("marina_label_location_selection", null, isPlayer: false);
        // Stays disabled until UpdateLocationInfo receives a spot that can be sailed to.
        StartButton.SetEnabled(false);
        CursorBehavior.Tween(PrevLocation.Owner.Find("Icon")!, NextLocation.Owner.Find("Icon")!, range: 4, duration: 0.9f);
    }

    /// <param name="ownerName">Told to a guest, for whom the owner's level opens the spots; empty for the owner.</param>
    public void UpdateLocationInfo(LocationEntity? location, int ownerLevel, string ownerName)
    {
        // Without a spot, the previous one stays on screen, along with the state of its start
        // button.
        if (location is null)
            return;
        GameLocalizer.SetText(_locationName, location.NameLangKey);
        _fishCompleteRate.Text = $"{location.CatchFishNum}/{location.TotalFishNum}";
        // A spot without bet information shows a cost of 0.
        _offsetPowerText.Text = $"{Defines.CoinTag}{location.LocationBetInfo?.Cost ?? 0:#,0}";
        // A spot with id 0 can't be started even when it isn't locked.
        StartButton.SetEnabled(!location.Locked && location.LocationId != 0);
        SceneObject[] wave =
        [
            _locationName.Owner,
            _offsetPowerText.Owner.Parent!,
            _fishCompleteRate.Owner.Parent!,
            PictureBookButton.Owner,
            StartButton.Owner,
        ];
        Owner.Require<MarinaUITweener>().WaveSlideIn(wave, 0.5f);
        _locationFrame.UpdateFrame(location, ownerLevel, ownerName);
    }

    public Task FadeLocationSelectFrame(int direction, float x) => _locationFrame.Owner.Require<SlidingCard>().Turn(direction, x);

    public void Open()
    {
        _locationScreen.Active = true;
        _modalTitle.Show().Forget();
    }

    /// <summary>
    /// Completes at once, without waiting for the title to slide out. The title is hidden only if
    /// the screen was open, so closing twice doesn't replay it.
    /// </summary>
    public Task Close()
    {
        if (IsOpen)
            _modalTitle.Hide().Forget();
        _locationScreen.Active = false;
        return Task.CompletedTask;
    }

    public void SetHostStatus(string text) => _hostChoice.Text = text;

    public void BlinkShareFrameHost(bool isOn) => MarinaUITweener.Blink(_shareFrameHost, isOn);

    public void BlinkShareFrameGuest(bool isOn) => MarinaUITweener.Blink(_shareFrameGuest, isOn);
}

/// <summary>A spot's card: its picture with the boss gauge, or with how to unlock the spot.</summary>
public sealed class MarinaLocationSelectFrame : Component
{
    /// <summary>
    /// The gauge's maximum, so that its volumes can be given as percentages.
    /// </summary>
    private const int Full = 100;

    [Inject]
    private readonly VodoResourceManager _resourceManager;

    [Authored]
    private readonly Image _locationImage;

    [Authored]
    private readonly TextGraphic _locationFlavorText;

    [Authored]
    private readonly SceneObject _locationImageCover;

    [Authored]
    private readonly TextGraphic _locationLimitText;

    [Authored]
    private readonly GaugeWaveColor _bossGauge;

    [Authored]
    private readonly GaugeWave _gaugeWave;

    [Authored]
    private readonly TextGraphic _bossNum;

    public void UpdateFrame(LocationEntity location, int ownerLevel, string ownerName)
    {
        // The picture is loaded for locked spots too, and its number is one above the index: index
        // 0 asks for picture 1.
        _locationImage.ShowWhenLoaded(ct => _resourceManager.GetLocationSelectSprite(location.AreaId, location.AreaLocationIndex + 1, ct)).Forget();
        GameLocalizer.SetText(_locationFlavorText, location.FlavorTextLangKey);
        _locationImageCover.Active = location.Locked;
        _locationFlavorText.Owner.Active = !location.Locked;
        _bossGauge.Owner.Active = !location.Locked;
        if (location.Locked)
            _locationLimitText.Text = LimitText(location, ownerLevel, ownerName);
        else
            SetBossGaugeVolume(location);
    }

    /// <summary>
    /// Builds one to three lines: the locked message, the start time if the spot is limited, and
    /// the required level if the owner is below it. With an unlock level of 10, an owner at level 7
    /// gets the level line, and one at level 10 doesn't.
    /// </summary>
    private static string LimitText(LocationEntity location, int ownerLevel, string ownerName)
    {
        var text = GameLocalizer.GetString("common_ui_unonlocked_location");
        var start = DateTimeUtility.GetJSTStringWithTimeZone(location.StartTime, "yyyy/M/d H:mm");
        if (location.Limited)
            text += "\n" + GameLocalizer.GetFormattedString("common_ui_unonlocked_location_start", start);
        if (ownerLevel >= location.UnlockLevel)
            return text;
        // An empty name means the reader is the owner. A guest is told whose level counts.
        var levelText =
            ownerName == ""
                ? GameLocalizer.GetFormattedString("common_ui_unonlocked_location_level", location.UnlockLevel)
                : GameLocalizer.GetFormattedString("common_ui_unonlocked_location_level_owner", ownerName, location.UnlockLevel);
        return text + "\n" + levelText;
    }

    private void SetBossGaugeVolume(LocationEntity location)
    {
        // Information about a phase that isn't running is treated as none, so both the colour and
        // the volume fall back to the normal gauge.
        var bossPhase = location.BossPhaseInfo is { IsBossPhase: true } ? location.BossPhaseInfo : null;
        _bossNum.Text = $"<sprite name=\"Boss\">×{location.FishedBossNum}";
        if (bossPhase is null)
            _bossGauge.SetNormalPhaseColor();
        else
            _bossGauge.SetBossPhaseColor();
        // SetWaterVolume(charge, saving) draws the saving minus the charge.
        _gaugeWave.SetSavingMax(Full);
        // During a boss phase the gauge shows the time left, otherwise the progress so far, or 0
        // if neither is known. With 30 percent left, the charge is 100 - 30 = 70, and 100 - 70
        // draws 30. The cast drops any fraction.
        _gaugeWave.SetWaterVolume(Full - (int)(bossPhase?.RemainTimePercent ?? location.BossGaugeInfo?.CurrentPercent ?? 0), Full, immediate: true);
    }
}
