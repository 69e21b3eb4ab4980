namespace Tesmira.Features;

/// <summary>
/// Follows the live's owner: on the stage, where they make room for guests, and through a world, on a swing as well as on foot. The gifts that stay with
/// the owner hang below it, so that nobody walks or swings through them. Viewers get their poses relative to it, and see them beside the owner wherever the
/// owner is on their own device.
/// </summary>
public sealed class GiftAnchor : Component
{
    /// <summary>Above the feet of an owner who stands.</summary>
    private const float ChestHeight = 1.04f;

    /// <summary>This and the next: how far behind the owner's chest their hair ends, and a scroll hangs.</summary>
    private const float BodyDepth = 0.15f;
    private const float NearestBehind = 2.05f;

    /// <summary>Which part of the way from the owner to a wall it goes.</summary>
    private const float BeforeWall = 0.9f;

    private const uint Obstacles = 1u << LayerValue.MultiGameLayer | 1u << LayerValue.WorldStageLayer;

    /// <summary>Where the top of a rainbow is at the picture's upper edge, below the live's title; its width there, as a part of the picture's shorter side.</summary>
    private const float EdgeHeight = 0.85f;
    private const float EdgeWidth = 0.36f;

    /// <summary>In metres from the camera, before all that stands in a world.</summary>
    private const float EdgeDistance = 1;

    /// <summary>Flat, or a scroll would be seen higher than a rainbow, which is further behind.</summary>
    private const float EdgeDepth = 0.1f;

    /// <summary>The top and both ends of the largest thing that hangs behind the owner, a rainbow.</summary>
    private static readonly Vector3[] Behind = [new(0, 2.6f, -2.2f), new(1.2f, 1.5f, -2.2f), new(-1.2f, 1.5f, -2.2f)];

    /// <summary>The corners of the quad that shows it.</summary>
    private static readonly Vector3[] Film = [new(-0.5f, -0.5f, 0), new(-0.5f, 0.5f, 0), new(0.5f, -0.5f, 0), new(0.5f, 0.5f, 0)];

    /// <summary>
    /// Only matters in worlds: whether it stands on the ground there and faces the camera, as the stage does. Else it is at the owner's chest and turns
    /// with the owner.
    /// </summary>
    [Authored]
    private readonly bool _facesCamera;

    [Inject]
    private readonly MainCameraService _mainCameraService;

    private GiftManager _giftManager = null!;

    /// <summary>Whether what hangs behind the owner is at the upper edge of the user's picture instead.</summary>
    private bool _isAtEdge;

    /// <param name="thing">What goes along from now on.</param>
    /// <param name="keep">Local if its place is counted from the owner, World if it is there already.</param>
    public void Take(SceneObject thing, Keep keep)
    {
        _isAtEdge = false;
        Follow();
        _isAtEdge =
            _facesCamera
            && _giftManager.IsRigidbodyStopYPositionAvailable
            && _mainCameraService.GetMainCamera() is { } camera
            && !IsWellSeenBehindOwner(camera);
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
        if (_isAtEdge && _mainCameraService.GetMainCamera() is { } eye)
        {
            HangAtEdge(eye);
            return;
        }
        if (_facesCamera && _giftManager.IsInRoom && _mainCameraService.GetMainCamera() is { } roomCamera)
        {
            StandBeforeWalls(roomCamera.Owner.Position);
            return;
        }
        Owner.LocalScale = Vector3.One;
        var host = _giftManager.HostAvatar.Owner;
        Owner.Position = _facesCamera ? host.Position : _giftManager.HostChest;
        var forward = _facesCamera && _mainCameraService.GetMainCamera() is { } camera ? camera.Owner.Position - host.Position : host.Forward;
        Owner.Rotation = Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.Atan2(forward.X, forward.Z));
    }

    /// <summary>Who watches a film may have the owner behind them, or between them and the film. Then it would be out of the picture, or over the film.</summary>
    private bool IsWellSeenBehindOwner(Camera camera)
    {
        var place = AreaOf(Behind, Owner, camera);
        return camera.IsInPicture(camera.ToScreen(_giftManager.HostChest))
            && !App
                .Scene.GetAll<MediaOutput>()
                .Any(film => camera.ToScreen(film.Owner.Position).Z > 0 && place.Overlaps(AreaOf(Film, film.Owner, camera)));
    }

    private static Rect AreaOf(Vector3[] points, SceneObject thing, Camera camera)
    {
        var seen = Array.ConvertAll(points, point => camera.ToScreen(Vector3.Transform(point, thing.LocalToWorld)).AsVector2());
        var min = seen.Aggregate(Vector2.Min);
        var size = seen.Aggregate(Vector2.Max) - min;
        return new(min.X, min.Y, size.X, size.Y);
    }

    private void HangAtEdge(Camera camera)
    {
        var size = camera.PixelSize;
        var top = camera.ToWorld(new(size.X / 2, EdgeHeight * size.Y, EdgeDistance));
        var side = camera.ToWorld(new(size.X / 2 + EdgeWidth / 2 * Math.Min(size.X, size.Y), EdgeHeight * size.Y, EdgeDistance));
        var scale = Vector3.Distance(top, side) / Behind[1].X;
        Owner.Rotation = Rotations.Look(-camera.Owner.Forward, camera.Owner.Up);
        Owner.Position = top - Vector3.Transform(scale * Behind[0] with { Z = EdgeDepth * Behind[0].Z }, Owner.Rotation);
        Owner.LocalScale = new(scale, scale, scale * EdgeDepth);
    }

    /// <summary>
    /// In a room the camera may look down on an owner who sits, and there is a wall or a shelf behind them. What hangs there is seen above them all the
    /// same: it comes nearer to the camera, and is so much smaller that it looks as large.
    /// </summary>
    private void StandBeforeWalls(Vector3 eye)
    {
        var chest = _giftManager.HostChest;
        var rotation = Rotations.Look(eye - chest, Vector3.UnitY);
        var feet = chest - Vector3.Transform(ChestHeight * Vector3.UnitY, rotation);
        var distance = Vector3.Distance(eye, chest);
        var pastOwner = (distance + BodyDepth) / (distance + NearestBehind);
        var scale = Behind.Min(point => FreeWay(eye, feet + Vector3.Transform(point, rotation), pastOwner));
        Owner.Position = Vector3.Lerp(eye, feet, scale);
        Owner.Rotation = rotation;
        Owner.LocalScale = new(scale);
    }

    /// <summary>Which part of the way from the eye to the goal is free, beyond the part that leads past the owner: the camera may look in through a wall.</summary>
    private static float FreeWay(Vector3 eye, Vector3 goal, float pastOwner)
    {
        var start = Vector3.Lerp(eye, goal, pastOwner);
        var way = goal - start;
        var isFree = !App.Physics.Cast(new(start, Vector3.Normalize(way)), out var hit, way.Length(), Obstacles);
        return isFree ? 1 : pastOwner + (1 - pastOwner) * BeforeWall * hit.Distance / way.Length();
    }
}
