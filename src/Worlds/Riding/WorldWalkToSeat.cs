namespace Tesmira.Worlds;

/// <summary>A tap on a free seat leads the user's avatar there, and it sits down. Moving the joystick cancels that.</summary>
public sealed class WorldWalkToSeat(WorldPlayer player, WorldRidableItemManager items)
{
    /// <summary>This and the next: from the position of the feet to the middle of the seat.</summary>
    private const float SeatHeight = 0.45f;
    private const float SeatDepth = 0.3f;

    /// <summary>A tap must hit within this distance of the seat's middle, and at least this high above the floor.</summary>
    private const float SeatRadius = 0.65f;
    private const float MinTapHeight = 0.12f;
    private const float MaxWalkDistance = 12;
    private const float ArrivalDistance = 0.3f;

    /// <summary>If blocked, for example by a table or the seat's back, it sits down from up to this distance, else it gives up.</summary>
    private const float Reach = 1.6f;

    /// <summary>An avatar that gets no nearer for this long is blocked by something.</summary>
    private const float BlockedTimeoutSeconds = 0.4f;

    private WorldRidableItem? _seat;
    private float _nearest;
    private double _nearestSince;

    /// <summary>Returns false if the ray hits no free seat, or an object that reacts to taps itself.</summary>
    public bool TryBegin(Ray ray)
    {
        if (
            player.IsLockInput.Value
            || !App.Physics.Cast(ray, out var hit, layerSet: 1u << LayerValue.MultiGameLayer)
            || hit.Collider.Owner.GetAbove<WorldActionDispatcher>() is not null
            || items.FindFreeItems().MinBy(seat => DistanceTo(seat, hit.Point)) is not { } nearest
            || !IsTapOnSeat(nearest, hit.Point)
        )
            return false;
        _seat = nearest;
        _nearest = float.MaxValue;
        return true;
    }

    /// <summary>Returns the direction in which to move the avatar: that of the joystick, or the way to the seat.</summary>
    public Vector2 GetDirection(Vector2 stick)
    {
        if (_seat == null || stick != Vector2.Zero || player.IsLockInput.Value || _seat.IsLocking.CurrentValue)
        {
            _seat = null;
            return stick;
        }
        if (player.RidableItem != null)
        {
            // Repeated in each frame, because the request is ignored while the avatar is still getting on.
            items.RequestGetOff(immediate: false);
            return Vector2.Zero;
        }
        var offset = OffsetTo(_seat);
        var distance = offset.Length();
        if (distance < _nearest - 0.05f)
        {
            _nearest = distance;
            _nearestSince = App.Time.Now;
        }
        var isStopped = App.Time.Now - _nearestSince > BlockedTimeoutSeconds;
        if (distance > ArrivalDistance && !isStopped)
            return offset / distance * (distance > 0.8f ? 1 : 0.6f);
        if (distance < Reach)
            items.RequestRide(_seat);
        _seat = null;
        return Vector2.Zero;
    }

    private static float DistanceTo(WorldRidableItem seat, Vector3 point) =>
        Vector3.Distance(seat.TargetPoint.Position + Vector3.UnitY * SeatHeight - seat.TargetPoint.Forward * SeatDepth, point);

    private bool IsTapOnSeat(WorldRidableItem seat, Vector3 point) =>
        DistanceTo(seat, point) < SeatRadius && point.Y > seat.TargetPoint.Position.Y + MinTapHeight && OffsetTo(seat).Length() < MaxWalkDistance;

    private Vector2 OffsetTo(WorldRidableItem seat)
    {
        var offset = seat.TargetPoint.Position - player.Owner.Position;
        return new(offset.X, offset.Z);
    }
}
