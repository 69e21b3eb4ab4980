/*
 * Edits WorldSettings directly through its reactive properties and lists the guests of the live.
 * Init binds the controls once, while Show reads the values again and picks what is visible from
 * LiveUserStatus. The guest list is drawn by the shared steps in ShowGuests, from Show and again
 * when the guests change while the menu is running.
 */
namespace Tesmira.Features;

/// <summary>Name plates, music and volume of worlds. For all but the owner this is the only menu.</summary>
public sealed class LiveSettingsMenuWorldSettingsPresenter : LiveSettingsMenu
{
    [Authored]
    private readonly SceneObject _worldSettingsLabel;

    [Authored]
    private readonly Toggle _namePlateToggle;

    [Authored]
    private readonly Toggle _playBgmToggle;

    [Authored]
    private readonly Slider _mediaVolumeSlider;

    [Authored]
    private readonly TextGraphic _mediaVolumeValue;

    [Authored]
    private readonly CollabUserCellContainerView _guestList;

    [Inject]
    private readonly WorldSettings _worldSettings;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly CollabUserCellContainerPresenter _guests;

    public override LiveSettingsCategory Category => LiveSettingsCategory.WorldSettings;
    public override string TitleId => Label.StreamingSettingsSectionTitleWorldSetting;
    /// <summary>
    /// Has to be set before Show, which reads it to decide which controls and guests are visible.
    /// </summary>
    public LiveUserStatus LiveUserStatus { get; set; }

    public override void Init()
    {
        _guests.SetView(_guestList);
        Bind(_namePlateToggle, _worldSettings.IsShowName.Value, isOn => _worldSettings.IsShowName.Value = isOn);
        Bind(_playBgmToggle, _worldSettings.IsPlayBgm.Value, isOn => _worldSettings.IsPlayBgm.Value = isOn);
        // Set before the subscription, so that the slider's initial position is not written over
        // the current volume.
        _mediaVolumeSlider.Value = _worldSettings.MediaVolume.Value;
        _mediaVolumeSlider
            .Changed.Subscribe(volume =>
            {
                _worldSettings.MediaVolume.Value = volume;
                _mediaVolumeValue.Text = Localizer.FormatPercent(volume);
            })
            .AddTo(this);
    }

    public override void Show()
    {
        // Read again each time, since the host can change them too.
        _namePlateToggle.IsOn = _worldSettings.IsShowName.Value;
        _playBgmToggle.IsOn = _worldSettings.IsPlayBgm.Value;
        _mediaVolumeSlider.Value = _worldSettings.MediaVolume.Value;
        // The owner gets the music and name plate toggles without the heading; guests and visitors
        // get the heading and name plates; the audience gets the heading but neither toggle.
        _playBgmToggle.Owner.Active = LiveUserStatus == LiveUserStatus.Owner;
        _worldSettingsLabel.Active = LiveUserStatus != LiveUserStatus.Owner;
        _namePlateToggle.Owner.Active = LiveUserStatus != LiveUserStatus.Audience;
        ShowGuests();
        base.Show();
    }

    /// <summary>Whoever has asked to join may be let in while the menu is open.</summary>
    protected override void OnStart() => _liveService.CollabUsersChanged.Where(_ => Running).Subscribe(_ => ShowGuests()).AddTo(this);

    protected override void OnDisable() => _guests.Dispose();

    /// <summary>
    /// Owners and audience get no list here. A visitor sees the empty state while there are no
    /// guests and the list once there is one. A guest goes straight to the list, whatever the
    /// count.
    /// </summary>
    private void ShowGuests()
    {
        if (LiveUserStatus is not (LiveUserStatus.CollabGuest or LiveUserStatus.Visitor))
            _guests.SetActiveContainer(false);
        else if (LiveUserStatus == LiveUserStatus.Visitor && _liveService.CollabUsers.Count == 0)
            _guests.SetViewStateEmpty();
        else
            _guests.UpdateCollabUser();
    }
}
