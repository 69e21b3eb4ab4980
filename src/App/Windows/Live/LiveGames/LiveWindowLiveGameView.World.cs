namespace Tesmira.Features;

// The controls that the window lends to worlds.
public sealed partial class LiveWindowLiveGameView
{
    [Authored]
    public WorldUIBridge WorldUIBridge { get; private set; }

    [Authored]
    public WorldUISwitcher WorldUISwitcher { get; private set; }

    /// <summary>The settings button for viewers who are in the world; the owner has one in the overlay.</summary>
    [Authored]
    public Button WorldSettingsButton { get; private set; }

    public void HideWorldUI() => WorldUISwitcher.HideUI();

    public void SetWorldUiUserStatus(LiveUserStatus status) => WorldUISwitcher.SetUserStatus(status);

    public void SetTemporaryHideWorldUi(bool isHidden) => WorldUISwitcher.SetTemporaryHide(isHidden);

    public void ForceResetJoystickInput() => WorldUIBridge.ForceResetJoystickInput();
}
