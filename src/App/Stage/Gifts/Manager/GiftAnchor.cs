namespace Tesmira.Features;

/// <summary>
/// Follows the live's owner: on the stage, where they make room for guests, and through a world, on a swing as well as on foot. The gifts that stay with
/// the owner hang below it, so that nobody walks or swings through them. Viewers get their poses relative to it, and see them beside the owner wherever the
/// owner is on their own device.
/// </summary>
public sealed class GiftAnchor : Component
{
    /// <summary>
    /// Only matters in worlds: whether it stands on the ground there and faces the camera, as the stage does. Else it is at the owner's chest and turns
    /// with the owner.
    /// </summary>
    [Authored]
    private readonly bool _facesCamera;

    [Inject]
    private readonly MainCameraService _mainCameraService;

    private GiftManager _giftManager = null!;

    /// <param name="thing">What goes along from now on.</param>
    /// <param name="keep">Local if its place is counted from the owner, World if it is there already.</param>
    public void Take(SceneObject thing, Keep keep)
    {
        Follow();
        thing.SetParent(Owner, keep);
    }

    protected override void OnCreate() => _giftManager = Owner.GetAbove<GiftManager>()!;

    protected override void OnLate()
    {
        if (Owner.Children.Count > 0)
            Follow();
    }

    private void Follow()
    {
        if (!_giftManager.IsRigidbodyStopYPositionAvailable)
        {
            // The table has the same height and direction for everybody. A game's own avatars may stand where there is none.
            var place = _giftManager.GetDefaultHostAvatar().Owner.LocalPosition with
            {
                Y = 0,
            };
            if (Owner.LocalPosition == place && Owner.LocalRotation.IsIdentity)
                return; // writing it would move all that hangs below
            Owner.LocalPosition = place;
            Owner.LocalRotation = Quaternion.Identity;
            return;
        }
        var host = _giftManager.HostAvatar.Owner;
        Owner.Position = _facesCamera ? host.Position : _giftManager.HostChest;
        var forward = _facesCamera && _mainCameraService.GetMainCamera() is { } camera ? camera.Owner.Position - host.Position : host.Forward;
        Owner.Rotation = Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.Atan2(forward.X, forward.Z));
    }
}
