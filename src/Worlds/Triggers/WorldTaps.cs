namespace Tesmira.Worlds;

/// <summary>The user's taps on the seats of a world. A tap on somebody who stands is meant for no seat behind or beside them.</summary>
public sealed class WorldTaps(AvatarGesture gesture, WorldCameraManager cameras)
{
    private const uint Tappable = 1u << LayerValue.MultiGameLayer | 1u << LayerValue.WorldLayer;

    private bool _isOnPerson;

    /// <summary>In pixels: the tap itself, and then points around it until something handles one.</summary>
    public Observable<Vector2> OnSeats =>
        gesture.RawScreenTapEvent.Do(point => _isOnPerson = HitsPerson(point)).Merge(gesture.NearScreenTapEvent).Where(_ => !_isOnPerson);

    private bool HitsPerson(Vector2 point) =>
        App.Physics.Cast(cameras.Camera.RayThrough(point), out var hit, layerSet: Tappable)
        && hit.Collider.Owner.Get<WorldPlayer>() is { RidableItem: null };
}
