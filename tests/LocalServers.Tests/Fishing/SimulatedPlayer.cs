/*
 * Plays a match without a person, one step after each tick of the trip. A step reads the queued
 * messages, runs the plans that are due, casts if the player is idle, and moves each known shadow,
 * which may bite. Answers and events from the match come back through Send and are handled in the
 * next step, where they schedule the tap, the catch or the acknowledgement. The float, the biting
 * shadow, the busy time and the waiting flag together decide whether the player is idle.
 */
namespace Tesmira.LocalServers;

/// <summary>
/// Somebody who plays as the program lets them: shadows swim and bite by its rules, and casting, fighting, results and cut scenes
/// take their time. They cast anywhere, bet the least, miss one tap in ten, and go to the bank when the medals run out.
/// </summary>
internal sealed class SimulatedPlayer : IPlayerLink
{
    private readonly TestTrip _trip;
    private readonly Seat _seat;
    private readonly Random _random;
    private readonly Queue<GameMessage> _inbox = new();
    /// <summary>
    /// Shadows in view by id. One leaves when it is reported gone or when anybody's pick of it is
    /// accepted.
    /// </summary>
    private readonly Dictionary<int, SwimmingShadow> _shadows = [];
    /// <summary>
    /// Actions ordered by the clock time at which they fall due.
    /// </summary>
    private readonly PriorityQueue<Action, double> _plans = new();
    /// <summary>
    /// The highest event id played so far, by which resent events are recognised.
    /// </summary>
    private int _lastEvent;
    /// <summary>
    /// The id of the shadow that was picked, or 0 for none.
    /// </summary>
    private int _biting;
    private Vector2? _float;
    private double _busyUntil;
    /// <summary>
    /// True between phases, when casting has to wait for a start or the end of the celebration.
    /// </summary>
    private bool _isWaiting;

    public SimulatedPlayer(TestTrip trip, string user, int seed)
    {
        _trip = trip;
        _seat = trip.Match.SeatOf(user)!;
        _random = new Random(seed);
        // Messages sent by Join stay queued until the first step.
        trip.Match.Join(_seat, this);
        trip.Stepped += Step;
    }

    public double? FirstBite { get; private set; }
    public double? FirstLevel { get; private set; }
    public double? FirstBoss { get; private set; }
    public int BankVisits { get; private set; }
    /// <summary>
    /// Set once the bank held less than the least bet, so that no further bet could be paid.
    /// </summary>
    public bool WasStuck { get; private set; }
    public List<CatchResult> Results { get; } = [];

    private FishingMatch Match => _trip.Match;
    private double Now => _trip.Clock.Seconds;

    /// <summary>
    /// Only queues. The match may send from inside a call made by Step, and handling it there would
    /// change _shadows during its own loop.
    /// </summary>
    public void Send(GameMessage message) => _inbox.Enqueue(message);

    public void Close() { }

    private void Step()
    {
        while (_inbox.TryDequeue(out var message))
            Read(message.Value);
        // A plan may add another that is already due; it then runs in the same step.
        while (_plans.TryPeek(out _, out var due) && due <= Now)
            _plans.Dequeue()();
        if (_float is null && _biting == 0 && !_isWaiting && Now >= _busyUntil)
            Cast();
        // SwimsUpTo stands first in the condition because it also moves the shadow, so it must run
        // even without bait. Once one bites, the shadows after it get no bait. One chance in five
        // is let go.
        foreach (var (id, shadow) in _shadows)
            if (shadow.SwimsUpTo(_biting == 0 && Now >= _busyUntil ? _float : null, Now) && _random.NextDouble() < 0.8)
            {
                _biting = id;
                Match.Pick(_seat, id);
            }
    }

    private void Cast()
    {
        // The boss takes no bet, so an empty purse does not matter then.
        if (Match.Phase != MatchPhase.Boss && !_trip.Anglers.Read(_seat.Id).CanPay(TestTrip.Tables.LeastBet))
        {
            BankVisits++;
            // The operator |= evaluates its right side even when WasStuck is already true, so the
            // bank is emptied on each visit.
            WasStuck |= _trip.Anglers.Change(_seat.Id, angler => angler.EmptyBank()) < TestTrip.Tables.LeastBet;
        }
        // x runs from -4.5 to below 1.5 and y from -1 down to just above -5. Two draws of 0.5 give
        // (-1.5, -3).
        _float = new Vector2(-4.5f + 6 * _random.NextSingle(), -1 - 4 * _random.NextSingle());
        Match.Cast(_seat, _float);
        _busyUntil = Now + 1.6;
    }

    private void Read(object? message)
    {
        switch (message)
        {
            case ShadowInfo { State: ShadowState.Move } info:
                if (!_shadows.TryGetValue(info.FishShadowId, out var known))
                {
                    known = new SwimmingShadow(info);
                    _shadows[info.FishShadowId] = known;
                }
                // Also needed for a shadow just created, whose constructor sets a position but no
                // goal.
                known.TurnTo(info);
                break;
            case ShadowInfo gone:
                _shadows.Remove(gone.FishShadowId);
                if (gone.FishShadowId == _biting)
                    _biting = 0;
                break;
            case HitAnswer { Success: false } refused when refused.UserId == _seat.Id:
                TakeUp(1);
                break;
            case PickAnswer { Success: false }:
                _biting = 0;
                break;
            // Remove runs before the seat is compared, so a shadow picked by somebody else
            // disappears here too.
            case PickAnswer pick when _shadows.Remove(pick.FishShadowId, out var shadow) && pick.UserId == _seat.Id:
                FirstBite ??= Now;
                // A missed tap plans nothing; _biting is freed when the shadow is reported gone.
                if (_random.NextDouble() < 0.9)
                    Later(1.2, () => Hook(pick.FishShadowId, shadow.Resists));
                break;
            case List<MatchEvent> events:
                // The filter is evaluated while Play raises _lastEvent, so a repeat within one
                // list is skipped as well.
                foreach (var matchEvent in events.Where(matchEvent => matchEvent.EventId > _lastEvent))
                    Play(matchEvent);
                break;
        }
    }

    private void Hook(int shadow, int resists)
    {
        Match.Hit(_seat, shadow, TestTrip.Tables.Bets[0].Id);
        // With three resists the fight takes from 3.2 to just under 18.2 seconds.
        Later(0.2 + resists * 2 * (0.5 + 2.5 * _random.NextDouble()), () => Match.Catch(_seat, shadow));
    }

    private void Play(MatchEvent matchEvent)
    {
        _lastEvent = matchEvent.EventId;
        var result = matchEvent.Payload as CatchResult;
        // How long the scene is watched before it is acknowledged. Rarity is tested before
        // IsCatch, as a rare catch fits both arms.
        var seconds =
            matchEvent.EventType == MatchEventType.BossChangeEnd
                ? 8
                : result switch
                {
                    null => 0,
                    { FishInfo.Rarity: >= 4 } => 12,
                    { IsCatch: true } => 5,
                    _ => 2,
                };
        Later(seconds, () => Match.Acknowledge(_seat, matchEvent.EventId));
        if (result is null)
        {
            _isWaiting =
                matchEvent.EventType
                    is not (
                        MatchEventType.FirstHalfStart
                        or MatchEventType.SecondHalfStart
                        or MatchEventType.BossStart
                        or MatchEventType.CelebrationEnd
                    );
            // Assigning null changes nothing, so the first BossStart sets the time for good.
            FirstBoss ??= matchEvent.EventType == MatchEventType.BossStart ? Now : null;
            TakeUp(1);
        }
        else if (result.UserId == _seat.Id)
        {
            Results.Add(result);
            FirstLevel ??= _trip.Anglers.Read(_seat.Id).Season.Level > 1 ? Now : null;
            TakeUp(seconds + 1);
        }
    }

    private void TakeUp(double rest)
    {
        _float = null;
        _biting = 0;
        // A short rest never cuts a longer one: busy until 20, a rest of 1 at 15 still ends at 20.
        _busyUntil = Math.Max(_busyUntil, Now + rest);
    }

    private void Later(double seconds, Action action) => _plans.Enqueue(action, Now + seconds);

    /// <summary>It steers at a point that slides from its last goal through the new one, and swims straight on once it has arrived.</summary>
    private sealed class SwimmingShadow(ShadowInfo first)
    {
        /// <summary>
        /// Starts 4 short of its first goal and heads for it. Y holds the Z of the message.
        /// </summary>
        private Vector2 _position = new(first.GoalX, first.GoalZ - 4);
        private Vector2 _heading = Vector2.UnitY;
        private Vector2 _lastGoal;
        private Vector2 _goal;
        private float _turning;
        private bool _hasArrived;
        private bool _wasNear;
        private double _coolUntil;

        public int Resists => first.ResistTimes;

        public void TurnTo(ShadowInfo info)
        {
            _lastGoal = _goal;
            _goal = new(info.GoalX, info.GoalZ);
            _turning = 0;
            _hasArrived = false;
        }

        /// <summary>Swims one step. True when that brings the float before its mouth again.</summary>
        public bool SwimsUpTo(Vector2? bait, double now)
        {
            _turning += (float)TestTrip.Step;
            // Vector2.Lerp does not clamp, so the point reaches the goal after 3 seconds and goes
            // on beyond it. From 0 to 3 it is at 1.5 after 1.5 seconds and at 6 after 6.
            var wanted = Vector2.Lerp(_lastGoal, _goal, _turning / 3) - _position;
            // Arrival holds until the next TurnTo, even if the shadow swims away from the goal
            // again.
            _hasArrived |= Vector2.Distance(_goal, _position) < 0.2f;
            // Normalising a zero vector would give NaN and spoil the heading for good. The turn is
            // complete after about 2.2 seconds.
            if (!_hasArrived && wanted != Vector2.Zero)
                _heading = Vector2.Normalize(Vector2.Lerp(_heading, Vector2.Normalize(wanted), Math.Min(1, _turning * 0.45f)));
            _position += _heading * first.MovingSpeed * 0.3f * (float)TestTrip.Step;
            // The float must be within 1.2 and within about 45 degrees of the heading. Without
            // bait the difference is null and the pattern fails.
            var isNear = bait - _position is { } toBait && toBait.Length() <= 1.2f && Vector2.Dot(Vector2.Normalize(toBait), _heading) >= 0.707f;
            // Only coming near counts, and at most once in five seconds. A shadow that stays near
            // through the pause has to leave before it can bite again.
            var draws = isNear && !_wasNear && now >= _coolUntil;
            _wasNear = isNear;
            _coolUntil = draws ? now + 5 : _coolUntil;
            return draws;
        }
    }
}
