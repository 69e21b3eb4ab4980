/*
 * Ties the live window's world controls, the shared world settings and the native settings menu
 * together while the window lives. Initialize takes the view and attaches the subscriptions; after
 * that, changes of visibility and walking and incoming native events drive the private methods.
 * Reset uses the same view, so Initialize must have run on this instance before it. A viewer's
 * controls follow ShouldShowWorldUI, while the host's status follows IsWalking.
 */
namespace Tesmira.Features;

/// <summary>Lends the live window's controls to worlds, and keeps the host's world settings in step.</summary>
public sealed class LiveWorldControls(
    LiveService liveService,
    MultiGameService multiGameService,
    SarnetMotionSyncService stream,
    CollabSyncService guestSync,
    LiveWindowWorldUIService worldUIService,
    ArgumentsTransitionToWorld argumentsTransitionToWorld,
    WorldSettings worldSettings,
    ShortsCameraService shortsCameraService,
    NativeEventInputBroadcaster broadcaster,
    INativeInterfaceOutput nativeInterfaceOutput
)
{
    private LiveWindowLiveGameView _view = null!;

    /// <summary>
    /// IsAskedFor becomes true on a tap of the comment switch and false when walking ends; the
    /// start of walking leaves it as it is. Cancelling windowLifetime ends the subscriptions and
    /// clears the arguments set here.
    /// </summary>
    public void Initialize(LiveGameUiToolKitView bar, LiveWindowLiveGameView view, LiveButtons buttons, CancellationToken windowLifetime)
    {
        // Set before the subscriptions, because their handlers use it and may run as soon as they
        // are attached.
        _view = view;
        view.HideWorldUI();
        argumentsTransitionToWorld.SetArguments(view.WorldUIBridge, view.WorldUIBridge, worldUIService);
        Disposable
            .Combine(
                // A world doesn't always report that it closes, and its controls would stay until the next one has loaded.
                multiGameService.IsActive.Where(static isActive => !isActive).Subscribe(_ => worldUIService.OnHideWorldUI()),
                worldUIService.ShouldShowWorldUI.Subscribe(ChangeWorldUIVisibility),
                Disposable.Create(argumentsTransitionToWorld.ClearArguments),
                bar.OnRoomCommentSwitchToWorldButtonTapped.Select(static _ => true)
                    .Merge(buttons.IsWalking.Where(static isWalking => !isWalking))
                    .Subscribe(isAskedFor => view.WorldUIBridge.IsAskedFor = isAskedFor),
                bar.IsBottomMenuShowing.Subscribe(view.SetTemporaryHideWorldUi),
                shortsCameraService.IsMovieProcessing.Subscribe(_ => view.ForceResetJoystickInput()),
                broadcaster.NativeEventInputWorldNotifySettingsValue.Subscribe(ProcessNativeEventForWorldSettings),
                buttons
                    .IsWalking.Where(_ => !stream.IsViewer)
                    .Subscribe(isWalking => view.SetWorldUiUserStatus(isWalking ? LiveUserStatus.Owner : LiveUserStatus.Audience))
            )
            .RegisterTo(windowLifetime);
    }

    /// <summary>Resets the controls to their initial state for the next game.</summary>
    public void Reset(bool isRoom)
    {
        if (stream.IsViewer)
            _view.HideWorldUI();
        else
            _view.WorldUISwitcher.ResetButtons();
        _view.WorldUIBridge.SetCameraToggleVisibility(!isRoom);
        SendInformationToNative(worldUIisVisible: false);
    }

    /// <summary>
    /// The native side hears of each change, but the view changes for viewers only. When isVisible
    /// is true, a guest gets CollabGuest and another viewer Visitor, unless the game's UI type is
    /// Default, which hides the controls.
    /// </summary>
    private void ChangeWorldUIVisibility(bool isVisible)
    {
        SendInformationToNative(isVisible);
        if (!stream.IsViewer)
            return;
        if (!isVisible || liveService.PlayingLiveGameUiType == LiveGameUiType.Default)
            _view.HideWorldUI();
        else
            _view.SetWorldUiUserStatus(guestSync.GuestMode.CurrentValue ? LiveUserStatus.CollabGuest : LiveUserStatus.Visitor);
    }

    /// <summary>
    /// The volume goes out as a whole percentage: 0.256 is sent as 26, where the cast alone would
    /// give 25.
    /// </summary>
    private void SendInformationToNative(bool worldUIisVisible) =>
        nativeInterfaceOutput.SendEvent(
            NativeEventOutput.MakeWorldNotifySettingsMenuEvent(
                worldUIisVisible,
                true,
                worldSettings.IsShowName.Value,
                (int)MathF.Round(worldSettings.MediaVolume.Value * 100)
            )
        );

    private void ProcessNativeEventForWorldSettings(NativeEventInput input)
    {
        // Both values must be present with a fitting type, or neither setting changes.
        if (
            input.Param.GetValueOrDefault("nameplateValue") is bool isShowName
            && input.Param.GetValueOrDefault("mediaVolumeValue") is (int or long or float or double) and var percent
        )
        {
            // Turns the percentage back into a setting from 0 to 1: 35 becomes 0.35, 150 becomes 1
            // and -5 becomes 0.
            worldSettings.MediaVolume.Value = Math.Clamp(Convert.ToSingle(percent) / 100, 0, 1);
            worldSettings.IsShowName.Value = isShowName;
        }
    }
}
