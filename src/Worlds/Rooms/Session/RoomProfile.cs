namespace Tesmira.Worlds;

/// <summary>The room in a profile: adapts the camera to the window's size, and tells the host when the room can be shown.</summary>
public sealed class RoomProfile(
    RoomVirtualCameraController cameras,
    RoomMainPlayer mainPlayer,
    AppDataHolder appDataHolder,
    ProfileAvatarService profileAvatarService,
    IScreenController screenController,
    INativeInterfaceOutput host
)
{
    /// <summary>Whose room it is; empty outside a profile.</summary>
    public string TargetPumloId { get; } =
        ProfileAvatarLaunchOption.MatchType(appDataHolder.LaunchOption)
            ? ProfileAvatarLaunchOption.GetProfilePumloId(appDataHolder.LaunchOption) ?? ""
            : "";

    public bool IsOthers => TargetPumloId != "" && TargetPumloId != appDataHolder.PumloId;

    public async Task RunAsync(Task setup, CancellationToken cancel)
    {
        if (!ProfileAvatarLaunchOption.MatchType(appDataHolder.LaunchOption))
            return;
        profileAvatarService
            .IsFullScreenObservable.Subscribe(isFull => profileAvatarService.ShouldDisableTracker.Value = !isFull || IsOthers)
            .RegisterTo(cancel);
        screenController
            .CurrentScreenSize.Skip(1)
            .AsUnitObservable()
            .Merge(profileAvatarService.IsFullScreenObservable.Skip(1).AsUnitObservable())
            .Subscribe(_ => SetCameraAsync(cancel).Forget())
            .RegisterTo(cancel);
        await setup.WaitAsync(cancel);
        await App.Frame.Next(cancel);
        host.SendEvent(NativeEventOutput.MakeProfileAvatarDetailsReadyEvent());
    }

    /// <summary>Call it before the room is shown.</summary>
    public async Task SetCameraAsync(CancellationToken cancel)
    {
        await cameras.ApplyProfileAvatarCameraParameterAsync(profileAvatarService.IsFullScreen, cancel);
        mainPlayer.FaceCamera();
    }
}
