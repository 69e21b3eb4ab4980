namespace Tesmira.Worlds;

/// <summary>Finds where somebody can stand beside another player: on the same floor, in nothing, in nobody, and in no gate.</summary>
public sealed class FreePlaces
{
    /// <summary>The distance to the next player at which the arms stay apart.</summary>
    public const float Clearance = 0.7f;

    private const float BodyRadius = 0.35f;

    /// <summary>From the feet to the middle of a body, above steps and rugs.</summary>
    private const float BodyHeight = 0.9f;

    /// <summary>Whoever is led cuts corners, and a plate is soon touched.</summary>
    private const float PlateClearance = 0.5f;

    /// <summary>How much higher or lower the floor may be.</summary>
    private const float MaxStep = 0.4f;
    private const uint Solid = WorldLayerMask.PlayerCollisionLayerMask | 1u << LayerValue.IgnoreRaycastLayer;

    /// <summary>From the friend, along their right and their forward; the best first.</summary>
    private static readonly Vector2[] Offsets =
    [
        new(0.9f, 0),
        new(-0.9f, 0),
        new(1.3f, 0.2f),
        new(-1.3f, 0.2f),
        new(0.9f, 0.9f),
        new(-0.9f, 0.9f),
        new(1.8f, 0.4f),
        new(-1.8f, 0.4f),
        new(0, 1.4f),
        new(0, 2.2f),
    ];

    private readonly Collider[] _touched = new Collider[16];
    private readonly RayHit[] _hits = new RayHit[16];

    /// <summary>Null if there is none.</summary>
    /// <param name="extras">Who else stands there without being a player.</param>
    public Vector3? FindBeside(SceneObject friend, SceneObject mine, IEnumerable<SceneObject>? extras = null)
    {
        var players = App.Scene.GetAll<WorldPlayer>().Select(static player => player.Owner);
        var others = players.Concat(extras ?? []).Where(player => player != mine).ToList();
        foreach (var offset in Offsets)
        {
            var place = friend.Position + offset.X * friend.Right + offset.Y * friend.Forward;
            if (FindRoom(place) is { } free && !IsOnPlate(free) && IsOpen(friend.Position, free) && IsClearOf(others, free))
                return free;
        }
        return null;
    }

    /// <summary>Whether none of them stands there.</summary>
    public static bool IsClearOf(IEnumerable<SceneObject> others, Vector3 place) =>
        others.All(other => Vector3.Distance(other.Position, place) > Clearance);

    /// <summary>The place on its floor, or null where a body would touch something.</summary>
    /// <param name="place">Near the floor.</param>
    /// <param name="radius">Whoever only walks past needs less room than who stays.</param>
    /// <param name="height">From the feet to the middle of that room.</param>
    public Vector3? FindRoom(Vector3 place, float radius = BodyRadius, float height = BodyHeight)
    {
        if (FindFloor(place) is not { } floor)
            return null;
        place.Y = floor;
        return IsFree(place + height * Vector3.UnitY, radius) ? place : null;
    }

    /// <summary>No wall or fence stands between the two.</summary>
    /// <param name="radius">Of a body that walks there.</param>
    /// <param name="height">From its feet to its middle.</param>
    public bool IsOpen(Vector3 from, Vector3 to, float radius = 0, float height = BodyHeight)
    {
        var way = to - from;
        var count = App.Physics.CastAll(new Ray(from + height * Vector3.UnitY, Vector3.Normalize(way)), _hits, way.Length(), Solid, radius);
        foreach (var hit in _hits.AsSpan(0, count))
            if (hit.Distance > 0 && !LetsThrough(hit.Collider))
                return false;
        return true;
    }

    /// <summary>Whether somebody there might touch a plate or a gate.</summary>
    public bool IsOnPlate(Vector3 place)
    {
        var count = App.Physics.Overlap(place + BodyHeight * Vector3.UnitY, PlateClearance, _touched, Solid, triggers: true);
        foreach (var met in _touched.AsSpan(0, count))
            if (IsPlate(met))
                return true;
        return false;
    }

    /// <summary>Whether the way leads over a plate or through a gate at which it doesn't end. Whoever already stands there may leave.</summary>
    public bool CrossesPlate(Vector3 from, Vector3 to)
    {
        var way = to - from;
        var ray = new Ray(from + BodyHeight * Vector3.UnitY, Vector3.Normalize(way));
        var count = App.Physics.CastAll(ray, _hits, way.Length(), Solid, PlateClearance, triggers: true);
        foreach (var hit in _hits.AsSpan(0, count))
        {
            var plate = hit.Collider.Owner.Position;
            if (IsPlate(hit.Collider) && Vector3.Distance(plate, to) > PlateClearance && Vector3.Dot(plate - from, way) > 0)
                return true;
        }
        return false;
    }

    /// <summary>Null inside something higher, such as a bench, where the ray meets it at once.</summary>
    private static float? FindFloor(Vector3 place) =>
        App.Physics.Cast(new Ray(place + MaxStep * Vector3.UnitY, -Vector3.UnitY), out var hit, 2 * MaxStep, WorldLayerMask.PlayerCollisionLayerMask)
        && hit.Distance > 0
            ? hit.Point.Y
            : null;

    private bool IsFree(Vector3 middle, float radius)
    {
        var count = App.Physics.Overlap(middle, radius, _touched, Solid);
        foreach (var met in _touched.AsSpan(0, count))
            if (!LetsThrough(met))
                return false;
        return true;
    }

    /// <summary>A board's trigger is only for taps.</summary>
    private static bool IsPlate(Collider met) => met.Trigger && met.Owner.Get<WalkTarget>()?.Place == met.Owner;

    /// <summary>Other people do, and so does a fence that only keeps balls in.</summary>
    private static bool LetsThrough(Collider collider) =>
        collider.Owner.Get<WorldPlayer>() is not null || (collider.ExcludedLayers & 1u << LayerValue.WorldLayer) != 0;
}
