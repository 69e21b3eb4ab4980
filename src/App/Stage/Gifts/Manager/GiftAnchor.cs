namespace Tesmira.Features;

/// <summary>
/// Follows the live's owner: on the stage, where they make room for guests, and through a world, on a swing as well as on foot. The gifts that stay with
/// the owner hang below it, so that nobody walks or swings through them. Viewers get their poses relative to it, and see them beside the owner wherever the
/// owner is on their own device.
/// </summary>
public sealed class GiftAnchor : Component
{
    /// <summary>
    /// Whether it stands on the ground of a world and faces the camera, as the stage does. Else it is at the owner's chest there and turns with the owner.
    /// </summary>
    [Authored]
    private readonly bool _facesCamera;

    [Inject]
    private readonly MainCameraService _mainCameraService;

    private GiftManager _giftManager = null!;

    /// <summary>Takes an object along that is at its place already.</summary>
    public void Take(SceneObject thing)
    {
        Follow();
        thing.SetParent(Owner, Keep.World);
    }

    protected override void OnCreate() => _giftManager = Owner.GetAbove<GiftManager>()!;

    protected override void OnLate() => Follow();

    private void Follow()
    {
        if (!_giftManager.IsRigidbodyStopYPositionAvailable)
        {
            // The table has the same height and direction for everybody. A game's own avatars may stand where there is none.
            var place = _giftManager.GetDefaultHostAvatar().Owner.LocalPosition;
            Owner.LocalPosition = place with { Y = 0 };
            Owner.LocalRotation = Quaternion.Identity;
            return;
        }
        var host = _giftManager.HostAvatar.Owner;
        Owner.Position = _facesCamera ? host.Position : _giftManager.HostChest;
        var forward = _facesCamera && _mainCameraService.GetMainCamera() is { } camera ? camera.Owner.Position - host.Position : host.Forward;
        Owner.Rotation = Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.Atan2(forward.X, forward.Z));
    }
}
