namespace Tesmira.Avatars;

/// <summary>A bone that swings: its tip is drawn back to where it rests, but lags behind and overshoots.</summary>
public sealed class SpringBone
{
    /// <summary><see cref="DragForce"/> is given for a sixtieth of a second.</summary>
    private const float DragStepsPerSecond = 60;

    /// <summary>A tip this many metres away from where it rests shows that the character was put elsewhere. The bone ignores that move.</summary>
    private const float Jump = 1;

    /// <summary>
    /// How much of the body's way a skirt makes with it. All that it lags behind, while one runs, it is thrown up when one stops.
    /// </summary>
    private const float SkirtCarried = 0.85f;

    /// <summary>
    /// How quickly a tip falls behind the body at most, in metres a second. A pose can jump further than a bone is long, as when a camera first sees
    /// the user or a frame is late, and hair that stayed behind would fold up.
    /// </summary>
    private const float MaxLagSpeed = 1;

    private readonly Vector3 _tipPosition;
    private readonly Vector3 _restDirection;
    private readonly Quaternion _restRotation;
    private readonly Quaternion _toUprightBone;
    private Vector3 _origin;
    private Vector3 _tip;
    private Vector3 _velocity;

    /// <summary>How near it is to a limit, from 0 at rest to 1.</summary>
    private float _strain;

    /// <summary>Takes the current pose for the one in which it rests, with the character upright.</summary>
    /// <param name="tipPosition">Where it ends, in its own frame.</param>
    public SpringBone(SceneObject bone, Vector3 tipPosition)
    {
        Bone = bone;
        RestPosition = bone.LocalPosition;
        _restRotation = bone.LocalRotation;
        _toUprightBone = Quaternion.Inverse(bone.Rotation);
        _tipPosition = tipPosition;
        _restDirection = Vector3.Normalize(tipPosition);
        Reset();
    }

    public SceneObject Bone { get; }

    internal Vector3 RestPosition { get; }
    internal Quaternion RestRotation => _restRotation;

    /// <summary>How strongly the tip is drawn back, for each metre that it is away.</summary>
    public float StiffnessForce { get; set; }

    /// <summary>Stiffness that is added as it nears its limits, so that it does not hit them hard.</summary>
    public float AngularStiffness { get; set; }

    /// <summary>What part of its speed it loses in a sixtieth of a second.</summary>
    public float DragForce { get; set; }

    /// <summary>A constant pull, such as gravity, in world space.</summary>
    public Vector3 SpringForce { get; set; }

    /// <summary>
    /// Moves by the rules of VRM files: <see cref="SpringForce"/> always counts, and drag only reduces the speed from before the step. Our own
    /// bones are modelled as that force bends them, so it counts only while the body leans.
    /// </summary>
    public bool IsVrm { get; init; }

    /// <summary>How far it turns about its own axes, in degrees. Null lets it turn freely.</summary>
    public (float Min, float Max)? YAngleLimits { get; set; }

    public (float Min, float Max)? ZAngleLimits { get; set; }

    /// <summary>How thick it is where it meets colliders.</summary>
    public float Radius { get; set; }
    public IReadOnlyList<SpringCollider> Colliders { get; set; } = [];

    /// <summary>To its tip, in its own frame.</summary>
    internal float Length => _tipPosition.Length();

    /// <summary>For a skirt, the legs around which it hangs.</summary>
    internal LegPair? Legs { get; init; }

    /// <summary>The one on which it hangs.</summary>
    internal SpringBone? Above { get; init; }

    /// <summary>How firmly something holds it, from 0 to 1: in a lap, a skirt doesn't swing.</summary>
    internal float Hold => Legs?.Hold ?? Above?.Hold ?? 0;

    /// <summary>Makes it hang still in the current pose.</summary>
    public void Reset()
    {
        _origin = Bone.Position;
        _tip = Vector3.Transform(_tipPosition, Bone.LocalToWorld);
        _velocity = default;
    }

    /// <param name="seconds">0 only lets it follow the body.</param>
    internal void Step(float seconds, float groundHeight)
    {
        var parentRotation = Bone.Parent is { } parent ? parent.Rotation : Quaternion.Identity;
        var rest = Legs?.Place() ?? parentRotation * _restRotation;
        var origin = Bone.Position;
        var length = Vector3.Distance(origin, Vector3.Transform(_tipPosition, Bone.LocalToWorld));
        var restDirection = Vector3.Transform(_restDirection, rest);
        var target = origin + restDirection * length;
        if (Vector3.DistanceSquared(_tip, target) > Jump * Jump)
        {
            _tip = target;
            _velocity = default;
        }
        else
        {
            _tip += CarriedWay(origin - _origin, seconds);
        }
        _origin = origin;

        var kept = MathF.Pow(1 - DragForce, seconds * DragStepsPerSecond);
        _velocity = IsVrm
            ? _velocity * kept + (StiffnessForce * (target - origin) + SpringForce) * seconds
            : OwnVelocity(target, rest, kept, seconds);
        var next = _tip + _velocity * seconds;
        for (var i = 0; i < Colliders.Count; i++)
            next = Colliders[i].PushOut(next, Radius);
        next.Y = Math.Max(next.Y, groundHeight + Radius);
        next = Vector3.Lerp(next, target, Hold);

        var direction = Limited(Vector3.Normalize(next - origin), rest);
        next = origin + direction * length;
        if (seconds > 0)
            _velocity = (next - _tip) / seconds;
        _tip = next;
        Bone.LocalRotation = Quaternion.Inverse(parentRotation) * Rotations.Between(restDirection, direction) * rest;
    }

    /// <summary>The part of the body's way that the tip makes with it.</summary>
    private Vector3 CarriedWay(Vector3 way, float seconds)
    {
        var lag = Legs != null ? 1 - SkirtCarried : 1;
        var length = way.Length();
        if (length * lag > MaxLagSpeed * seconds)
            lag = MaxLagSpeed * seconds / length;
        return way * (1 - lag);
    }

    private Vector3 OwnVelocity(Vector3 target, Quaternion rest, float kept, float seconds)
    {
        // The shape at rest already shows a part of the force, which is taken off. Bones that SpringBoneUtil has stiffened feel all of it.
        var isStiffened = DragForce >= 1;
        var pull = isStiffened ? SpringForce : SpringForce - Vector3.Transform(Vector3.Transform(SpringForce, _toUprightBone), rest);
        var push = ((StiffnessForce + AngularStiffness * _strain) * (target - _tip) + pull) * seconds;
        // Full drag forgets all speed, but the forces of this step still move it.
        return isStiffened ? push / 2 : (_velocity + push) * kept;
    }

    /// <summary>The nearest direction to which it may turn. At rest the bones of our characters point along -X.</summary>
    private Vector3 Limited(Vector3 direction, Quaternion rest)
    {
        if (YAngleLimits is not { } y || ZAngleLimits is not { } z)
            return direction;
        var local = Vector3.Transform(direction, Quaternion.Inverse(rest));
        var aboutY = Clamp(MathF.Atan2(local.Z, -local.X), y);
        var aboutZ = Clamp(MathF.Asin(Math.Clamp(-local.Y, -1, 1)), z);
        _strain = Math.Max(Strain(aboutY, y), Strain(aboutZ, z));
        var flat = MathF.Cos(aboutZ);
        local = new Vector3(-flat * MathF.Cos(aboutY), -MathF.Sin(aboutZ), flat * MathF.Sin(aboutY));
        return Vector3.Transform(local, rest);
    }

    private static float Strain(float angle, (float Min, float Max) limits) =>
        (angle < 0 ? limits.Min : limits.Max) is not 0 and var limit ? Math.Clamp(float.RadiansToDegrees(angle) / limit, 0, 1) : 0;

    private static float Clamp(float angle, (float Min, float Max) limits) =>
        Math.Clamp(angle, float.DegreesToRadians(limits.Min), float.DegreesToRadians(limits.Max));
}
