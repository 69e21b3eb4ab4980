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

    /// <summary>In a room, what hangs there for a day isn't at the edge of the picture for longer than this.</summary>
    private const float SecondsAtEdge = 20;

    private const float SecondsToAppear = 0.4f;

    /// <summary>
    /// Only matters in worlds: whether it stands on the ground there and faces the camera, as the stage does. Else it turns with the owner and is as far
    /// below their chest as the ground is below the table.
    /// </summary>
    [Authored]
    private readonly bool _facesCamera;

    [Inject]
    private readonly MainCameraService _mainCameraService;

    private readonly SerialDisposable _whenOwnerRests = new();
    private GiftManager _giftManager = null!;
    private double _takenAt;

    /// <summary>Where the owner's chest was when what hangs behind them found its place. In a room it stays there, like a real thing.</summary>
    private Vector3? _chestWas;

    /// <summary>Whether what hangs behind the owner is at the upper edge of the user's picture instead.</summary>
    public bool IsAtEdge { get; private set; }

    /// <param name="thing">What goes along from now on.</param>
    /// <param name="keep">Local if its place is counted from the owner, World if it is there already.</param>
    public void Take(SceneObject thing, Keep keep)
    {
        if (Owner.Children.Count == 0 || !_giftManager.IsInRoom)
            _chestWas = null;
        if (_chestWas == null)
            ChooseHeight();
        thing.SetParent(Owner, keep);
        _takenAt = App.Time.Now;
        // What comes into a world with the owner does so before the view has found them.
        if (_facesCamera)
            _whenOwnerRests.Disposable = _giftManager.OwnerRests.Where(_ => Owner.Children.Count > 0).Subscribe(_ => FindPlace());
    }

    protected override void OnCreate()
    {
        _giftManager = Owner.GetAbove<GiftManager>()!;
        _whenOwnerRests.AddTo(this);
    }

    protected override void OnLate()
    {
        if (Owner.Children.Count > 0)
            Follow();
    }

    private void FindPlace()
    {
        if (_chestWas is { } former && (!_giftManager.IsInRoom || (IsStillThere(former) && IsBehindOwner())))
            return;
        var isMoving = _chestWas != null;
        _chestWas = null;
        ChooseHeight();
        if (IsAtEdge)
            return;
        _chestWas = _giftManager.HostChest;
        if (!isMoving)
            return;
        var size = Owner.LocalScale;
        Owner.LocalScale = Vector3.Zero;
        Owner.ScaleTo(size, SecondsToAppear);
    }

    private void ChooseHeight()
    {
        IsAtEdge = false;
        Follow();
        IsAtEdge =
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
            FollowInWorld(_giftManager.HostChest - GiftManager.SpineHeight * Vector3.UnitY, _giftManager.HostAvatar.Owner.Forward);
        else if (IsAtEdge)
        {
            PictureEdge.Hang(Owner, camera);
            if (_giftManager.IsInRoom && App.Time.Now - _takenAt > SecondsAtEdge)
                Owner.LocalScale = Vector3.Zero;
        }
        else if (!_giftManager.IsInRoom)
            FollowInWorld(_giftManager.HostAvatar.Owner.Position, camera.Owner.Position - _giftManager.HostAvatar.Owner.Position);
        else if (_chestWas == null)
            BeforeWalls.Hang(Owner, camera.Owner.Position, _giftManager.HostChest);
    }

    /// <summary>The table has the same height and direction for everybody.</summary>
    private void FollowOnStage()
    {
        var place = Vector3.Transform(_giftManager.HostOnStage.Owner.Position, Owner.Parent!.WorldToLocal) with { Y = 0 };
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

    private bool IsStillThere(Vector3 chest) => Vector3.Distance(chest, _giftManager.HostChest) < PeopleAroundOwner.MaxDistance;

    /// <summary>Not when the view has turned until it is before them.</summary>
    private bool IsBehindOwner() =>
        _mainCameraService.GetMainCamera() is not { } camera
        || camera.ToScreen(Vector3.Transform(Behind[0], Owner.LocalToWorld)).Z > camera.ToScreen(_giftManager.HostChest).Z;

    /// <summary>Who watches a film may have the owner behind them, or between them and the film. Then it would be out of the picture, or over the film.</summary>
    private bool IsWellSeenBehindOwner(Camera camera)
    {
        var place = camera.AreaOf(Behind, Owner);
        return camera.IsInPicture(camera.ToScreen(_giftManager.HostChest)) && !FilmsOnScreen.Find(camera).Any(film => place.Overlaps(film));
    }
}
