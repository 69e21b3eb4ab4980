/*
 * Moves the boss gauge outside of fights, runs the boss's clock and tells the players about both.
 * A push, a guest's bonus or the developer's setting first stores the new points through
 * SaveGauge, then updates _gaugePoints, broadcasts, and calls Advance so that a full gauge can
 * start the boss phase. Tick calls CountDown on trips only, before its own Advance, which ends the
 * phase once the time is up. The phase steps and Join set _announceAt to 0 to have the state
 * announced again.
 */
namespace Tesmira.LocalServers;

// The boss gauge with its two buttons, and the boss's clock.
internal sealed partial class FishingMatch
{
    /// <summary>Seconds between repeats of the gauge and the buttons, for viewers who join late.</summary>
    private const double AnnounceTime = 10;
    private int _gaugePoints;
    /// <summary>
    /// Seconds of the boss's time used up, counted only while IsBossClockRunning. Landing the boss
    /// or running out of time sets it back to 0.
    /// </summary>
    private double _bossTimeSpent;
    /// <summary>
    /// When the next announcement is due, on the match's own clock; 0 means at the next tick with
    /// fishing open, and marks it as the first.
    /// </summary>
    private double _announceAt;

    public GaugeInfo Gauge => _tables.Gauge(_gaugePoints);

    private bool IsBossTimeUp => _bossTimeSpent >= Rules.BossTime;

    /// <summary>The clock stops while the host is away, because everybody's screen is covered.</summary>
    private bool IsBossClockRunning => Phase == MatchPhase.Boss && _isFishingOpen && SeatOf(Host)?.Link is not null;
    private bool CanFillGauge => Team is null && IsGaugeOpen;
    /// <summary>
    /// The gauge can be full before the boss phase begins, because the change waits for running
    /// fights; it is closed in that time too.
    /// </summary>
    private bool IsGaugeOpen => !IsOver && Phase != MatchPhase.Boss && _gaugePoints < Rules.GaugePoints;

    /// <summary>Once a day a player may pay to fill the gauge.</summary>
    public void PushGauge(Seat seat)
    {
        var before = _gaugePoints;
        var success =
            CanFillGauge
            && _anglers.Change(anglerOf =>
            {
                var angler = anglerOf(seat.Id);
                // Checked before anything is changed, so a refusal costs nothing.
                if (angler.Today.GaugePushes > 0 || !angler.CanPay(Spot.Push))
                    return false;
                angler.Today.GaugePushes++;
                angler.Medals -= Spot.Push;
                SaveGauge(anglerOf(Host), Rules.GaugePoints);
                return true;
            });
        // Assigned only after the change has returned: if storing throws, the match keeps its old
        // gauge.
        _gaugePoints = success ? Rules.GaugePoints : before;
        Answer(
            seat,
            success,
            "boss_gauge_update_response",
            new
            {
                success,
                user_id = seat.Id,
                boss_gauge_info = _tables.Gauge(_gaugePoints, _gaugePoints - before),
            }
        );
    }

    /// <summary>Once a day on each host's boat, a guest gets medals and adds to the gauge.</summary>
    public void UseCollabBonus(Seat seat)
    {
        var before = _gaugePoints;
        // If a full gauge were 1000 points and the bonus 15 percent, 700 would become 850, and 900
        // would stop at 1000.
        var after = Math.Min(Rules.GaugePoints, before + Rules.GaugePoints * Rules.CollabGaugePercent / 100);
        var success =
            CanFillGauge
            && seat.Id != Host
            && _anglers.Change(anglerOf =>
            {
                var guest = anglerOf(seat.Id);
                // Add both checks and records the claim: it returns false when this host is
                // already in today's set.
                if (!guest.Today.CollabHosts.Add(Host))
                    return false;
                guest.Give(new Reward(Reward.Medal, 1, Rules.CollabMedals), "COLLAB_BONUS");
                guest.Collaborate(anglerOf(Host), Rules.CollabPoints);
                SaveGauge(anglerOf(Host), after);
                return true;
            });
        _gaugePoints = success ? after : before;
        // Medals are read after the change and so include the bonus. The percentage comes from the
        // points really added: 10, not 15, in the capped case from 900.
        Answer(
            seat,
            success,
            "collab_bonus_update_response",
            new
            {
                success,
                user_id = seat.Id,
                medal = _anglers.Read(seat.Id).Medals,
                diff_boss_gauge_percent = 100 * (_gaugePoints - before) / Rules.GaugePoints,
                boss_gauge_info = _tables.Gauge(_gaugePoints, _gaugePoints - before),
            }
        );
    }

    /// <summary>For developers and journeys.</summary>
    public bool TrySetGauge(int percent)
    {
        // Unlike the two buttons, this also works in a battle, where SaveGauge stores nothing but
        // still returns the points.
        if (!IsGaugeOpen || percent is < 0 or > 100)
            return false;
        var before = _gaugePoints;
        _gaugePoints = _anglers.Change(Host, host => SaveGauge(host, Rules.GaugePoints * percent / 100));
        Broadcast("debug_boss_gauge_response", _tables.Gauge(_gaugePoints, _gaugePoints - before));
        Advance();
        return true;
    }

    /// <summary>Sends a refusal only to the player who asked, and a success to everybody.</summary>
    private void Answer(Seat seat, bool success, string key, object answer)
    {
        if (!success)
        {
            seat.Send(key, answer);
            return;
        }
        Broadcast(key, answer);
        // A success has used up a button, so the lists are sent anew.
        AnnounceButtons();
        Advance();
    }

    /// <summary>The gauge is stored with the host, in the same change as whatever moved it. A battle's is not kept.</summary>
    private int SaveGauge(Angler host, int points)
    {
        if (Team is not null)
            return points;
        var isFull = points >= Rules.GaugePoints;
        // A full gauge whose boss time is up is stored as empty, so the host's next trip does not
        // resume a finished boss. The return value stays the full points, since the match itself
        // resets only when the phase changes.
        var isSpent = isFull && IsBossTimeUp;
        var progress = host.At(Spot);
        progress.GaugePoints = isSpent ? 0 : points;
        // Boss time is kept only beside a full gauge. Full with 40 seconds used stores both; a
        // partly filled gauge stores 0 seconds.
        progress.BossTimeSpent = isFull && !isSpent ? _bossTimeSpent : 0;
        return points;
    }

    private void CountDown(double passed)
    {
        if (IsBossClockRunning)
        {
            _bossTimeSpent += passed;
            // Stores the spent gauge at once. The Advance later in the same tick closes fishing,
            // which stops this clock.
            if (IsBossTimeUp)
                _anglers.Change(Host, host => SaveGauge(host, _gaugePoints));
        }
        if (!_isFishingOpen || Now < _announceAt)
            return;
        // Must be read before the next line overwrites the 0.
        var isFirst = _announceAt == 0;
        _announceAt = Now + AnnounceTime;
        if (IsBossClockRunning)
            Broadcast("count_down_gauge_info", BossClock());
        else if (Phase != MatchPhase.Boss && isFirst) // Neither a celebration nor a new round moves the players' gauges by itself.
            Broadcast(
                "boss_gauge_update_response",
                new
                {
                    success = true,
                    user_id = "",
                    boss_gauge_info = Gauge,
                }
            );
        AnnounceButtons();
    }

    private object BossClock()
    {
        // Clamped because the last tick can overshoot. With a boss time of 300 seconds and 75
        // spent, this reports 75 percent and 225000 ms.
        var left = Math.Max(0, Rules.BossTime - _bossTimeSpent);
        return new
        {
            total_point_percent = 100 * left / Rules.BossTime,
            boss_phase_time_ms = (int)(1000 * Rules.BossTime),
            remaining_time_ms = (int)(1000 * left),
            is_stop_time = !IsBossClockRunning,
        };
    }

    private void AnnounceButtons()
    {
        var players = Present.Select(seat => (seat.User, Angler: _anglers.Read(seat.Id))).ToList();
        var controls = players.ConvertAll(player => new
        {
            user_id = player.User.Id,
            medal = Spot.Push,
            button_count = player.Angler.Today.GaugePushes,
            switching_time = player.Angler.Tomorrow.ToUnixTimeSeconds(),
        });
        // Leaves out the host and guests who already claimed on this boat today. The list is sent
        // even when empty.
        var guests = players.FindAll(player => player.User.Id != Host && !player.Angler.Today.CollabHosts.Contains(Host));
        Broadcast("boss_gauge_control_list", new { boss_gauge_control_list = controls });
        Broadcast(
            "collab_bonus_player_list",
            new { collab_bonus_button_list = guests.ConvertAll(guest => new { user_id = guest.User.Id, icon_url = guest.User.IconUrl }) }
        );
    }
}
