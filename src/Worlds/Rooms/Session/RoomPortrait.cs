namespace Tesmira.Worlds;

/// <summary>While the user takes a photo for their icon, shows head and shoulders in the viewfinder. One finger pans the view.</summary>
public sealed class RoomPortrait(WorldCameraManager cameras, WorldAvatarManager avatars, RoomService roomService)
{
    private const float Distance = 1.15f;

    /// <summary>How far the camera aims below the head's bone, which is at the neck: the viewfinder is above the screen's middle.</summary>
    private const float BelowHead = 0.06f;

    public void Follow(WorldPlayer player, CancellationToken cancel)
    {
        IDisposable? framing = null;
        roomService
            .IsTakingPhoto.DistinctUntilChanged()
            .Subscribe(isTaking =>
            {
                framing?.Dispose();
                framing = isTaking ? Frame(player) : null;
            })
            .RegisterTo(cancel);
    }

    private IDisposable? Frame(WorldPlayer player)
    {
        if (avatars.FindMyAvatar()?.AvatarModerator.CharacterView.GetTransform(Bone.Head) is not { } head)
            return null;
        var eyes = head.Position - player.Owner.Position - Vector3.UnitY * BelowHead;
        return cameras.FramePhoto(Distance, eyes, new(5, (player.Owner.Angles.Y + 180) % 360));
    }
}
