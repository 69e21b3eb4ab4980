namespace Tesmira.Worlds;

/// <summary>
/// The user's taps on the things of a world. A tap on somebody who stands is meant for nothing behind or beside them. The back of the user's own
/// avatar is no target: it hides what lies straight ahead. Nor does anybody hide an arrow, or what that stands right at.
/// </summary>
public sealed class WorldTaps(AvatarGesture gesture, WorldCameraManager cameras, LiveClosetStatus closet, ShortsCameraService shortsCamera)
{
    private const uint Tappable = 1u << LayerValue.MultiGameLayer | 1u << LayerValue.WorldLayer;

    /// <summary>As wide as a body looks. The capsule with which players collide is wider, and would cover what is seen beside them.</summary>
    private const float BodyRadius = 0.16f;

    private readonly RayHit[] _hits = new RayHit[8];
    private WorldPlayer? _person;

    /// <summary>In pixels: the tap itself, and then points around it until something handles one.</summary>
    public Observable<Vector2> OnThings =>
        gesture
            .RawScreenTapEvent.Do(point => _person = FindPerson(point))
            .Merge(gesture.NearScreenTapEvent)
            .Where(_ => _person == null && IsWorldOpen);

    /// <summary>Friends who stand.</summary>
    public Observable<WorldPlayer> OnFriends =>
        gesture.RawScreenTapEvent.Where(_ => IsWorldOpen).Select(FindPerson).Where(static person => person is { IsMyAvatar: false })!;

    /// <summary>Nothing has handled the tap: it was on the sky, for example, or on the user themselves.</summary>
    public Observable<Vector2> OnNothing => gesture.ScreenTapEvent.Where(_ => !closet.HasOpenPanel);

    /// <summary>Whoever takes photos and misses a button must not walk out of the picture.</summary>
    private bool IsWorldOpen => !closet.HasOpenPanel && !shortsCamera.EnableShortsCamera.Value;

    private WorldPlayer? FindPerson(Vector2 point)
    {
        if (Waypoint.FindTargetAt(point) != null)
            return null;
        var ray = cameras.RayOfTap(point);
        foreach (var hit in _hits.AsSpan(0, App.Physics.CastAll(ray, _hits, layerSet: Tappable)))
        {
            var player = hit.Collider.Owner.Get<WorldPlayer>();
            if (player is not { IsMyAvatar: true } || Vector3.Dot(player.Owner.Forward, ray.Direction) < 0)
                return player is { RidableItem: null } && DistanceAside(ray, player.Owner.Position) < BodyRadius ? player : null;
        }
        return null;
    }

    private static float DistanceAside(Ray ray, Vector3 position)
    {
        var side = Vector3.Normalize(Vector3.Cross(ray.Direction, Vector3.UnitY));
        return MathF.Abs(Vector3.Dot(position - ray.Origin, side));
    }
}
