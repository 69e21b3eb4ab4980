using System.Text.Json;

namespace Tesmira.Worlds;

/// <summary>The managers that every runner needs, and the order in which they must be set up.</summary>
public sealed record WorldManagers(
    WorldMessageManagerBase Messages,
    WorldPersistentMessageManager PersistentMessages,
    WorldMatchManager Match,
    WorldSyncComponentManager SyncComponents,
    SimpleWorldAvatarLoader AvatarLoader,
    WorldAvatarManager Avatars,
    WorldCameraManager Camera
)
{
    /// <summary>Sets up the persistent state before the match, so that an owner who returns finds the members again.</summary>
    /// <param name="gesture">Moves the camera.</param>
    public void Setup(bool isOwner, JsonElement? prevGamePhase, TransformGesture? gesture)
    {
        Messages.Setup(isOwner);
        PersistentMessages.Setup(isOwner, prevGamePhase);
        Match.Setup(isOwner);
        SyncComponents.Setup();
        Avatars.Setup();
        Camera.Setup(gesture);
    }

    /// <summary>The user's avatar gets the world's camera; every other an empty object that stands where that member's camera does.</summary>
    public WorldCameraSyncComponent SetupCamera(SimpleWorldAvatarContext avatar, SceneObject stage)
    {
        var member = avatar.Member;
        var isMine = avatar.WorldPlayer.IsMyAvatar;
        var point = isMine ? Camera.CameraTransform : new SceneObject($"camera-{member.MemberId}-{member.PumloId}", stage);
        if (isMine)
        {
            Camera.EnableGesture();
            Camera.ResetParameter();
        }
        else
            Disposable.Create(() => point.Destroy()).AddTo(avatar.Root);
        return Register(avatar, new WorldCameraSyncComponent(member.MemberId, "cam", isMine, point, avatar.WorldPlayer, Camera));
    }

    /// <summary>Registers the component until the avatar is destroyed.</summary>
    public T Register<T>(SimpleWorldAvatarContext avatar, T component)
        where T : IWorldSyncComponent
    {
        SyncComponents.Register(component).AddTo(avatar.Root);
        return component;
    }
}
