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
}

/// <summary>The avatar camera has a background of its own, and shows the avatar only once that is chosen.</summary>
public sealed class AvatarCameraAvatarStateHolder(AvatarCameraService avatarCameraService) : IAvatarStateHolder
{
    public bool IsActive => avatarCameraService.State.Value != AvatarCameraState.Close;

    /// <summary>Not while the user looks at the finished photo: in a wide window the scene is seen beside it.</summary>
    public bool ShouldHideLocalAvatar => avatarCameraService.State.Value is AvatarCameraState.Init or AvatarCameraState.Background;
    public bool ShouldHideBackground => IsActive;
    public Observable<string> OnUpdated => avatarCameraService.State.LastOfFrame().Select(static _ => "AvatarCamera");
}
