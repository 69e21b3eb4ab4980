namespace Tesmira.Features;

public enum AvatarCameraState
{
    Close,
    Init,
    Background,
    Avatar,
    Edit,
}

/// <summary>The step at which the avatar camera is.</summary>
public sealed class AvatarCameraService
{
    public ReactiveProperty<AvatarCameraState> State { get; } = new();
}

/// <summary>The camera brings a background of its own, and shows the avatar only while that is photographed.</summary>
public sealed class AvatarCameraAvatarStateHolder(AvatarCameraService avatarCameraService) : IAvatarStateHolder
{
    public bool IsActive => avatarCameraService.State.Value != AvatarCameraState.Close;
    public bool ShouldHideLocalAvatar => IsActive && avatarCameraService.State.Value != AvatarCameraState.Avatar;
    public bool ShouldHideBackground => IsActive;
    public Observable<string> OnUpdated => avatarCameraService.State.LastOfFrame().Select(static _ => "AvatarCamera");
}
