namespace Tesmira.Fishing;

/// <summary>Moves a shadow: it steers while it swims, and follows tweens at a float. Each movement ends the one before.</summary>
public sealed class FishMoveBehaviour : Component
{
    /// <summary>Metres a second for each unit of speed. The server uses the same value when it plans where a fish turns.</summary>
    private const float SpeedFactor = 0.3f;
    private const float MinPullSeconds = 0.5f;
    private const float MaxPullSeconds = 3;
    private const float CircleRadius = 0.3f;
    private const float TugDistance = 0.2f;
    private const float LeapSeconds = 0.3f;

    /// <summary>Between these, a fish that pulls away from the boat is also seen in a narrow window, however large the crew.</summary>
    private const float MinPullX = -1.9f;
    private const float MaxPullX = -0.7f;

    /// <summary>Degrees a second that a fighting fish turns at most.</summary>
    private const float MaxTurnSpeed = 480;

    /// <summary>Slows the end of a turn: each second this many times the angle that is left.</summary>
    private const float TurnRate = 20;

    private CancellationTokenSource _moving = new();
    private SeededRandom _random = new();
    private Vector3 _targetPos;
    private Vector3 _lastTargetPos;
    private float _speed;
    private float _sinceNewGoal;
    private bool _isSwimming;

    /// <summary>The weights of the left and the right turn, and how fast it wriggles in them.</summary>
    private Vector3 _turn;
    private Vector3 _targetTurn;
    private int _rotateDirection = 1;
    private float _battleAngle;
    private (Vector3 Target, Vector3 Resistance) _fightPath;
    private float _pullSeconds;

    public FishBehaviourParam Param { get; set; } = new();
    public FishingStatus Status { get; set; } = new();
    public bool IsBoss { get; set; }

    /// <summary>The mouth has reached the goal.</summary>
    public bool IsAlived { get; private set; }

    private FishShadowModel Model => field != null ? field : field = Owner.Require<FishShadowModel>();
    private FishShadowAnimatorController Motions => Model.FishShadowAnimatorController;
    private Vector3 CircleOffset => Vector3.Transform(Vector3.UnitZ * CircleRadius, Rotations.FromAngles(0, _battleAngle * _rotateDirection, 0));

    public void MoveCancel()
    {
        var ended = _moving;
        _moving = new();
        _isSwimming = false;
        _turn = default;
        _targetTurn = default;
        Owner.KillTweens();
        Motions.SetLeftRightLayerWeight(0, 0, 0);
        ended.Cancel();
    }

    public void ResetPosition()
    {
        Owner.Position = new(0, Defines.FishDepth, -10);
        Owner.Rotation = Quaternion.Identity;
    }

    public void StartSwim()
    {
        MoveCancel();
        _isSwimming = true;
        _lastTargetPos = Owner.Position;
        Motions.Swim();
    }

    public void MoveToTargetPosition(Vector3 target, float movingSpeed, bool ignoreNearPoint)
    {
        if (Param.SwimIgnoreNearMoveTarget && ignoreNearPoint && Vector3.Distance(target, _targetPos) <= 1)
            return;
        _lastTargetPos = _targetPos;
        _targetPos = target;
        _sinceNewGoal = 0;
        _speed = movingSpeed * SpeedFactor;
        IsAlived = false;
        Motions.SetSpeed(movingSpeed);
    }

    /// <summary>Brings the mouth to the float, and goes on nibbling.</summary>
    public async Task StartPick(SceneObject buoy, SceneObject mouth)
    {
        MoveCancel();
        var moving = _moving.Token;
        var toBuoy = Flat(buoy.Position - Owner.Position);
        var position = buoy.Position with { Y = Owner.Position.Y } - toBuoy * Vector3.Distance(Owner.Position, mouth.Position);
        await new Sequence()
            .Append(TurnTo(Facing(toBuoy), 0.5f).With(Ease.InOutSine))
            .Join(MoveTo(position, 0.3f).With(Ease.InOutSine))
            .BoundTo(Owner)
            .Finished();
        RepeatPick(moving).Forget();
    }

    /// <summary>Takes the bait, and circles it until the server has responded.</summary>
    public void StartPreHit(SceneObject buoy)
    {
        MoveCancel();
        var from = Owner.Position;
        new Sequence()
            .Append(MoveTo(buoy.Position, 0.3f).With(Ease.InOutSine))
            .Append(Owner.JumpTo(from, -0.2f, 1, 0.3f).With(Ease.InOutSine))
            .Append(Circling(from, 10))
            .BoundTo(Owner);
    }

    /// <summary>The fish is drawn in, and pulls back a number of times. The same seed gives every device the same fight.</summary>
    public Task StartRampage(SceneObject buoy, Vector3 target, Vector3 resistance, int count, int seed)
    {
        MoveCancel();
        _random = new(seed);
        _fightPath = (target, resistance);
        Motions.SetSpeed(1);
        Motions.RampageTurnRight();
        var fight = new Sequence().Wait(Status.FightDelay).Append(MoveTo(buoy.Position, 0.2f).With(Ease.InOutSine));
        _pullSeconds = _random.Range(MinPullSeconds, MaxPullSeconds);
        for (var remaining = count; remaining >= 1; remaining--)
        {
            _pullSeconds = _random.Range(MinPullSeconds, MaxPullSeconds);
            fight.Append(DrawIn(CalcTargetPosition(remaining, count, towardsTarget: true)));
            var back = CalcTargetPosition(remaining, count, towardsTarget: false);
            back.X = Math.Clamp(back.X + _random.Range(-Status.FishResistanceRandomX, Status.FishResistanceRandomX), MinPullX, MaxPullX);
            fight.Append(Pulling(back, _pullSeconds).With(Ease.InOutQuad));
        }
        return fight.BoundTo(Owner).Finished();
    }

    /// <summary>The fish has lost the fight, and comes to the boat.</summary>
    public Task StartSurrender() => DrawIn(_fightPath.Target).BoundTo(Owner).Finished();

    /// <summary>A pull jerks it towards the boat, and it swims on as before.</summary>
    public void StartTug()
    {
        var body = Model.Scaler;
        var towardsBoat = Vector3.Transform(Vector3.UnitZ * TugDistance, Quaternion.Conjugate(Owner.Rotation));
        body.KillTweens();
        new Sequence()
            .Append(body.MoveTo(Param.FishCenterOffset + towardsBoat, 0.1f).With(Ease.OutQuad))
            .Append(body.MoveTo(Param.FishCenterOffset, 0.3f).With(Ease.InOutSine))
            .BoundTo(body);
    }

    /// <summary>The fish holds out far from the boat until it is beaten.</summary>
    public void StartTeamBattleFight(Vector3 target, Vector3 resistance)
    {
        MoveCancel();
        _fightPath = (target, resistance);
        Motions.SetSpeed(3);
        Motions.Rampage();
        MoveTo(resistance, 1).BoundTo(Owner);
        TurnTo(Rotations.FromAngles(0, 180, 0), 1).BoundTo(Owner);
    }

    /// <summary>A hit jerks it towards the boat, and it swims back.</summary>
    public void TeamFightDamaged()
    {
        Owner.KillTweens();
        Motions.SetSpeed(3);
        var jerkPosition = Vector3.Lerp(_fightPath.Target, _fightPath.Resistance, 0.6f);
        new Sequence()
            .Append(MoveTo(jerkPosition, 0.3f).With(Ease.OutBack))
            .Append(MoveTo(jerkPosition with { Z = _fightPath.Resistance.Z }, 1.5f).With(Ease.OutCubic))
            .BoundTo(Owner);
    }

    /// <summary>It leaps out of the water and is gone before it would hang in the sky.</summary>
    public async Task StartCatchUp()
    {
        MoveCancel();
        await App.Frame.Next(_moving.Token);
        Owner.Rotation = Rotations.Look(Vector3.UnitY, -Vector3.UnitZ);
        Model.Scaler.ScaleTo(Vector3.Zero, LeapSeconds).With(Ease.InQuad).BoundTo(Owner);
        await MoveTo(Owner.Position + new Vector3(0, 4.5f, 0), 1).With(Ease.OutCubic).BoundTo(Owner).Finished();
    }

    /// <summary>It darts off to the side towards which it is heading.</summary>
    public Task StartEscape()
    {
        var away = Param.EscapePositionOffset;
        away.X = Owner.Forward.X < 0 ? -Math.Abs(away.X) : Math.Abs(away.X);
        StartSwim();
        // Steer() moves the aim from the last goal to the new one. With both at the same point, the fish heads straight for it.
        var speed = _speed * Param.EscapeSpeedMultiply;
        MoveToTargetPosition(Owner.Position + away, speed, ignoreNearPoint: true);
        _lastTargetPos = _targetPos;
        return App.Frame.Until(() => IsAlived, Param.EscapeTimeoutSeconds, _moving.Token);
    }

    protected override void OnFixed()
    {
        if (!_isSwimming)
            return;
        var seconds = App.Time.FixedStep;
        if (!IsAlived)
            Steer(seconds);
        // The body straightens twice as fast as it bends.
        _turn += (_targetTurn - _turn) * new Vector3(_targetTurn.X == 0 ? 0.1f : 0.05f, _targetTurn.Y == 0 ? 0.1f : 0.05f, 0.1f);
        Motions.SetLeftRightLayerWeight(_turn.X, _turn.Y, _turn.Z);
        var position = Owner.Position + Flat(Model.EatPoint.Forward) * (seconds * _speed * Param.SwimMoveSpeedMultiply);
        Owner.Position = position.Y >= 0 ? position with { Y = Defines.FishDepth } : position;
    }

    protected override void OnDisable() => MoveCancel();

    private static Vector3 Flat(Vector3 direction)
    {
        direction.Y = 0;
        return direction.Length() > 1e-5f ? Vector3.Normalize(direction) : default;
    }

    private Quaternion Facing(Vector3 direction) => Flat(direction) == default ? Owner.Rotation : Rotations.Look(Flat(direction), Vector3.UnitY);

    private void Steer(float seconds)
    {
        _sinceNewGoal += seconds;
        var direction = Flat(Vector3.Lerp(_lastTargetPos, _targetPos, _sinceNewGoal / Param.SwimPosInterporationCoeff) - Owner.Position);
        Owner.Rotation = Quaternion.Slerp(Owner.Rotation, Facing(direction), Math.Min(1, _sinceNewGoal / Param.SwimRotInterporationCoeff));
        IsAlived = Vector3.Distance(_targetPos, Model.EatPoint.Position) < Param.SwimRotGoalDist;
        var forward = Owner.Forward;
        var ahead = Vector3.Dot(forward, direction);
        // The body bends if the goal is over 45 degrees off (a cosine of 0.707), and fully at 90. If it is behind, the bend is 0.75 to 1.
        var bend = IsAlived ? 0 : Param.SwimTurnWeight * (ahead <= 0 ? 0.75f - 0.25f * ahead : Math.Max(0, 0.707f - ahead) * 1.4144272f);
        var isRight = forward.Z * direction.X - forward.X * direction.Z > 0;
        _targetTurn = new(isRight ? 0 : bend, isRight ? bend : 0, Param.SwimTurnAnimationSpeed);
    }

    private async Task RepeatPick(CancellationToken moving)
    {
        while (!moving.IsCancellationRequested)
        {
            Motions.SetSpeed(1);
            Motions.Bite();
            await App.Frame.Delay(0.3f, moving);
        }
    }

    private Vector3 CalcTargetPosition(int remaining, int count, bool towardsTarget)
    {
        var part = (count - remaining) / (2f * count) + (towardsTarget ? 0.5f : 0) + (remaining >= 2 ? _random.Range(-0.1f, 0.1f) : 0);
        return Vector3.Lerp(_fightPath.Resistance, _fightPath.Target, part) with { Y = Defines.FishDepth };
    }

    private Tween MoveTo(Vector3 position, float seconds) => Tween.To(() => Owner.Position, to => Owner.Position = to, position, seconds);

    private Tween TurnTo(Quaternion rotation, float seconds) => Tween.To(() => Owner.Rotation, to => Owner.Rotation = to, rotation, seconds);

    /// <summary>The float hangs on the mouth, and would jump if the fish turned at once.</summary>
    private void TurnTowards(Vector3 direction)
    {
        var goal = Facing(direction);
        var degrees = Owner.Rotation.AngleTo(goal);
        var share = App.Time.Delta * Math.Min(TurnRate, MaxTurnSpeed / Math.Max(degrees, 1));
        Owner.Rotation = Quaternion.Slerp(Owner.Rotation, goal, Math.Min(share, 1));
    }

    private Tween DrawIn(Vector3 point) => IsBoss ? Pulling(point, _pullSeconds).With(Ease.Linear) : Circling(point, _pullSeconds);

    /// <summary>The fish hangs on the line, head away from the boat.</summary>
    private Tween Pulling(Vector3 point, float seconds)
    {
        return Tween.To(Begin, Follow, point, seconds);

        Vector3 Begin()
        {
            Motions.SetSpeed(3);
            Motions.Rampage();
            return Owner.Position;
        }

        void Follow(Vector3 position)
        {
            Owner.Position = position;
            TurnTowards(-Vector3.UnitZ);
        }
    }

    private Tween Circling(Vector3 point, float seconds)
    {
        _rotateDirection = _random.Range(0, 100) < 51 ? 1 : -1;
        return Tween.To(Begin, Follow, point, seconds).With(Ease.Linear);

        // The circle passes through the fish. If it began around it, the fish would jump, and with it the float that hangs on its mouth.
        Vector3 Begin()
        {
            Motions.SetSpeed(2);
            Motions.ResetAndSetTrigger(_rotateDirection < 1 ? "Rampage_Left" : "Rampage_Right");
            return Owner.Position - CircleOffset;
        }

        void Follow(Vector3 middle)
        {
            _battleAngle += App.Time.Delta * 360;
            var position = (middle + CircleOffset) with { Y = Defines.FishDepth };
            TurnTowards(position - Owner.Position);
            Owner.Position = position;
        }
    }
}
