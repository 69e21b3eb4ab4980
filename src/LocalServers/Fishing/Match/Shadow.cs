using System.Numerics;

namespace Tesmira.LocalServers;

/// <summary>A fish on the line. The outcome is drawn when the fish is hooked, but paid only when the fight ends.</summary>
/// <param name="Bet">What the player chose.</param>
/// <param name="Stake">The medals at stake: none against the boss.</param>
/// <param name="IsCatch">Whether it will be landed.</param>
internal sealed record Fight(BetRow Bet, long Stake, bool IsCatch);

/// <summary>One fish in the water. Players see its shape and colour, not its kind.</summary>
internal sealed class Shadow(int id, FishRow kind, RarityRow rarity, ShapeRow shape, ColorRow color)
{
    /// <summary>Programs move a shadow by this many metres a second for each unit of its speed.</summary>
    private const float SpeedFactor = 0.3f;

    /// <summary>Where programs let a new shadow appear, relative to its first goal.</summary>
    private static readonly Vector2 SpawnOffset = new(0, -4);
    private Vector2? _from;
    private double _turnedAt;

    public int Id => id;
    public FishRow Kind => kind;
    public RarityRow Rarity => rarity;
    public ShapeRow Shape => shape;
    public ColorRow Color => color;
    public Seat? Holder { get; set; }
    public Seat? LuredBy { get; set; }

    /// <summary>The float that it was lured to.</summary>
    public Vector2 Bait { get; set; }

    /// <summary>It stays around a float for as long as that waits for a bite.</summary>
    public bool IsLured => LuredBy is { Held: null } seat && seat.Float == Bait;
    public Fight? Fight { get; set; }

    /// <summary>Null outside a battle.</summary>
    public long? Hp { get; set; }

    /// <summary>The latest time at which the fish swims off, lets go of the float, or ends its fight.</summary>
    public double Deadline { get; set; }
    public Vector2 Goal { get; private set; }
    public double ArrivesAt { get; private set; }

    /// <summary>An estimate, which is enough for choosing the fish to lure.</summary>
    public Vector2 PositionAt(double now) => Vector2.Lerp(_from!.Value, Goal, (float)Math.Min(1, (now - _turnedAt) / (ArrivesAt - _turnedAt)));

    public void SwimTo(Vector2 goal, double now)
    {
        var from = _from is null ? goal + SpawnOffset : PositionAt(now);
        _from = from;
        Goal = goal;
        _turnedAt = now;
        ArrivesAt = now + Math.Max(1, Vector2.Distance(from, goal) / (shape.Speed * SpeedFactor));
    }

    public ShadowInfo Info(ShadowState state, double now, LeaveReason reason = LeaveReason.None)
    {
        var position = PositionAt(now);
        return new(
            id,
            shape.Size,
            color.Id,
            shape.Id,
            shape.Scale,
            position.X,
            position.Y,
            Goal.X,
            Goal.Y,
            rarity.HitDuration,
            shape.Speed,
            rarity.Resists,
            StayingTime: (float)Math.Max(0, Deadline - now),
            state,
            reason,
            Holder?.Id,
            Hp is null
                ? null
                : new
                {
                    max_hp = rarity.Hp,
                    hp = Hp,
                    attribute = shape.Attribute,
                }
        );
    }
}
