using System.Collections.Concurrent;

namespace Tesmira.LocalServers;

/// <summary>The players of a live who are looking for a battle. A waiting unit is also called a room, and has the same id.</summary>
internal sealed class MatchingUnit(Live live, List<User> members, int tier)
{
    public string Id { get; } = Guid.NewGuid().ToString("N");
    public Live Live => live;

    /// <summary>The host comes first.</summary>
    public List<User> Members => members;
    public int Tier => tier;

    /// <summary>The tier of its room, once it has made or entered one.</summary>
    public int? RoomTier { get; set; }

    /// <summary>The connection to its host, while it waits in its room.</summary>
    public IPlayerLink? Link { get; set; }
}

/// <summary>
/// Pairs those who search at the same time, even if each has made a room, and opens their battle. Too few play at a time to wait for a team of the
/// same tier.
/// </summary>
internal sealed class Matchmaker(MatchRooms rooms, StoredAnglers anglers, Maintenances maintenances, FishingTables tables, TimeProvider clock)
{
    private const int LevelsPerTier = 10;
    private readonly List<MatchingUnit> _units = [];
    private readonly ConcurrentDictionary<string, double> _playTimes = [];
    private readonly Lock _lock = new();

    /// <summary>Replaces the host's earlier unit, and ends their match.</summary>
    public MatchingUnit Register(Live live, List<User> members)
    {
        if (rooms.FindByHost(live.Owner) is { } earlier)
            rooms.Close(earlier);
        var unit = new MatchingUnit(live, members, 1 + (int)members.Average(member => anglers.Read(member.Id).Season.Level) / LevelsPerTier);
        lock (_lock)
        {
            _units.RemoveAll(other => other.Live.Owner == live.Owner);
            _units.Add(unit);
        }
        return unit;
    }

    public bool IsSearching(string host)
    {
        lock (_lock)
            return _units.Exists(unit => unit.Live.Owner == host);
    }

    public List<(string Id, int Tier)> RoomsFor(string host)
    {
        lock (_lock)
            return [.. _units.Where(unit => unit.Link is not null && unit.Live.Owner != host).Select(unit => (unit.Id, unit.RoomTier!.Value))];
    }

    /// <summary>Returns the room's id. A room for anybody has the tier 0.</summary>
    public string MakeRoom(string host, string unitId, bool isForAnybody)
    {
        lock (_lock)
        {
            var unit = Own(host, unitId) ?? throw new RefusedException(ErrorCode.NotFound, "You have no such unit.");
            unit.RoomTier = isForAnybody ? 0 : unit.Tier;
            return unit.Id;
        }
    }

    /// <summary>The unit asks to enter its own room or another's. If this pairs two units, both are told before the lock is released.</summary>
    public void Request(IPlayerLink link, string host, string roomId, string unitId)
    {
        lock (_lock)
        {
            var unit = Own(host, unitId);
            var room = _units.Find(other => other.Id == roomId);
            var answer =
                maintenances.IsOn ? "Matching_Maintenance"
                : unit is null ? "Matching_Fail"
                : room?.RoomTier is null || (room != unit && !CanMeet(unit, room)) ? "Matching_Decline"
                : null;
            link.Send(new GameMessage(answer ?? "Matching_Accept", ""));
            if (answer is not null)
                return;
            unit!.Link = link;
            unit.RoomTier = room!.RoomTier;
            if ((room != unit ? room : _units.Find(other => CanMeet(unit, other))) is { } rival)
                Pair(rival, unit);
        }
    }

    public void Leave(IPlayerLink link)
    {
        lock (_lock)
            _units.RemoveAll(unit => unit.Link == link);
    }

    /// <summary>For developers and journeys: the play time of the host's next battle.</summary>
    public void SetPlayTime(string host, double seconds) => _playTimes[host] = Math.Clamp(seconds, 1, 3600);

    private static bool CanMeet(MatchingUnit unit, MatchingUnit other) =>
        other.Link is not null && !other.Members.IntersectBy(unit.Members.Select(member => member.Id), member => member.Id).Any();

    private MatchingUnit? Own(string host, string unitId) => _units.Find(unit => unit.Id == unitId && unit.Live.Owner == host);

    private void Pair(params MatchingUnit[] units)
    {
        _units.RemoveAll(units.Contains);
        var battle = new Battle(
            tables.Rules,
            clock,
            () => units.Max(unit => _playTimes.TryRemove(unit.Live.Owner, out var seconds) ? seconds : (double?)null)
        );
        rooms.OpenBattle(battle, units);
        var players = units.SelectMany(unit => unit.Members).Select(member => anglers.Read(member.Id));
        var result = new Dictionary<string, object>
        {
            ["TeamA"] = Describe(units[0]),
            ["TeamB"] = Describe(units[1]),
            ["user_battle_list"] = players
                .Select(angler => new
                {
                    user_id = angler.Id,
                    level = angler.Season.Level,
                    attribute = angler.Status.Attribute,
                })
                .ToList(),
        };
        foreach (var unit in units)
            unit.Link!.Send(new GameMessage("Matching_Finish", result));

        static object Describe(MatchingUnit unit) =>
            new
            {
                unit_id = unit.Id,
                tier = unit.Tier,
                member_num = unit.Members.Count,
                host_user_id = unit.Live.Owner,
                member_list = unit.Members.Skip(1).Select(member => member.Id).ToList(),
            };
    }
}
