namespace Tesmira.Features;

public enum AvatarCameraState
{
    Close,
    Init,
    Background,
    Avatar,
    Edit,
}

/// <summary>The current step of the avatar camera.</summary>
public sealed class AvatarCameraService
{
    public ReactiveProperty<AvatarCameraState> State { get; } = new();

    /// <summary>The background that the user has picked last, as an address; empty before. Photos without the camera begin in front of it.</summary>
    public string PickedBackground { get; set; } = "";
}

/// <summary>The avatar camera has a background of its own, and shows the avatar only in the step that photographs it.</summary>
public sealed class AvatarCameraAvatarStateHolder(AvatarCameraService avatarCameraService) : IAvatarStateHolder
{
    public bool IsActive => avatarCameraService.State.Value != AvatarCameraState.Close;
    public bool ShouldHideLocalAvatar => IsActive && avatarCameraService.State.Value != AvatarCameraState.Avatar;
    public bool ShouldHideBackground => IsActive;
    public Observable<string> OnUpdated => avatarCameraService.State.LastOfFrame().Select(static _ => "AvatarCamera");
}
