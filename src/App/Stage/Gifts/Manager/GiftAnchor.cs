namespace Tesmira.Features;

/// <summary>
/// Follows the live's owner: on the stage, where they make room for guests, and through a world, on a swing as well as on foot. The gifts that stay with
/// the owner hang below it, so that nobody walks or swings through them. Viewers get their poses relative to it, and see them beside the owner wherever the
/// owner is on their own device.
/// </summary>
public sealed class GiftAnchor : Component
{
    /// <summary>The top and both ends of the largest thing that hangs behind the owner, a rainbow.</summary>
    public static readonly Vector3[] Behind = [new(0, 2.6f, -2.2f), new(1.2f, 1.5f, -2.2f), new(-1.2f, 1.5f, -2.2f)];

    /// <summary>
    /// Only matters in worlds: whether it stands on the ground there and faces the camera, as the stage does. Else it is at the owner's chest and turns
    /// with the owner.
    /// </summary>
    [Authored]
    private readonly bool _facesCamera;

    [Inject]
    private readonly MainCameraService _mainCameraService;

    private readonly SerialDisposable _untilOwnerRests = new();
    private GiftManager _giftManager = null!;

    /// <summary>Whether what hangs behind the owner is at the upper edge of the user's picture instead.</summary>
    private bool _isAtEdge;

    /// <param name="thing">What goes along from now on.</param>
    /// <param name="keep">Local if its place is counted from the owner, World if it is there already.</param>
    public void Take(SceneObject thing, Keep keep)
    {
        ChooseHeight();
        thing.SetParent(Owner, keep);
        // What comes into a world with the owner does so before the view has found them.
        if (_facesCamera)
            _untilOwnerRests.Disposable = _giftManager.OwnerRests.Take(1).Subscribe(_ => ChooseHeight());
    }

    protected override void OnCreate()
    {
        _giftManager = Owner.GetAbove<GiftManager>()!;
        _untilOwnerRests.AddTo(this);
    }

    protected override void OnLate()
    {
        if (Owner.Children.Count > 0)
            Follow();
    }

    private void ChooseHeight()
    {
        _isAtEdge = false;
        Follow();
        _isAtEdge =
            _facesCamera
            && _giftManager.IsRigidbodyStopYPositionAvailable
            && _mainCameraService.GetMainCamera() is { } camera
            && !IsWellSeenBehindOwner(camera);
    }

    private void Follow()
    {
        if (!_giftManager.IsRigidbodyStopYPositionAvailable)
            FollowOnStage();
        else if (!_facesCamera || _mainCameraService.GetMainCamera() is not { } camera)
            FollowInWorld(_giftManager.HostChest, _giftManager.HostAvatar.Owner.Forward);
        else if (_isAtEdge)
            PictureEdge.Hang(Owner, camera);
        else if (_giftManager.IsInRoom)
            BeforeWalls.Hang(Owner, camera.Owner.Position, _giftManager.HostChest);
        else
            FollowInWorld(_giftManager.HostAvatar.Owner.Position, camera.Owner.Position - _giftManager.HostAvatar.Owner.Position);
    }

    /// <summary>The table has the same height and direction for everybody. A game's own avatars may stand where there is none.</summary>
    private void FollowOnStage()
    {
        var place = _giftManager.GetDefaultHostAvatar().Owner.LocalPosition with { Y = 0 };
        if (Owner.LocalPosition == place && Owner.LocalRotation.IsIdentity)
            return; // writing it would move all that hangs below
        Owner.LocalPosition = place;
        Owner.LocalRotation = Quaternion.Identity;
    }

    private void FollowInWorld(Vector3 place, Vector3 forward)
    {
        Owner.LocalScale = Vector3.One;
        Owner.Position = place;
        Owner.Rotation = Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.Atan2(forward.X, forward.Z));
    }

    /// <summary>Who watches a film may have the owner behind them, or between them and the film. Then it would be out of the picture, or over the film.</summary>
    private bool IsWellSeenBehindOwner(Camera camera)
    {
        var place = camera.AreaOf(Behind, Owner);
        return camera.IsInPicture(camera.ToScreen(_giftManager.HostChest)) && !FilmsOnScreen.Find(camera).Any(film => place.Overlaps(film));
    }
}
