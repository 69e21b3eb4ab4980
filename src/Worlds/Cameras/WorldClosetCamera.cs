using static Tesmira.Avatars.PartsSetCategory;

namespace Tesmira.Worlds;

/// <summary>
/// While clothes are changed on air, the camera comes to the user's own avatar and holds it above the closet's sheet. Then it goes back.
/// </summary>
public sealed class WorldClosetCamera(WorldCameraManager cameras, ClosetStatus closetStatus, LiveClosetStatus liveClosetStatus)
{
    private const float Pitch = 5;

    /// <summary>Distance and height for the whole body: its feet stand just above the sheet.</summary>
    private static readonly (float Radius, Vector3 LookAt) Body = (3.4f, new(0, 0.25f, 0));

    /// <summary>The same for the head. The height is below that of its bone.</summary>
    private static readonly (float Radius, float BelowHead) Face = (1.4f, 0.2f);

    public void Follow(SimpleWorldAvatarContext avatar)
    {
        IDisposable? framing = null;
        liveClosetStatus
            .IsOpen.CombineLatest(closetStatus.DisplayedCategory, static (isOpen, category) => (isOpen, isFace: IsOfFace(category)))
            .DistinctUntilChanged()
            .Subscribe(now =>
            {
                framing?.Dispose();
                framing = now.isOpen ? Frame(avatar, now.isFace) : null;
            })
            .AddTo(avatar.Root);
    }

    private static bool IsOfFace(PartsSetCategory category) =>
        category is >= Hair and <= DecalMole or AccessoryHat or AccessoryEars or AccessoryGlasses;

    private IDisposable Frame(SimpleWorldAvatarContext avatar, bool isFace)
    {
        var (radius, lookAt) = Body;
        if (isFace && avatar.AvatarModerator.CharacterView.GetTransform(Bone.Head) is { } head)
        {
            radius = Face.Radius;
            // The head of who sits is not above their feet.
            lookAt = head.Position - avatar.Root.Position - Vector3.UnitY * Face.BelowHead;
        }
        return cameras.Frame(radius, lookAt, new(Pitch, (avatar.Root.Angles.Y + 180) % 360));
    }
}
