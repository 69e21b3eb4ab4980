namespace Tesmira.LocalServers;

// The course of a match: fishing, and the pauses for a celebration or a new phase.
internal sealed partial class FishingMatch
{
    private readonly IEnumerator<Func<bool>> _steps;

    /// <summary>Whether fish come and bite.</summary>
    private bool _isFishingOpen;
    private bool _isCelebrating;

    /// <summary>Returns true once the catcher's program has shown the last result, or the time for it is up.</summary>
    private Func<bool> _isResultOver = () => true;

    public MatchPhase Phase { get; private set; }

    /// <summary>A battle has no second half, and its bosses stay to the end. They don't come when their entrance would take all the time that is left.</summary>
    private MatchPhase DuePhase =>
        Team is not null ? (Team.Battle.TimeLeft >= Rules.BattleBossLeft && _gaugePoints >= Rules.GaugePoints ? MatchPhase.Boss : Phase)
        : Phase == MatchPhase.Boss && IsBossTimeUp ? MatchPhase.FirstHalf
        : _tables.PhaseAt(_gaugePoints);

    private void Advance()
    {
        while (!IsOver && Team?.Battle.IsDecided != true && _steps.Current())
            _steps.MoveNext();
    }

    /// <summary>Yields the condition that each step waits for. Every wait also ends by the clock, so none depends on a player alone.</summary>
    private IEnumerable<Func<bool>> Play()
    {
        while (true)
        {
            _isFishingOpen = true;
            yield return () => _isCelebrating || DuePhase != Phase;
            _isFishingOpen = false;
            yield return () => _seats.TrueForAll(seat => seat.Held is null) && _isResultOver();
            if (_isCelebrating)
                Raise(MatchEventType.CelebrationEnd);
            _isCelebrating = false;
            var next = DuePhase;
            if (next != Phase)
            {
                var (changeStart, changeEnd, start) = EventsOf(next);
                if (Phase == MatchPhase.Boss && IsBossTimeUp)
                {
                    _gaugePoints = 0;
                    _bossTimeSpent = 0;
                }
                ClearSea(LeaveReason.PhaseChange);
                _seats.ForEach(seat => seat.ForgetMissedPhases());
                yield return PlayedOrTimedOut(Raise(changeStart), _seats, Rules.ChangeTime);
                Phase = next;
                AnnounceBoss();
                yield return next == MatchPhase.Boss
                    ? PlayedOrTimedOut(Raise(changeEnd, Team is null ? BossMissions() : null), _seats, Rules.BossEntranceTime)
                    : PlayedOrTimedOut(Raise(changeEnd), _seats, Rules.ChangeTime);
                yield return PlayedOrTimedOut(Raise(start), _seats, Rules.ChangeTime);
            }
            _announceAt = 0;
        }
    }

    private Func<bool> PlayedOrTimedOut(MatchEvent matchEvent, List<Seat> seats, double timeout)
    {
        var deadline = Now + timeout;
        return () => Now >= deadline || !seats.Exists(seat => seat.IsPlaying(matchEvent));
    }

    /// <summary>Removes all fish and floats and releases the bets, as programs do by themselves at these moments.</summary>
    private void ClearSea(LeaveReason reason)
    {
        foreach (var seat in _seats)
        {
            ReleaseFish(seat, reason);
            seat.Float = null;
        }
        while (Shadows is [.., var shadow])
            _sea.Dismiss(shadow, reason, Now);
    }

    private object BossMissions() =>
        new
        {
            progress_event_mission_list = _seats
                .Select(seat => _anglers.Read(seat.Id))
                .ToDictionary(
                    angler => angler.Id,
                    angler => angler.OpenMissionsFor(Spot.Boss).Select(mission => _tables.Progress(mission, angler)).ToList()
                ),
        };

    private static (MatchEventType ChangeStart, MatchEventType ChangeEnd, MatchEventType Start) EventsOf(MatchPhase phase)
    {
        var first = MatchEventType.FirstHalfChangeStart + 3 * (int)phase;
        return (first, first + 1, first + 2);
    }
}
