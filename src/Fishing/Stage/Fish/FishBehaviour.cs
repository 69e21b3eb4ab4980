namespace Tesmira.Fishing;

/// <summary>
/// The life of one shadow on every device. The server decides what happens; only the device whose player got the bite asks it
/// to pick, hit and catch.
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

    /// <summary>Handles the server's states of the fish itself. What players do to it comes with the responses to their requests.</summary>
    public void SetFishInfoState(FishInfoState state)
    {
        if (state is FishInfoState.Idle or FishInfoState.Move or FishInfoState.Escape or FishInfoState.Delete)
            SetFishInfoState("", state, null);
    }

    public void SetFishInfoState(string pumloId, FishInfoState state, DGSSchema? response)
    {
        if (!Mover.Status.DbgForceDisableDGSTimeout)
            _silentSeconds = 0;
        var isOnLine = _state is State.PreHit or State.Hit or State.Fight;
        switch (state, response)
        {
            case (FishInfoState.Move, _) when _state == State.Hide:
                SetState(State.Swim);
                break;
            case (FishInfoState.Pick, FishPick pick) when _state is State.Hide or State.Swim or State.CanDelete:
                OnPick(pumloId, pick.Success);
                break;
            case (FishInfoState.Hit, FishHit hit):
                OnHit(pumloId, hit);
                break;
            case (FishInfoState.Catch, FishCatch result):
                _fishCatch = result;
                if (!result.Success || result.IsCatch || !IsMissed)
                    SetState(
                        !result.Success ? State.Escape
                        : result.IsCatch ? State.CatchUp
                        : State.MissConsume
                    );
                break;
            case (FishInfoState.Escape or FishInfoState.Delete, _) when IsCatched:
                IsCatched = false;
                break;
            case (FishInfoState.Escape, _) when !IsMissed && _state != State.CatchUp && !(isOnLine && _isFightEnd):
                SetState(isOnLine || _state == State.Pick ? TimeoutState : State.Escape);
                break;
            case (FishInfoState.Delete, _):
                SetState(isOnLine || _state == State.Pick ? TimeoutState : State.CanDelete);
                break;
            case (FishInfoState.TeamBattleDamage, DGSTeamBattleFishDamage damage):
                OnTeamBattleFishDamage(damage, isFromServer: true);
                break;
        }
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

    private void OnPick(string picker, bool success)
    {
        // Another player's failed attempt doesn't take the fish from this user.
        if (_isFishOwner && success != (picker == _presenter.GetPumloId()))
        {
            _isFishOwner = false;
            ReleaseOwnBait();
        }
        if (!success)
            return;
        _anglerId = picker;
        SetState(State.Pick);
    }

    private void OnHit(string hitter, FishHit hit)
    {
        _fishHit = hit;
        _isFishOwner &= hitter == _presenter.GetPumloId();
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

    private void ReleaseOwnBait()
    {
        if (HoldsOwnBait)
            _presenter.SetBiteFishId(0);
    }

    private void ReleaseBuoy() => Angler?.SetBuoyRampageTarget(null);
}
