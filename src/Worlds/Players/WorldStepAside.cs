namespace Tesmira.Worlds;

/// <summary>
/// Players don't collide, or a friend could block the way. Instead, each device leads its own user's avatar around the others, and aside where two have
/// stopped inside one another, as at a spawn point that belonged to somebody whose avatar appears only now. Before a photo camera each has a place.
/// </summary>
public sealed class WorldStepAside(SimpleWorldAvatarContext avatar, WorldAvatarManager avatars, WorldCameraManager cameras)
{
    /// <summary>Avatars whose centres are closer than this stand inside one another.</summary>
    private const float BodyWidth = 0.45f;

    /// <summary>In radians, beside the straight way out. That one has no end in the middle of a row: it leads to the next one, and back.</summary>
    private const float Sideways = 0.5f;

    /// <summary>In radians from one member's direction to the next one's, where several stand in the very same place.</summary>
    private const float FanAngle = 2.4f;

    private const float Speed = 0.5f;

    /// <summary>As near as this to the place for a photo is good enough.</summary>
    private const float PosingDistance = 0.08f;

    /// <summary>The rate, per second, at which somebody turns to the photo camera.</summary>
    private const float TurnRate = 8;

    /// <summary>Whoever walks towards somebody begins to turn aside at this distance, and passes at half of it.</summary>
    private const float Foresight = 1.6f;

    /// <summary>Others are seen this much later than on their own device. Two who run towards each other get almost two metres nearer meanwhile.</summary>
    private const float SecondsLate = 0.3f;
    private const float SecondsBetweenLooks = 0.25f;

    /// <summary>A little less than the body's, so that a wall which it touches is still before it.</summary>
    private const float BodyRadius = 0.2f;

    private readonly FreePlaces _places = new();
    private Vector2 _direction;
    private float _yaw;
    private double _nextLook;

    /// <summary>Whether the avatar is on its way out of another.</summary>
    public bool IsStepping => _direction != Vector2.Zero;

    /// <summary>Returns the direction in which to move the avatar: that which the user has chosen, but around the others, or the way out of one.</summary>
    public Vector2 GetDirection(Vector2 chosen)
    {
        if (chosen != Vector2.Zero || avatar.WorldPlayer.IsLockInput.Value || avatar.WorldPlayer.RidableItem != null)
        {
            _direction = Vector2.Zero;
            return avatar.WorldPlayer.RidableItem == null ? LeadAround(chosen) : chosen;
        }
        // The closet turns the avatar to its own camera.
        if (avatar.WorldPlayer.PhotoPose is { } pose && cameras.FramedViews == 0)
            return Pose(pose.Place, pose.Camera);
        var wasStepping = IsStepping;
        if (!wasStepping && App.Time.Now < _nextLook)
            return Vector2.Zero;
        _nextLook = App.Time.Now + SecondsBetweenLooks;
        if (!wasStepping)
            _yaw = avatar.Root.Angles.Y;
        _direction = FindWayOut(wasStepping);
        if (wasStepping && _direction == Vector2.Zero)
            avatar.TurnTo(_yaw);
        return _direction;
    }

    private Vector2 Pose(Vector3 place, SceneObject photoCamera)
    {
        var way = new Vector2(place.X - avatar.Root.Position.X, place.Z - avatar.Root.Position.Z);
        if (way.Length() > PosingDistance)
            return Speed * Vector2.Normalize(way);
        var turn = Rotations.Difference(avatar.Root.Angles.Y, avatar.YawTo(photoCamera));
        avatar.Root.Angles += turn * Math.Min(1, TurnRate * App.Time.Delta) * Vector3.UnitY;
        return Vector2.Zero;
    }

    private Vector2 LeadAround(Vector2 chosen)
    {
        foreach (var other in avatars.EnumerateAvatars())
        {
            if (other == avatar || !other.Root.Active || other.WorldPlayer.RidableItem != null)
                continue;
            var way = other.Root.Position - avatar.Root.Position;
            var velocity = other.WorldPlayer.Rigidbody.Velocity with { Y = 0 };
            if (chosen.X * velocity.X + chosen.Y * velocity.Z < 0)
                way += SecondsLate * velocity;
            var distance = new Vector2(way.X, way.Z).Length();
            if (way.Length() > Foresight || distance < 0.01f || chosen.X * way.X + chosen.Y * way.Z <= 0)
                continue;
            // Two who meet head-on both keep to the right.
            var side = chosen.X * way.Z - chosen.Y * way.X < 0 ? -1 : 1;
            var past = side * chosen.Length() / distance * new Vector2(way.Z, -way.X);
            var beside = avatar.Root.Position + BodyWidth * Vector3.Normalize(new(past.X, 0, past.Y));
            // Where a fire, a wall or a plate leaves no room beside them, the way leads through them.
            if (!_places.IsOpen(avatar.Root.Position, beside, BodyRadius) || _places.CrossesPlate(avatar.Root.Position, beside))
                continue;
            // Never quite sideways, so that nobody can keep others off a gate or a plate.
            chosen = chosen.Length() * Vector2.Normalize(Vector2.Lerp(past, chosen, distance / Foresight));
        }
        return chosen;
    }

    private Vector2 FindWayOut(bool isStepping)
    {
        foreach (var other in avatars.EnumerateAvatars())
        {
            // Whoever sits can't step aside. One stands on their knees, or they swing and come through whoever stands before them.
            var seat = other.WorldPlayer.RidableItem;
            if (other == avatar || !other.Root.Active || !(isStepping || (avatar.StandsStill && (seat != null || other.StandsStill))))
                continue;
            // Whoever came first stays: a newcomer appears at the entrance only for a moment.
            if (!isStepping && seat == null && avatar.Member.MemberId < other.Member.MemberId)
                continue;
            var way = avatar.Root.Position - other.Root.Position;
            // Whoever has begun to step aside goes on until there is room.
            if (way.Length() > (isStepping ? FreePlaces.Clearance : BodyWidth))
                continue;
            // To the sides of a seat that doesn't swing, friends may sit, too.
            if (seat is { FixCamera: false })
                return StepForward(seat.TargetPoint.Forward);
            var along = new Vector2(way.X, way.Z);
            var angle = along.Length() > 0.01f ? MathF.Atan2(along.Y, along.X) + Sideways : avatar.Member.MemberId * FanAngle;
            return Speed * new Vector2(MathF.Cos(angle), MathF.Sin(angle));
        }
        return Vector2.Zero;
    }

    /// <summary>Not against a table before the seat.</summary>
    private Vector2 StepForward(Vector3 forward) =>
        _places.IsOpen(avatar.Root.Position, avatar.Root.Position + BodyWidth * forward, BodyRadius)
            ? Speed * Vector2.Normalize(new(forward.X, forward.Z))
            : Vector2.Zero;
}
