namespace Tesmira.Features;

/// <summary>The owner's first menu: the title, the guests, and the links to all other menus.</summary>
public sealed class LiveSettingsMenuStreamerPresenter : LiveSettingsMenu
{
    [Authored]
    private readonly InputField _editTitleInputField;

    [Authored]
    private readonly TextGraphic _titlePlaceholder;

    [Authored]
    private readonly LiveSettingsLink _collabSettingButton;

    [Authored]
    private readonly LiveSettingsLink _liveTopicSettingButton;

    [Authored]
    private readonly CollabUserCellContainerView _guestList;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly CollabUserCellContainerPresenter _guests;

    public override LiveSettingsCategory Category => LiveSettingsCategory.Streamer;
    public override string TitleId => Label.StreamingSettingsNavigationSettings;
    public string LiveTitle => _editTitleInputField.Text;

    public void SetLiveTitle(string title)
    {
        _titlePlaceholder.Text = title;
        _editTitleInputField.Text = title;
    }

    public void SetCollabStatus(bool isOn) =>
        _collabSettingButton.SetContentLabel(Localizer.GetString(isOn ? Label.StreamingSettingsLabelOn : Label.StreamingSettingsLabelOff));

    public void SetLiveTopicName(string name) => _liveTopicSettingButton.SetContentLabel(name);

    public override void Init() => _guests.SetView(_guestList);

    public override void Show()
    {
        _collabSettingButton.Owner.Active = _liveService.IsClientRendering.Value;
        _guests.UpdateCollabUser();

        // Guests are listed near the top, to be seen without scrolling. A crowd is listed last, or it would push all else away.
        _guestList.Owner.SiblingIndex = _liveService.CollabUsers.Count is > 0 and <= CollabConfig.MaxCollabSettingNum ? 1 : int.MaxValue;
        base.Show();
    }

    /// <summary>Updates the list when guests join or leave while the menu is open.</summary>
    protected override void OnStart() => _liveService.CollabUsersChanged.Where(_ => Running).Subscribe(_ => _guests.UpdateCollabUser()).AddTo(this);

    protected override void OnDisable() => _guests.Dispose();
}
