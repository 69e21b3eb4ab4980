namespace Tesmira.Worlds;

/// <summary>The user's taps on the things of a world. A tap on somebody who stands is meant for nothing behind or beside them.</summary>
public sealed class WorldTaps(AvatarGesture gesture, WorldCameraManager cameras, LiveClosetStatus closet)
{
    private const uint Tappable = 1u << LayerValue.MultiGameLayer | 1u << LayerValue.WorldLayer;

    /// <summary>As wide as a body looks. The capsule with which players collide is wider, and would cover what is seen beside them.</summary>
    private const float BodyRadius = 0.16f;

    private bool _isOnPerson;

    /// <summary>The closet or a gacha lies over the world.</summary>
    private bool IsCovered => closet.IsOpen.Value || closet.IsGachaOpen.Value || closet.IsFurnitureGachaOpen.Value;

    /// <summary>In pixels: the tap itself, and then points around it until something handles one.</summary>
    public Observable<Vector2> OnThings =>
        gesture
            .RawScreenTapEvent.Do(point => _isOnPerson = HitsPerson(point))
            .Merge(gesture.NearScreenTapEvent)
            .Where(_ => !_isOnPerson && !IsCovered);

    private bool HitsPerson(Vector2 point)
    {
        var ray = cameras.Camera.RayThrough(point);
        return App.Physics.Cast(ray, out var hit, layerSet: Tappable)
            && hit.Collider.Owner.Get<WorldPlayer>() is { RidableItem: null } player
            && DistanceAside(ray, player.Owner.Position) < BodyRadius;
    }

    private static float DistanceAside(Ray ray, Vector3 position)
    {
        var side = Vector3.Normalize(Vector3.Cross(ray.Direction, Vector3.UnitY));
        return MathF.Abs(Vector3.Dot(position - ray.Origin, side));
    }
}
