/*
 * Hands the window's world controls to the running world and exchanges the name and volume
 * settings with the native side. InitializeWorldUI starts from hidden controls and then follows
 * the world UI service, whose changes go through ChangeWorldUIVisibility. Settings leave as a menu
 * event and come back as a native event that writes to the shared WorldSettings.
 */
namespace Tesmira.Features;

// Lends the window's controls to worlds, and keeps the host's world settings in step.
public sealed partial class LiveWindowLiveGamePresenter
{
    [Inject]
    private readonly ArgumentsTransitionToWorld _argumentsTransitionToWorld;

    [Inject]
    private readonly LiveWindowWorldUIService _worldUIService;

    [Inject]
    private readonly WorldSettings _worldSettings;

    [Inject]
    private readonly CollabSyncService _guestSync;

    public Observable<Unit> OnShouldShowAudienceSettingView => _worldUIService.OnShouldShowWorldSetting;
    public Observable<Unit> OnShouldShowMemberSettingView => _view.WorldSettingsButton.Clicked;

    private void InitializeWorldUI()
    {
        _view.HideWorldUI();
        _worldUIService.Initialize();
        _worldUIService.ShouldShowWorldUI.Subscribe(ChangeWorldUIVisibility).AddTo(_subscriptions);
        _argumentsTransitionToWorld.SetArguments(_view.WorldUIBridge, _view.WorldUIBridge, _worldUIService);
        // Takes the controls back when the subscriptions are disposed, so that no world is handed
        // those of a closed window.
        _subscriptions.Add(Disposable.Create(_argumentsTransitionToWorld.ClearArguments));
        _bar.IsBottomMenuShowing.Subscribe(_view.SetTemporaryHideWorldUi).AddTo(_subscriptions);
        _shortsCameraService.IsMovieProcessing.Subscribe(_ => _view.ForceResetJoystickInput()).AddTo(_subscriptions);
        broadcaster.NativeEventInputWorldNotifySettingsValue.Subscribe(ProcessNativeEventForWorldSettings).AddTo(_subscriptions);
    }

    private void ResetWorldUI(LiveGameUiType uiType)
    {
        _view.HideWorldUI();
        SendInformationToNative(worldUIisVisible: false);
        if (!stream.IsViewer && uiType == LiveGameUiType.UiType2)
            _view.SetWorldUiUserStatus(LiveUserStatus.Owner);
    }

    /// <summary>
    /// The native side is told on every device, but only a viewer's controls change here. A viewer
    /// sees them only if the game has a UI type other than the default, as a collab guest in guest
    /// mode and otherwise as a visitor.
    /// </summary>
    private void ChangeWorldUIVisibility(bool isVisible)
    {
        SendInformationToNative(isVisible);
        if (!stream.IsViewer)
            return;
        if (!isVisible || liveService.PlayingLiveGameUiType == LiveGameUiType.Default)
            _view.HideWorldUI();
        else
            _view.SetWorldUiUserStatus(_guestSync.GuestMode.CurrentValue ? LiveUserStatus.CollabGuest : LiveUserStatus.Visitor);
    }

    /// <summary>
    /// The volume is kept as a fraction and sent as a whole percentage: 0.55 goes out as 55, and
    /// ProcessNativeEventForWorldSettings turns 55 back into 0.55.
    /// </summary>
    private void SendInformationToNative(bool worldUIisVisible) =>
        nativeInterfaceOutput.SendEvent(
            NativeEventOutput.MakeWorldNotifySettingsMenuEvent(
                worldUIisVisible,
                true,
                _worldSettings.IsShowName.Value,
                (int)MathF.Round(_worldSettings.MediaVolume.Value * 100)
            )
        );

    /// <summary>
    /// Both values must be present with a fitting type, or neither setting changes. The volume may
    /// come as any of four number types and is clamped after the division: 150 becomes 1.5 and is
    /// stored as 1.
    /// </summary>
    private void ProcessNativeEventForWorldSettings(NativeEventInput input)
    {
        if (
            input.Param.GetValueOrDefault("nameplateValue") is bool isShowName
            && input.Param.GetValueOrDefault("mediaVolumeValue") is (int or long or float or double) and var percent
        )
        {
            _worldSettings.MediaVolume.Value = Math.Clamp(Convert.ToSingle(percent) / 100, 0, 1);
            _worldSettings.IsShowName.Value = isShowName;
        }
    }
}
