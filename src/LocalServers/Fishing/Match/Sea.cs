using System.Numerics;

namespace Tesmira.LocalServers;

/// <summary>The shadows of one match: which come, where they swim, and when they go.</summary>
internal sealed class Sea(FishingTables tables, SpotRow spot, Random random, bool hasHitPoints, Action<ShadowInfo> announce)
{
    private const int BossRarityRow = 0;

    /// <summary>Fish swim around a float at this distance, from which they still bite. If all swam to the float itself, they would be one dark blob.</summary>
    private const float LureDistance = 0.7f;

    /// <summary>The golden angle: however many positions it is added to, they lie well apart.</summary>
    private const float LureAngle = 2.4f;
    private readonly ILookup<int, FishRow> _byRarity = tables.FishAt(spot).Where(fish => fish.Id != spot.Boss).ToLookup(fish => fish.Rarity);
    private readonly List<Shadow> _shadows = [];
    private double _spawnAt;
    private int _lastId;
    private float _lureAngle;

    public IReadOnlyList<Shadow> Shadows => _shadows;

    private FishingRules Rules => tables.Rules;

    public Shadow? Find(int id) => _shadows.Find(shadow => shadow.Id == id);

    /// <summary>Keeps the free shadows swimming. Those at a float or on a line are the match's concern.</summary>
    public void Swim(double now)
    {
        for (var i = _shadows.Count - 1; i >= 0; i--)
        {
            var shadow = _shadows[i];
            if (shadow.Holder is not null)
                continue;
            if (now >= shadow.Deadline)
                Dismiss(shadow, LeaveReason.MoveTimeout, now);
            else if (now >= shadow.ArrivesAt)
                Steer(shadow, shadow.IsLured ? PositionAround(shadow.Bait) : RandomPosition(), now);
        }
    }

    /// <summary>Adds a shadow, if there are too few and it is time.</summary>
    public void SpawnIfDue(MatchPhase phase, int players, double now)
    {
        var maxCount = phase == MatchPhase.Boss ? 1 + players : Rules.Shadows + Rules.ShadowsPerPlayer * players;
        if (now < _spawnAt || _shadows.Count >= maxCount)
            return;
        _spawnAt = now + Rules.SpawnTime;
        var rarity =
            phase == MatchPhase.Boss
                ? tables.Rarities.Get(BossRarityRow)
                : Draw([.. tables.Rarities.Where(row => _byRarity.Contains(row.Id))], row => row.Weight);
        var kind = phase == MatchPhase.Boss ? tables.Fish.Get(spot.Boss) : Draw([.. _byRarity[rarity.Id]], _ => 1);
        var color = phase == MatchPhase.Boss ? tables.Colors[0] : Draw(tables.Colors, row => row.Weight);
        var shadow = new Shadow(++_lastId, kind, rarity, tables.Shapes.First(shape => shape.Id == kind.Shape), color)
        {
            // Not all stay equally long, or fish that came together would leave together.
            Deadline = now + Rules.StayTime * (0.75 + random.NextDouble() / 2),
            Hp = hasHitPoints ? rarity.Hp : null,
        };
        _shadows.Add(shadow);
        Steer(shadow, RandomPosition(), now);
    }

    /// <summary>Sends the nearest fish to a float, so that nobody waits long wherever they cast. If it does not bite, another follows.</summary>
    public void Lure(Seat seat, double now)
    {
        if (seat is not { Float: { } floatPosition, Held: null } || now < seat.NextLureAt)
            return;
        var free = _shadows.Where(shadow => shadow.Holder is null && !shadow.IsLured);
        if (free.MinBy(shadow => Vector2.DistanceSquared(shadow.PositionAt(now), floatPosition)) is not { } nearest)
            return;
        seat.NextLureAt = now + Rules.LureTime;
        nearest.LuredBy = seat;
        nearest.Bait = floatPosition;
        Steer(nearest, PositionAround(floatPosition), now);
        nearest.Deadline = Math.Max(nearest.Deadline, nearest.ArrivesAt);
    }

    /// <summary>Removes a shadow without announcing it: the result of its fight tells the players.</summary>
    public void Remove(Shadow shadow)
    {
        _shadows.Remove(shadow);
        shadow.Holder?.Held = null;
    }

    public void Dismiss(Shadow shadow, LeaveReason reason, double now)
    {
        Remove(shadow);
        // At these moments a cut scene covers the water, so nobody would see the fish swim off.
        announce(shadow.Info(reason is LeaveReason.Celebration or LeaveReason.EndFishing ? ShadowState.Delete : ShadowState.Escape, now, reason));
    }

    private void Steer(Shadow shadow, Vector2 goal, double now)
    {
        shadow.SwimTo(goal, now);
        // Programs move a shadow's aim from its last goal to the new one and beyond. If the goal is sent twice, it swims straight there.
        announce(shadow.Info(ShadowState.Move, now));
        announce(shadow.Info(ShadowState.Move, now));
    }

    private Vector2 PositionAround(Vector2 bait)
    {
        _lureAngle += LureAngle;
        return bait + LureDistance * new Vector2(MathF.Cos(_lureAngle), MathF.Sin(_lureAngle));
    }

    private Vector2 RandomPosition() =>
        new(float.Lerp(Rules.SeaLeft, Rules.SeaRight, random.NextSingle()), float.Lerp(Rules.SeaNear, Rules.SeaFar, random.NextSingle()));

    private T Draw<T>(IReadOnlyList<T> rows, Func<T, int> weight)
    {
        var left = random.Next(rows.Sum(weight));
        foreach (var row in rows)
        {
            left -= weight(row);
            if (left < 0)
                return row;
        }
        throw new InvalidOperationException("No row has a weight.");
    }
}
