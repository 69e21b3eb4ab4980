namespace Tesmira.Worlds;

// Placing a camera by its parameters, in front of the stage's walls.
public sealed partial class WorldCameraManager
{
    /// <summary>Colliders with this tag stop the look-at point also when the camera is far.</summary>
    private const string AreaLimitTag = "AreaLimit";

    /// <summary>On a stage without colliders for the camera, it stays this far above the ground: from below one would see the floor's edge.</summary>
    private const float MinEyeHeight = 0.2f;

    private const float LookAtClearance = 0.1f;
    private const float CameraClearance = 0.05f;

    /// <summary>What is less wide, such as the trunk of a palm, hides nobody. Nor does what is less high.</summary>
    private const float MinThingWidth = 0.55f;
    private const float MinThingHeight = 0.3f;

    /// <summary>So near before a thing, the user would fill the picture or not be in it. It fades instead, and the camera stays where it is.</summary>
    private const float MinDistanceBeforeThing = 1.8f;

    /// <summary>The fraction of the way back out that the camera moves in each frame.</summary>
    private const float EaseOut = 0.05f;

    /// <summary>Walls pull the camera no nearer to what it looks at than this, in metres, or the user's head would fill the picture. They open instead.</summary>
    private const float MinDistanceBeforeWall = 2.6f;

    /// <summary>What the camera looks at counts as at least this far from a wall: else the camera would jump when it turns past that.</summary>
    private const float WallClearance = 0.3f;

    private readonly RayHit[] _hits = new RayHit[10];

    // Cameras that an obstacle has pulled in, and that are not yet out again, with their distances. Measured anew, from where the camera was, a distance
    // would shrink in each frame in which a carousel carries its rider towards the camera.
    private readonly Dictionary<SceneObject, float> _displaced = [];

    // In which cameras stay until they have left it: else they would jump in and out while the user walks past.
    private readonly Dictionary<SceneObject, WholeThing> _entered = [];

    /// <summary>The point that the shown camera looks at, and how far it is from there.</summary>
    private Vector3 _lookAt;
    private float _distance = float.PositiveInfinity;

    /// <summary>How far it would be if only a room's walls stopped it, and no things.</summary>
    private float _distanceBeforeWalls = float.PositiveInfinity;

    /// <summary>On whose floor the user stands or walks. Only what turns with them stops the camera.</summary>
    private WorldMovementSync? _carousel;
    private bool _enableCameraCollision;
    private float _cameraCollisionThreshold;

    /// <summary>On a carousel the camera would move in and out before each lamp that it passes. They fade instead.</summary>
    public bool PassesThroughThings { private get; set; }

    private float LowestPitch =>
        Parameter.Mode == WorldCameraMode.Tps
            ? float.RadiansToDegrees(MathF.Asin(Math.Clamp((MinEyeHeight - Parameter.LookAtOffset.Y) / Parameter.Radius, -1, 1)))
            : -90;

    /// <summary>The direction from what a third-person camera looks at to the camera.</summary>
    public static Vector3 OutwardAt(Vector2 angle) => Vector3.Transform(-Vector3.UnitZ, Rotations.FromAngles(angle.X, angle.Y, 0));

    /// <summary>An obstacle pulls the camera in at once; when it is gone, the camera eases out again.</summary>
    public void ApplyParameterToTransform(WorldCameraParameter parameter, SceneObject followTransform, SceneObject cameraTransform)
    {
        var isFps = parameter.Mode == WorldCameraMode.Fps;
        var isNear = parameter.Radius < _cameraCollisionThreshold;
        var (up, pivot) = parameter.LookAtPositionOrigin is { } origin
            ? (origin.Up, origin.Position)
            : (followTransform.Up, followTransform.Position);
        var offset = isFps ? up * parameter.LookAtOffset.Y : parameter.LookAtOffset;
        var lookAt = DisplaceLookAt(pivot + offset, pivot + up * HeadHeight, isNear);
        var outward = OutwardAt(isFps ? parameter.Angle with { X = -parameter.Angle.X } : parameter.Angle);

        var isShown = cameraTransform == CameraTransform;
        // A framed view, such as the closet's, has to stay as it is, or a sheet would lie over the shoes.
        var radius = isFps || (isShown && FramedViews > 0) ? parameter.Radius : DistanceBeforeWalls(lookAt, outward, parameter.Radius);
        var distance = FreeDistance(lookAt, outward, radius, isNear, null, out var isObstructed, out var obstacle);
        if (!isFps && EnteredBy(cameraTransform, obstacle) is { } thing)
        {
            _entered[cameraTransform] = thing;
            distance = FreeDistance(lookAt, outward, radius, isNear, thing, out isObstructed, out _);
        }
        else
            _entered.Remove(cameraTransform);
        var mayEaseOut = !isObstructed || _entered.ContainsKey(cameraTransform);
        if (mayEaseOut && _displaced.TryGetValue(cameraTransform, out var current) && distance > current + CameraClearance)
            distance = float.Lerp(current, distance, EaseOut);
        if (distance < radius)
            _displaced[cameraTransform] = distance;
        else
            _displaced.Remove(cameraTransform);

        if (isShown)
        {
            _lookAt = lookAt;
            _distance = distance;
            _distanceBeforeWalls = radius;
        }
        cameraTransform.Position = lookAt + outward * distance;
        cameraTransform.Rotation = Rotations.Look(isFps ? outward : -outward, Vector3.UnitY);
    }

    /// <summary>Call it when a camera is no longer placed here.</summary>
    public void Forget(SceneObject cameraTransform)
    {
        _displaced.Remove(cameraTransform);
        _entered.Remove(cameraTransform);
    }

    /// <summary>Does nothing without clamp data.</summary>
    public void ApplyFovAndNearClipToCamera(WorldCameraParameter parameter)
    {
        if (_clampData is not { FovClampData: var fov, NearClipClampData: var near })
            return;
        var zoom = parameter.Radius / _clampData.ZClampData.ClampMax;
        var fieldOfView = fov.Clamp(zoom * fov.ClampMax);
        var nearPlane = near.Clamp(zoom * near.ClampMax);
        if (VirtualCamera != null)
        {
            VirtualCamera.FieldOfView = fieldOfView;
            VirtualCamera.Near = nearPlane;
        }
        else
        {
            Camera.FieldOfView = fieldOfView;
            Camera.Near = nearPlane;
        }
    }

    /// <summary>How far a third-person camera is that stays in front of a room's walls where it has room.</summary>
    /// <param name="outward">To the camera.</param>
    /// <param name="radius">How far it would be without them.</param>
    public float DistanceBeforeWalls(Vector3 lookAt, Vector3 outward, float radius)
    {
        if (_clampData is not { } limits)
            return radius;
        var free = radius;
        if (outward.Z < 0)
            free = Math.Min(free, Math.Max(WallClearance, lookAt.Z - limits.MinCameraZ) / -outward.Z);
        if (outward.X != 0)
            free = Math.Min(free, Math.Max(WallClearance, limits.MaxCameraX - lookAt.X * MathF.Sign(outward.X)) / MathF.Abs(outward.X));
        return Math.Max(free, Math.Min(radius, MinDistanceBeforeWall));
    }

    /// <summary>Nearest first.</summary>
    private ReadOnlySpan<RayHit> Cast(Vector3 from, Vector3 direction, float distance, float radius, WholeThing? ignored = null)
    {
        if (!_enableCameraCollision || PassesThroughThings || distance <= 1e-5f)
            return [];
        var blocking = 0;
        var count = App.Physics.CastAll(new Ray(from, direction), _hits, distance, ClearView.ThingLayers, radius);
        foreach (var hit in _hits.AsSpan(0, count))
            if (
                !IsThin(hit.Collider)
                && (ignored is null || hit.Collider.Owner.GetAbove<WholeThing>() != ignored)
                && (_carousel == null || hit.Collider.Owner.GetAbove<WorldMovementSync>() == _carousel)
            )
                _hits[blocking++] = hit;
        return _hits.AsSpan(0, blocking);
    }

    /// <summary>The camera would move in and out at each post or rope that passes before the avatar. Low things, such as a kerb, hide nobody.</summary>
    private static bool IsThin(Collider thing)
    {
        var size = thing.Bounds.Size;
        return Math.Max(size.X, size.Z) < MinThingWidth || size.Y < MinThingHeight;
    }

    private Vector3 DisplaceLookAt(Vector3 target, Vector3 head, bool isNear)
    {
        var direction = Vector3.Normalize(target - head);
        var distance = Vector3.Distance(target, head);
        foreach (var hit in Cast(head, direction, distance, LookAtClearance))
            if (hit.Distance > 0 && (isNear || hit.Collider.Owner.Tag == AreaLimitTag))
                return head + direction * hit.Distance;
        return target;
    }

    /// <summary>A near camera stops at the first obstacle. A far one may look past obstacles, but must not end up inside the last.</summary>
    /// <param name="obstacle">Where it stops; nothing if it doesn't.</param>
    private float FreeDistance(
        Vector3 lookAt,
        Vector3 outward,
        float radius,
        bool isNear,
        WholeThing? ignored,
        out bool isObstructed,
        out RayHit obstacle
    )
    {
        var hits = Cast(lookAt, outward, radius, CameraClearance, ignored);
        isObstructed = hits.Length > 0;
        obstacle = default;
        foreach (var hit in hits)
            if (obstacle.Distance == 0 || !isNear)
                obstacle = hit;

        // Casts back from the camera: the first hit is the far side of the last obstacle, unless the camera would be inside it.
        if (!isNear && obstacle.Distance > 0)
            foreach (var back in Cast(lookAt + outward * radius, -outward, radius, CameraClearance, ignored))
                if (back.Distance > 0)
                {
                    if (obstacle.Distance < radius - back.Distance)
                        obstacle = default;
                    break;
                }
        return obstacle.Distance == 0 ? radius : obstacle.Distance * 0.99f;
    }

    private WholeThing? EnteredBy(SceneObject camera, RayHit obstacle)
    {
        var thing = obstacle.Distance > 0 ? obstacle.Collider.Owner.GetAbove<WholeThing>() : null;
        return obstacle.Distance < MinDistanceBeforeThing || thing == _entered.GetValueOrDefault(camera) ? thing : null;
    }
}
