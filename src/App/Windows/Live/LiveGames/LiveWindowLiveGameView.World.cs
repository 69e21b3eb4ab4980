namespace Tesmira.Features;

// The controls that the window lends to worlds.
public sealed partial class LiveWindowLiveGameView
{
    [Authored]
    public WorldUIBridge WorldUIBridge { get; private set; }

    [Authored]
    public WorldUISwitcher WorldUISwitcher { get; private set; }

    /// <summary>For members who are viewers; the owner has the overlay's.</summary>
    [Authored]
    public Button WorldSettingsButton { get; private set; }

    public void HideWorldUI() => WorldUISwitcher.HideUI();

    public void SetWorldUiUserStatus(LiveUserStatus status) => WorldUISwitcher.SetUserStatus(status);

    public void ResetCameraToggle() => WorldUISwitcher.ResetCameraToggle();

    public void SetTemporaryHideWorldUi(bool isHidden) => WorldUISwitcher.SetTemporaryHide(isHidden);

    public void ForceResetJoystickInput() => WorldUIBridge.ForceResetJoystickInput();
}
