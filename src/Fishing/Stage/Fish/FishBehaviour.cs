namespace Tesmira.Fishing;

/// <summary>
/// The life of one shadow on every device. The server decides what happens to it; only the device whose player got the bite asks
/// the server to pick, hit and catch. What an answer means for the player, the fish tells the presenter.
/// </summary>
public sealed partial class FishBehaviour : Component
{
    /// <summary>Seconds between two rolls for a bite.</summary>
    private const float CoolDownTime = 5;

    private FishInfo _info = new();
    private FishHit? _fishHit;
    private FishCatch? _fishCatch;
    private State _state;
    private CancellationTokenSource _stateCts = new();
    private CancellationTokenSource _rentalCts = new();
    private Action<bool>? _onBiteAnswer;

    /// <summary>The player whose float the fish is at.</summary>
    private string _anglerId = "";
    private bool _isFishOwner;
    private bool _isNearBuoy;
    private bool _isLocked;
    private bool _isFightEnd;
    private bool _wasHidden;
    private double _nextRollAt;
    private float _silentSeconds;

    [Inject]
    private readonly FishingPresenter _presenter;

    public enum State
    {
        NotInitialize,
        CanDelete,
        Hide,
        Swim,
        Pick,
        PreHit,
        Hit,
        Fight,
        CatchUp,
        MissRefund,
        MissConsume,
        HitError,
        Escape,
    }

    /// <summary>The fish's catch is in the event queue, so the server's next message that it has gone is ignored.</summary>
    public bool IsCatched { get; set; }
    public bool IsSwiming => _state == State.Swim;
    public bool IsEscape => _state == State.Escape;
    public bool CanDelete => _state == State.CanDelete;
    public bool IsBoss => FishInfo.IsFishBoss(Size);
    public FishInfo.FishSizeType Size => FishInfo.GetFishSizeType(_info.ShadowSize);

    /// <summary>Ends when the shadow goes back to its pool.</summary>
    public CancellationToken Ct => _rentalCts.Token;

    private FishShadowModel Model => field != null ? field : field = Owner.Require<FishShadowModel>();
    private FishMoveBehaviour Mover => field != null ? field : field = Owner.Require<FishMoveBehaviour>();
    private FishermanBehaviour? Angler => _presenter.FishermanOf(_anglerId);
    private int Id => _info.FishShadowId;
    private bool HoldsOwnBait => Id != 0 && _presenter.GetBiteFishId() == Id;
    private bool IsMissed => _state is State.CanDelete or State.MissRefund or State.MissConsume or State.Escape;
    private State TimeoutState => _presenter.IsTeamBattleMode ? State.MissConsume : State.MissRefund;

    public void Initialize(FishInfo info, FishBehaviourParam param, FishingStatus status)
    {
        _info = info;
        _fishHit = null;
        _fishCatch = null;
        _anglerId = "";
        _rentalCts = new();
        _isNearBuoy = false;
        _isFishOwner = false;
        _isLocked = false;
        _isFightEnd = false;
        IsCatched = false;
        _nextRollAt = 0;
        _silentSeconds = 0;
        _state = State.NotInitialize;
        Mover.Param = param;
        Mover.Status = status;
        Mover.IsBoss = IsBoss;
        Model.SetVisible(true, IsBoss, _presenter.IsHighRollerArea);
        SetState(State.Hide);
    }

    public State GetState() => _state;

    public SceneObject GetMouseTransform() => Model.EatPoint;

    /// <summary>Who has this fish on the line; null for nobody.</summary>
    public string? FighterId => _state is State.Hit or State.Fight ? _anglerId : null;

    /// <summary>A locked fish takes only the states that end it.</summary>
    public void SetStateLock(bool isLocked) => _isLocked = isLocked;

    public void SetState(State state)
    {
        var isFinal = state is State.CanDelete or State.CatchUp or State.MissRefund or State.MissConsume or State.Escape;
        if (state == _state || CanDelete || (!isFinal && (_isLocked || (state == State.Swim && IsEscape))))
            return;
        var left = _stateCts;
        _state = state;
        _stateCts = new();
        // Cancelled only now, because callbacks run synchronously and must see the new state.
        left.Cancel();
        Play(state, _stateCts.Token).Forget();
    }

    /// <summary>A hidden shadow first jumps to where the server has it: a new one further out than its goal, for a late viewer on its way.</summary>
    public void MoveToTargetPosition(Vector3 target, float movingSpeed)
    {
        if (_wasHidden)
        {
            Owner.Position = FishBehaviourManager.CalcFishPosition(_info.StartX, _info.StartZ);
            _wasHidden = false;
        }
        Mover.MoveToTargetPosition(target, movingSpeed, ignoreNearPoint: true);
    }

    /// <summary>The server moves the fish or takes it away. What players do to it comes with the answers below.</summary>
    public void SetFishInfoState(FishInfoState state, FishInfoStateReason reason)
    {
        OnServerMessage();
        var isOnLine = _state is State.PreHit or State.Hit or State.Fight;
        switch (state)
        {
            case FishInfoState.Move when _state == State.Hide:
                SetState(State.Swim);
                break;
            case FishInfoState.Escape or FishInfoState.Delete when IsCatched:
                IsCatched = false;
                break;
            case FishInfoState.Escape when !IsMissed && _state != State.CatchUp && !(isOnLine && _isFightEnd):
                SetState(isOnLine || _state == State.Pick ? TimeoutState : State.Escape);
                break;
            // A friend has landed a rare fish, in which all share: nothing has got away.
            case FishInfoState.Delete when reason == FishInfoStateReason.Bellwick:
                SetState(State.CanDelete);
                break;
            case FishInfoState.Delete:
                SetState(isOnLine || _state == State.Pick ? TimeoutState : State.CanDelete);
                break;
        }
    }

    /// <summary>A player's float has got a bite, or was refused it.</summary>
    public void OnPick(FishPick pick)
    {
        OnServerMessage();
        if (_state is not (State.Hide or State.Swim or State.CanDelete))
            return;
        // Another player's failed attempt doesn't take the fish from this user.
        if (_isFishOwner && pick.Success != (pick.UserId == _presenter.GetPumloId()))
        {
            _isFishOwner = false;
            ReleaseOwnBait();
        }
        if (!pick.Success)
            return;
        _anglerId = pick.UserId ?? "";
        SetState(State.Pick);
    }

    /// <summary>A player has hooked the fish, or was too late.</summary>
    public void OnHit(FishHit hit)
    {
        OnServerMessage();
        var hitter = hit.UserId ?? "";
        _fishHit = hit;
        _isFishOwner &= hitter == _presenter.GetPumloId();
        _presenter.OnHit(hitter, hit.Success, IsBoss);
        if (hit.Success)
        {
            _anglerId = hitter;
            SetState(State.Hit);
            return;
        }
        ReleaseBuoy();
        _anglerId = "";
        StopSplash();
        ReleaseOwnBait();
        SetState(_isFishOwner ? State.MissRefund : State.Swim);
    }

    /// <summary>The fight is over.</summary>
    public void OnCatch(FishCatch result)
    {
        OnServerMessage();
        _fishCatch = result;
        if (!result.Success)
            SetState(State.Escape);
        else if (result.IsCatch)
            SetState(State.CatchUp);
        else if (!IsMissed)
            SetState(State.MissConsume);
    }

    /// <summary>Skips the user's own damage, which was shown when they attacked.</summary>
    public void OnDamage(DGSTeamBattleFishDamage damage)
    {
        OnServerMessage();
        if (damage.UserId != _presenter.GetPumloId())
            OnTeamBattleFishDamage(damage, isFromServer: true);
    }

    protected override void OnUpdate()
    {
        if (_state == State.NotInitialize)
            return;
        if (_presenter.CanPlay)
        {
            _silentSeconds += App.Time.Delta;
            if (_silentSeconds >= Mover.Status.DGSTimeoutSeconds)
                SetState(State.CanDelete);
        }
        if (IsSwiming && !_isLocked && App.Time.Now >= _nextRollAt && _presenter.GetBiteFishId() == 0)
        {
            _onBiteAnswer ??= RollForBite;
            _presenter.CanBite(_info, Model.EatPoint, _onBiteAnswer);
        }
    }

    protected override void OnDisable()
    {
        _stateCts.Cancel();
        _rentalCts.Cancel();
    }

    /// <summary>Rolls once for each approach to a float, not in every frame that the fish spends near it.</summary>
    private void RollForBite(bool canBite)
    {
        var wasNear = _isNearBuoy;
        _isNearBuoy = canBite;
        if (wasNear || !canBite)
            return;
        _nextRollAt = App.Time.Now + CoolDownTime;
        if (App.Random.Next() > _presenter.GetRandomPickRate())
            return;
        _presenter.SetBiteFishId(Id);
        _isFishOwner = true;
        _presenter.SendPick(Id);
    }

    /// <summary>A fish that the server is silent about for too long is removed.</summary>
    private void OnServerMessage()
    {
        if (!Mover.Status.DbgForceDisableDGSTimeout)
            _silentSeconds = 0;
    }

    private void ReleaseOwnBait()
    {
        if (HoldsOwnBait)
            _presenter.SetBiteFishId(0);
    }

    private void ReleaseBuoy() => Angler?.SetBuoyRampageTarget(null);
}
