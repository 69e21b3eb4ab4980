using System.Numerics;

namespace Tesmira.LocalServers;

/// <summary>
/// One trip of a boat to a spot: who is aboard, the fish, the phases and what is paid. It knows no sockets, takes its time from the
/// clock and its luck from the seed, and is used by one thread at a time.
/// </summary>
internal sealed partial class FishingMatch
{
    private readonly FishingTables _tables;
    private readonly Anglers _anglers;
    private readonly TimeProvider _clock;
    private readonly Random _random;
    private readonly long _startTimestamp;
    private readonly Sea _sea;
    private readonly List<Seat> _seats = [];
    private int _lastEventId;
    private double _lastTick;

    /// <summary>A trip goes on where the host last left this spot; a battle begins with an empty gauge.</summary>
    public FishingMatch(
        FishingTables tables,
        Anglers anglers,
        TimeProvider clock,
        Random random,
        SpotRow spot,
        string host,
        IReadOnlyList<User> members,
        Team? team = null
    )
    {
        _tables = tables;
        _anglers = anglers;
        _clock = clock;
        _random = random;
        _startTimestamp = clock.GetTimestamp();
        Spot = spot;
        Host = host;
        Team = team;
        team?.Match = this;
        _sea = new Sea(tables, spot, random, hasHitPoints: team is not null, info => Broadcast("fish_info", info));
        var left = team is null ? anglers.Read(host).At(spot) : new();
        _gaugePoints = left.GaugePoints;
        _bossTimeSpent = left.BossTimeSpent;
        Phase = tables.PhaseAt(left.GaugePoints);
        SetMembers(members);
        Raise(EventsOf(Phase).Start);
        _steps = Play().GetEnumerator();
        _steps.MoveNext();
    }

    public SpotRow Spot { get; }
    public string Host { get; }
    public bool IsOver { get; private set; }
    public IReadOnlyList<Shadow> Shadows => _sea.Shadows;

    /// <summary>Seconds for which nobody has been connected.</summary>
    public double EmptySeconds { get; private set; }

    private FishingRules Rules => _tables.Rules;
    private double Now => _clock.GetElapsedTime(_startTimestamp).TotalSeconds;
    private IEnumerable<Seat> Present => _seats.Where(seat => seat.Link is not null);

    public Seat? SeatOf(string user) => _seats.Find(seat => seat.Id == user);

    /// <summary>Takes new members aboard, and removes those who are no longer named.</summary>
    public void SetMembers(IReadOnlyList<User> members)
    {
        foreach (var gone in _seats.FindAll(seat => members.All(member => member.Id != seat.Id)))
        {
            Leave(gone);
            _seats.Remove(gone);
        }
        foreach (var member in members.Where(member => SeatOf(member.Id) is null))
        {
            var season = _anglers.Change(
                member.Id,
                angler =>
                {
                    if (Team is null)
                        angler.Spot = Spot.Id;
                    else
                        _fighters.TryAdd(member.Id, new Fighter(angler.Status, Fighter.CastsFor(members.Count)));
                    return angler.Season.Id;
                }
            );
            _seats.Add(new Seat(member, season, Rules));
        }
    }

    /// <summary>Replaces the player's earlier connection, and sends them the state of the match.</summary>
    public void Join(Seat seat, IPlayerLink link)
    {
        ReleaseFish(seat, LeaveReason.DeleteFish);
        seat.Disconnect();
        seat.Connect(link, Now);
        _fighters.GetValueOrDefault(seat.Id)?.HasJoined = true;
        AnnouncePlayers();
        seat.Send("snap_shot", Snapshot());
        ShowFish(seat, known: []);
        seat.Resend(Now);
        if (_isDeserted)
            seat.Send("signal", Quit);
        _announceAt = 0;
    }

    /// <summary>A fight that is cut off costs nothing, as the player's own program assumes.</summary>
    public void Leave(Seat seat)
    {
        seat.Disconnect();
        ReleaseFish(seat, LeaveReason.DeleteFish);
        AnnouncePlayers();
    }

    /// <summary>Passes a cast or a reel on to everybody, including its sender, who shows it to the viewers.</summary>
    public void Relay(Seat seat, int command, object action) =>
        Broadcast(
            "custom_property",
            new
            {
                user_id = seat.Id,
                command_id = command,
                data = action,
            }
        );

    /// <param name="seat">Whose float moved.</param>
    /// <param name="position">Where it landed; null when it was reeled in.</param>
    public void Cast(Seat seat, Vector2? position)
    {
        // A cast just before the start counts too: a program's clock may be a second ahead.
        seat.Float = position is null || Team is null || _fighters[seat.Id].TryCast() ? position : null;
        if (Team is not null)
            AnnounceFighters();
        seat.Totals.TotalCast += position is null ? 0 : 1;
    }

    /// <summary>Sends the swimming fish that the player does not know.</summary>
    public void ShowFish(Seat seat, IReadOnlyCollection<long> known)
    {
        foreach (var shadow in Shadows.Where(shadow => shadow.Holder is null && !known.Contains(shadow.Id)))
            seat.Send("fish_info", shadow.Info(ShadowState.Move, Now));
    }

    public void Acknowledge(Seat seat, int eventId)
    {
        seat.Send("event_pop", new { event_id = eventId, success = seat.Acknowledge(eventId) });
        Advance();
    }

    /// <summary>Anybody may request the totals; only the host's request ends the match.</summary>
    public void Finish(Seat seat)
    {
        if (seat.Id == Host)
            End();
        seat.Send("match_result_response", new { result_info = _seats.ConvertAll(other => new { user_id = other.Id, result = other.Totals }) });
    }

    public void End()
    {
        if (IsOver)
            return;
        IsOver = true;
        _isFishingOpen = false;
        ClearSea(LeaveReason.EndFishing);
        if (Team is null)
            _anglers.Change(Host, host => SaveGauge(host, _gaugePoints));
        else
            Forfeit();
    }

    /// <summary>Call it a few times a second.</summary>
    public void Tick()
    {
        if (IsOver)
            return;
        var now = Now;
        var players = Present.Count();
        var elapsed = now - _lastTick;
        _lastTick = now;
        EmptySeconds = players == 0 ? EmptySeconds + elapsed : 0;
        Team?.Battle.Tick();
        if (players == 0)
            return;
        if (Team is null)
            CountDown(elapsed);
        foreach (var seat in _seats)
        {
            EndOverdue(seat);
            seat.Resend(now);
        }
        Advance();
        _sea.Swim(now);
        if (!MayFish)
            return;
        _sea.SpawnIfDue(Phase, players, now);
        foreach (var seat in _seats)
            _sea.Lure(seat, now);
    }

    public void Broadcast(string key, object? value)
    {
        var message = new GameMessage(key, value);
        foreach (var seat in _seats)
            seat.Link?.Send(message);
    }

    private MatchEvent Raise(MatchEventType type, object? payload = null)
    {
        var raised = new MatchEvent(++_lastEventId, type, payload);
        foreach (var seat in _seats)
            seat.Post(raised, Now);
        return raised;
    }

    private void AnnouncePlayers()
    {
        Broadcast("player_list", new { player_list = Present.Select(seat => seat.Id).ToList() });
        if (Team is null)
            AnnounceButtons();
    }

    private object Snapshot() =>
        new
        {
            current_phase = Phase.Category().ToLowerInvariant(),
            normal_boss_gauge = Gauge,
            boss_boss_gauge = BossClock(),
            bellwick_allowed = _isCelebrating,
            boss_boosts = _seats.ConvertAll(seat => new
            {
                user_id = seat.Id,
                boss_boost = int.CreateSaturating(_anglers.Read(seat.Id).BoostAt(Spot)),
                diff = 0,
            }),
        };
}
