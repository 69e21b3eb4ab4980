namespace Tesmira.Fishing;

public enum FishermanState
{
    None,
    Ready,
    Cast,
    Sea,
    Move,
    Reelup,
    ReelupMiss,
    Pick,
    Hit,
    Fight,
    CatchUp,
    Miss,
    Result,
    ResultMiss,
    MissTimeout,
    MissError,
}

/// <summary>
/// One player with a rod. The user's own takes touches, stakes medals and sends its actions; all others replay the actions that
/// they receive.
/// </summary>
public sealed partial class FishermanBehaviour : Component, IKeepsUserBusy
{
    private const float ReelUpSeconds = 1.5f;
    private const float ResultCatchUpDelay = 2;
    private const float ResultMissDelay = 1;
    private const float MaxFightSeconds = 60;

    /// <summary>A shorter pause between two taps doesn't end those that run on.</summary>
    private const float PauseAfterTaps = 0.7f;

    /// <summary>Who still taps when they have been told for this long that they can cast means to cast.</summary>
    private const float MaxRunOnTapsSeconds = 2;
    private static readonly string[] PullAnimations = [VodoAnimationName.PullCenter, VodoAnimationName.PullLeft, VodoAnimationName.PullRight];

    private string _pumloId = "";
    private bool _isOwn;
    private FishermanState _state;
    private CancellationTokenSource _stateCts = new();

    /// <summary>While it is set, only a forced change of state counts.</summary>
    private bool _phaseLock;
    private double _nextCastAt;
    private double _nextBiteAt;
    private double _nextPullAt;
    private double _runOnTapsEndAt;
    private double _runOnTapsLimit;
    private int _pullIndex;

    [Inject]
    private readonly FishingPresenter _presenter;

    [Inject]
    private readonly EffectManager _effectManager;

    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly RodManager _rodManager;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly PlayerAvatars _playerAvatars;

    [Inject]
    private readonly HideViewReasonManager _hideViewReasonManager;

    [Inject]
    private readonly VodoAvatarController _avatars;

    [Inject]
    private readonly Camera _camera;

    /// <summary>The fish at the float; 0 for none.</summary>
    public int BiteFishId { get; set; }

    /// <summary>The fish of the current or the last fight.</summary>
    public int FoughtFishId { get; private set; }

    /// <summary>The user's pulls in a fight. Quicker taps are no more pulls.</summary>
    public Subject<Unit> OnPull { get; } = new();
    public bool IsFighting => _state == FishermanState.Fight;

    /// <summary>From a bite until the result has closed, and for the whole of a battle. A float may lie in the water for as long as it likes.</summary>
    public bool IsUserBusy =>
        _isOwn
        && (_presenter.IsTeamBattleMode || BiteFishId != 0 || _state is FishermanState.Fight or FishermanState.Result or FishermanState.ResultMiss);

    public bool IsCastingCoolDownTime => App.Time.Now < _nextCastAt;
    public bool IsBuoyCoolDownTime => App.Time.Now < _nextBiteAt;
    public bool CanCastAction => _state == FishermanState.Ready && !_isCollecting && _presenter.FishingManager?.CanCast(_pumloId) == true;
    public bool IsReadyToCast =>
        CanCastAction && _presenter.IsReadyToFishing && _presenter.CanPlay && !IsCastingCoolDownTime && !_phaseLock && !_isFlying;
    public bool IsAbleCastAction => IsReadyToCast && !HasRunOnTaps;
    public bool CanReelAction => IsInWater && !_isCollecting;
    public bool IsAbleReelAction => CanReelAction && !IsCastingCoolDownTime && _presenter.CanPlay;

    /// <summary>Whether the user's taps run on from a fight or a celebration. They would cost medals, and close the catch's card unread; where casts are free, they count.</summary>
    public bool HasRunOnTaps => _presenter.CostsMedals && App.Time.Now < Math.Min(_runOnTapsEndAt, _runOnTapsLimit);
    public bool IsInWater => _state is FishermanState.Sea or FishermanState.Move;

    public async Task Initialize(string pumloId)
    {
        _pumloId = pumloId;
        _isOwn = _playerManager.IsPlayer && _playerManager.IsOwnSelfVodoPlayerPumloId(pumloId);
        _rodManager.Equip(pumloId);
        await CreateBuoyObjectAsync();
        ListenToActions();
        ChangeState(FishermanState.Ready);
        // Players can fish without a rod, so it may load later.
        await _rodManager.Loading.WaitAsync(Lifetime);
        _rodManager.Equip(pumloId);
        if (GetBuoyObject() is { } buoy)
            _rodManager.AttachFishingLineToBuoy(pumloId, buoy, _isOwn);
    }

    public FishermanState GetState() => _state;

    public bool IsState(FishermanState state) => _state == state;

    public void SetCastingCoolDownTime(float seconds) => _nextCastAt = App.Time.Now + seconds;

    public void ChangeState(FishermanState next, bool forceChange = false)
    {
        if ((_phaseLock && !forceChange) || next == _state)
            return;
        if (_isOwn && IsFighting)
        {
            _soundManager.StopManagementSE(VodoSoundNames.SeFishBattlesplash01);
            _soundManager.StopManagementSE(VodoSoundNames.SeFishBattlesplash02);
        }
        var left = _stateCts;
        _state = next;
        _stateCts = new();
        _phaseLock = next is FishermanState.Ready or FishermanState.Result or FishermanState.ResultMiss;
        // Cancelled only now, because callbacks run synchronously and must see the new state.
        left.Cancel();
        Run(next, _stateCts.Token).Forget();
    }

    public void ForceReady(bool forceChange)
    {
        if (_state is FishermanState.Ready or FishermanState.None)
            return;
        if (_isOwn && _presenter.RefundBetMedal() && IsFighting)
            _presenter.OnOwnCast.OnNext(OwnCastStep.BetReturned);
        ChangeState(FishermanState.Ready, forceChange);
    }

    /// <summary>Whether the float lies still, and close in front of this fish's mouth.</summary>
    public bool CanBite(SceneObject mouth)
    {
        if (_state != FishermanState.Sea || BiteFishId != 0 || IsBuoyCoolDownTime || IsCastingCoolDownTime || GetBuoyPivotTransform() is not { } bait)
            return false;
        var toBait = (bait.Position - mouth.Position) with { Y = 0 };
        return toBait.Length() <= Defines.BiteDistance
            && Vector3.Dot(toBait, mouth.Forward) >= toBait.Length() * MathF.Cos(float.DegreesToRadians(Defines.BiteAngle / 2));
    }

    public void PlayRodAnimation(string name) => _rodManager.PlayRodAnimation(_pumloId, name);

    /// <summary>Only the user's own fisherman plays motions; the avatar controller shows them to the others.</summary>
    public Task PlayAvatarAnimationAsync(string name, bool forcePlay = false) =>
        _isOwn ? _avatars.PlayAnimationAsync(_pumloId, name, forcePlay, isShare: true) : Task.CompletedTask;

    /// <inheritdoc cref="PlayAvatarAnimationAsync"/>
    public void PlayAvatarAnimation(string name, bool forcePlay = false) => PlayAvatarAnimationAsync(name, forcePlay).Forget();

    public void PlayAvatarResultAnimation(bool isCatch) =>
        PlayAvatarAnimation(VodoAnimationName.GetRandomRodResultAnimation(isCatch, _playerAvatars.GetAnimationType(_pumloId)));

    public void PlayFightAnimation(bool isBoss)
    {
        PlayRodAnimation(isBoss ? RodAnimationNames.BattleBoss : RodAnimationNames.Battle);
        PlayAvatarAnimation(isBoss ? VodoAnimationName.WindUpLoopBattleBoss : VodoAnimationName.WindUpLoopBattle);
    }

    public void PlayAvatarIdleAnimationIfReady()
    {
        if (_state == FishermanState.Ready && !_isFlying)
            _avatars.PlayIdleAnimation(_pumloId, forcePlay: false, isSelfPlay: true);
    }

    public async Task RaiseRodAction(bool isCatch)
    {
        _avatars.ResetTriggers(_pumloId, [VodoAnimationName.Idle, .. PullAnimations]);
        PlayRodAnimation(isCatch ? RodAnimationNames.Pull : RodAnimationNames.Miss);
        await PlayAvatarAnimationAsync(VodoAnimationName.RodBack);
        PlayRodAnimation(RodAnimationNames.Idle);
    }

    protected override void OnUpdate()
    {
        if (_isOwn && (IsFighting || HasRunOnTaps) && InputUtility.IsTouching())
            _runOnTapsEndAt = App.Time.Now + PauseAfterTaps;
        while (_actions.TryDequeue(out var action))
            Execute(action);
    }

    protected override void OnDestroy()
    {
        _stateCts.Cancel();
        RemoveBuoy();
    }

    /// <summary>Runs what a state does. A state that has a next one changes to it even if this fails.</summary>
    private async Task Run(FishermanState state, CancellationToken token)
    {
        if (_isOwn && IsInWater)
            _presenter.OnOwnCast.OnNext(OwnCastStep.FloatOnWater);
        try
        {
            await (
                state switch
                {
                    FishermanState.Ready => ReadyAsync(token),
                    FishermanState.Cast => App.Frame.Next(token).AsTask(),
                    FishermanState.Reelup or FishermanState.ReelupMiss => ReelUpAsync(isMiss: state == FishermanState.ReelupMiss, token),
                    FishermanState.Fight => FightAsync(token),
                    FishermanState.Miss => UpBuoy(immediate: false, withRodBack: true, token),
                    FishermanState.Result or FishermanState.ResultMiss => ResultAsync(isCatch: state == FishermanState.Result, token),
                    _ => Task.CompletedTask,
                }
            );
        }
        finally
        {
            if (!token.IsCancellationRequested)
            {
                _phaseLock = false;
                ChangeState(
                    state switch
                    {
                        FishermanState.Cast => FishermanState.Sea,
                        FishermanState.Miss => FishermanState.ResultMiss,
                        FishermanState.Reelup or FishermanState.ReelupMiss or FishermanState.Result or FishermanState.ResultMiss =>
                            FishermanState.Ready,
                        _ => state,
                    }
                );
            }
        }
    }

    private async Task ReadyAsync(CancellationToken token)
    {
        BiteFishId = 0;
        _presenter.FishingManager?.OnReady(_pumloId);
        UpBuoy(immediate: true, withRodBack: false, token).Forget();
        HideSplashEffects();
        PlayRodAnimation(RodAnimationNames.Idle);
        // Other players' fishermen can cast again without the waits below, which are for the user's own screen.
        if (!_isOwn)
            return;
        StopReelSound();
        _presenter.VibrateStop();
        await App.Frame.Until(() => _presenter.CanPlay && _presenter.IsReadyToFishing, token);
        _presenter.RefundBetMedal();
        _presenter.OnOwnCast.OnNext(OwnCastStep.Ready);
        await App.Frame.Until(() => !_presenter.AwaitsMenus.Value.CurrentValue, token);
        _hideViewReasonManager.Remove(HideViewReason.NowCasting);
        PlayAvatarAnimation(VodoAnimationName.Idle);
        SyncBuoyAnimator(FloatIdle);
        _presenter.CheckAndOpenMedalQuickView();
        _runOnTapsLimit = App.Time.Now + MaxRunOnTapsSeconds;
    }

    private async Task ReelUpAsync(bool isMiss, CancellationToken token)
    {
        if (_isOwn)
            StopReelSound();
        if (isMiss)
            PlayAvatarResultAnimation(isCatch: false);
        UpBuoy(immediate: false, withRodBack: !isMiss, token).Forget();
        await App.Frame.Delay(ReelUpSeconds, token);
    }

    private async Task FightAsync(CancellationToken token)
    {
        FoughtFishId = BiteFishId;
        PlayRodAnimation(RodAnimationNames.Pull);
        PlayAvatarAnimation(VodoAnimationName.CatchFish);
        SetBuoySync(false);
        if (!_isOwn)
            return;
        _runOnTapsLimit = double.PositiveInfinity;
        _splashPull!.Restart();
        await App.Frame.Delay(MaxFightSeconds, token);
        SendPlayerReelUpBuoy(isMiss: false, toReady: true);
        ForceReady(forceChange: false);
        _effectManager.EndCautionEffect(EffectManager.EffectName.FisihngSplashPreCatchUp, _pumloId);
    }

    private async Task ResultAsync(bool isCatch, CancellationToken token)
    {
        await UpBuoy(immediate: false, withRodBack: true, token);
        PlayAvatarResultAnimation(isCatch);
        _presenter.FishingManager?.OnFightEnd(_pumloId);
        await App.Frame.Delay(isCatch ? ResultCatchUpDelay : ResultMissDelay, token);
        if (isCatch && _isOwn)
            await App.Frame.Until(() => _presenter.CanPlay, token);
    }

    private void StopReelSound() => _soundManager.StopManagementSE(VodoSoundNames.SeRodReelloop01);
}
