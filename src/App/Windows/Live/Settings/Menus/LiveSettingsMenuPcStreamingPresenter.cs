/*
 * Holds the switch for streaming from a computer and two options that can be used only while it is
 * on. Both the toggle and Init go through Switch, which keeps the model and the two options in
 * step.
 */
namespace Tesmira.Features;

/// <summary>Whether the video comes from streaming software on a computer.</summary>
public sealed class LiveSettingsMenuPcStreamingPresenter : LiveSettingsMenu<LiveSettingsPcStreaming>, ILivePrepareSettingsMenu
{
    [Authored]
    private readonly Toggle _pcToggle;

    [Authored]
    private readonly Toggle _showAvatarItem;

    [Authored]
    private readonly Toggle _testLiveItem;

    public override LiveSettingsCategory Category => LiveSettingsCategory.PcStreaming;
    public override string TitleId => Label.LivePc;
    public bool IsEnabled => Model.IsEnabled;
    public Observable<bool> OnEnableValueChanged => _pcToggle.Changed;

    public void SetEnable(bool isEnable) => _pcToggle.IsOn = isEnable;

    public override void Init()
    {
        base.Init();
        Bind(_pcToggle, IsEnabled, Switch);
        Bind(_showAvatarItem, Model.IsShowAvatar, isOn => Model.IsShowAvatar = isOn);
        Bind(_testLiveItem, Model.IsTestLive, isOn => Model.IsTestLive = isOn);
        Switch(IsEnabled);
    }

    /// <summary>
    /// Only locks the options when turned off: their values stay in the model and are back in force
    /// when it is turned on again.
    /// </summary>
    private void Switch(bool isOn)
    {
        Model.IsEnabled = isOn;
        SetInteractable(_showAvatarItem, isOn);
        SetInteractable(_testLiveItem, isOn);
    }
}
