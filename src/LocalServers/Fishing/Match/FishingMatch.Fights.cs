namespace Tesmira.LocalServers;

// From the bite to the result. Refusals go to the claimant alone: on other screens they would take the fish from its holder.
internal sealed partial class FishingMatch
{
    /// <summary>Programs go back to the harbour when they receive this code, and load the new season there.</summary>
    private const uint SeasonChanged = 20001;

    /// <summary>From this rarity on, programs stop everybody's fishing to celebrate a catch.</summary>
    private const int CelebratedRarity = 4;

    /// <summary>A fish nibbles at the player's float. The first player to report it gets the fish.</summary>
    public void Pick(Seat seat, int shadowId)
    {
        if (
            !MayFish
            || _fighters.GetValueOrDefault(seat.Id)?.HasCast == false
            || seat.Held?.Fight is not null
            || _sea.Find(shadowId) is not { Holder: null } shadow
        )
        {
            seat.Send("fish_pick_response", new PickAnswer(shadowId, seat.Id, Success: false));
            return;
        }
        ReleaseFish(seat, LeaveReason.HitTimeout);
        shadow.Holder = seat;
        seat.Held = shadow;
        shadow.Deadline = Now + shadow.Rarity.TapMs / 1000.0 + Rules.TapGrace;
        Broadcast("fish_pick_response", new PickAnswer(shadowId, seat.Id, Success: true));
    }

    /// <summary>The player hooks the fish that nibbles, and stakes a bet on it. A refusal makes their program take up the float.</summary>
    public void Hit(Seat seat, int shadowId, int betId)
    {
        if (seat.Held is not { } shadow || shadow.Id != shadowId)
        {
            seat.Float = null;
            seat.Send("fish_hit_response", new HitAnswer(shadowId, seat.Id, Success: false));
            return;
        }
        if (shadow.Fight is not null)
            return;
        if (Team is not null)
        {
            BeginBattleFight(seat, shadow);
            return;
        }
        var angler = _anglers.Read(seat.Id);
        var bet = angler.BetsAt(Spot).Find(betId);
        var stake = Phase == MatchPhase.Boss ? 0 : bet?.Cost ?? 0;
        if (bet is null || angler.Season.Id != seat.Season || !_anglers.TryStake(seat.Id, stake))
        {
            Broadcast("fish_hit_response", new HitAnswer(shadowId, seat.Id, Success: false));
            ReleaseFish(seat, LeaveReason.CatchFailure);
            seat.Float = null;
            if (angler.Season.Id != seat.Season)
                seat.Send("error", FishingError.Body(StatusCodes.Status409Conflict, SeasonChanged, "A new season has begun."));
            return;
        }
        shadow.Fight = new Fight(bet, stake, angler.Debug.LandsFish ?? (_random.NextDouble() < shadow.Rarity.Chance || angler.HasCaughtNothing));
        shadow.Deadline = Now + shadow.Rarity.Resists * Rules.ResistTime + Rules.FightGrace;
        seat.Float = null;
        seat.Totals.TotalHit++;
        Broadcast(
            "fish_hit_response",
            new HitAnswer(
                shadowId,
                seat.Id,
                Success: true,
                angler.Medals - stake,
                -stake,
                shadow.Fight.IsCatch,
                IsChance: shadow.Kind.Rarity >= CelebratedRarity
            )
        );
    }

    /// <summary>Ends the fight. Null when this player isn't fighting the fish, for example if they report the end twice.</summary>
    public CatchResult? Catch(Seat seat, int shadowId)
    {
        if (Team is null && seat.Held is { Fight: not null } shadow && shadow.Id == shadowId)
        {
            var result = Settle(seat, shadow);
            Advance();
            return result;
        }
        if (_sea.Find(shadowId)?.Holder is { } holder && holder != seat)
            seat.Send(
                "event_list",
                new List<MatchEvent> { new(++_lastEventId, MatchEventType.FishCatch, new CatchResult(seat.Id, shadowId, Success: false)) }
            );
        return null;
    }

    /// <summary>Ends a fight with the drawn result even if the player's program reports nothing: players could otherwise avoid losing a bet.</summary>
    private void EndOverdue(Seat seat)
    {
        if (seat.Held is not { } shadow || Now < shadow.Deadline)
            return;
        if (shadow.Fight is null)
            ReleaseFish(seat, LeaveReason.HitTimeout);
        else if (Team is null)
            Settle(seat, shadow);
        else if (Team.Battle.IsRunning)
            Score(seat, shadow);
    }

    /// <summary>The player's fish swims off, and nothing is won or lost. Their float stays where it is until their program takes it up.</summary>
    private void ReleaseFish(Seat seat, LeaveReason reason)
    {
        if (seat.Held is not { } shadow)
            return;
        if (shadow.Fight is { } fight)
            _anglers.Release(seat.Id, fight.Stake);
        _sea.Dismiss(shadow, reason, Now);
    }

    /// <summary>Stake, prize, level and gauge are stored in one change, and only then sent to the players.</summary>
    private CatchResult Settle(Seat seat, Shadow shadow)
    {
        var fight = shadow.Fight!;
        var others = Present.Where(other => other != seat).Select(other => (other.Id, IsPulling: other.Held?.Fight is not null)).ToList();
        var points = GaugePointsAfter(shadow);
        CatchResult result;
        try
        {
            result = _anglers.Change(anglerOf =>
            {
                SaveGauge(anglerOf(Host), points);
                return new Settlement(_tables, Spot, Phase, shadow, anglerOf(seat.Id)).Pay(
                    others.Select(other => (anglerOf(other.Id), other.IsPulling)),
                    _tables.Gauge(points, Math.Max(0, points - _gaugePoints)),
                    _random
                );
            });
        }
        catch
        {
            ReleaseFish(seat, LeaveReason.CatchFailure);
            throw;
        }
        _anglers.Release(seat.Id, fight.Stake);
        _sea.Remove(shadow);
        seat.Totals.Add(result, fight.Stake);
        _gaugePoints = points;
        if (points == 0)
            _bossTimeSpent = 0;
        if (result.FishInfo?.Rarity >= CelebratedRarity)
        {
            _isCelebrating = true;
            ClearSea(LeaveReason.Celebration);
            Raise(MatchEventType.CelebrationStart);
        }
        _isResultOver = PlayedOrTimedOut(Raise(MatchEventType.FishCatch, result), [seat], _isCelebrating ? Rules.CelebrationTime : Rules.ResultTime);
        return result;
    }

    /// <summary>Four players fill the gauge twice as fast as one. The boss, once landed, empties it.</summary>
    private int GaugePointsAfter(Shadow shadow)
    {
        var fight = shadow.Fight!;
        if (Phase == MatchPhase.Boss)
            return fight.IsCatch ? 0 : _gaugePoints;
        var gain = (fight.IsCatch ? shadow.Rarity.Gauge : Rules.MissGauge) * fight.Bet.Ratio / Math.Sqrt(Math.Max(1, Present.Count()));
        return Math.Min(Rules.GaugePoints, _gaugePoints + (int)Math.Ceiling(gain));
    }
}
