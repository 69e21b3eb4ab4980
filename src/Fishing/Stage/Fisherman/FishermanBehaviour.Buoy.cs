/*
 * Creates the fisherman's float, reels it in, lifts it out of the water and redraws the line to
 * it. ReelAction moves the float a little per call; close to the player it sends a reel-up, and
 * the state which that action sets calls UpBuoy. UpBuoy and a cast share _buoyMove, _isFlying and
 * _isCollecting, so whichever starts kills the running movement first. Until CreateBuoyObjectAsync
 * has set _buoy, GetBuoyObject gives null and the setters that go through it do nothing.
 */
namespace Tesmira.Fishing;

// The float: reeling it in, taking it up, and the line to it.
public sealed partial class FishermanBehaviour
{
    private const string FloatIdle = "float_idle";
    private const float ReelSpeed = 2;
    private const float ReelUpDistance = 0.2f;
    private const float CenterX = -1.53f;
    private const float ReturnZ = -1;
    private const float ResistanceZ = -4;
    private static readonly string[] BuoySuffixes = ["R", "B", "G", "Y"];

    private BuoyBehaviour? _buoy;
    private Tween? _buoyMove;
    private SceneObject? _splash;
    private SceneObject? _splashPull;
    private SceneObject? _splashNibble;
    private SceneObject? _marker;
    private bool _isFlying;
    private bool _isCollecting;

    [Inject]
    private readonly VodoResourceManager _resourceManager;

    public bool IsActiveBuoy => _buoy != null && _buoy.Owner.ActiveInScene;

    /// <summary>Runs after the rod has moved to the hand, and the float to its fish.</summary>
    protected override int LateOrder => 35;

    /// <summary>
    /// The ?. operator looks only at the reference and skips any != that the type defines, so
    /// callers pass through this test before they use it.
    /// </summary>
    private BuoyBehaviour? Buoy() => _buoy != null ? _buoy : null;

    private Vector3 RodTip => (_rodManager.GetRopTipObject(_pumloId) ?? Owner).Position;

    public SceneObject? GetBuoyObject() => Buoy()?.Owner;

    public SceneObject? GetBuoyPivotTransform() => Buoy()?.Pivot;

    /// <summary>Where the float comes back to.</summary>
    public Vector3 GetBuoyRootPosition() =>
        new(_playerAvatars.GetAvatarControllerTransformByPumloId(_pumloId)?.Position.X ?? CenterX, Defines.FishDepth, ReturnZ);

    /// <summary>Where a fighting fish pulls to.</summary>
    public Vector3 GetResistancePosition() => new(float.Lerp(CenterX, GetBuoyRootPosition().X, 0.5f), Defines.FishDepth, ResistanceZ);

    public void SetBuoyRampageTarget(SceneObject? mouth) => Buoy()?.Target = mouth;

    /// <summary>Does nothing if another fish has taken the float by now.</summary>
    public void ReleaseBuoyFrom(SceneObject mouth)
    {
        if (Buoy()?.Target == mouth)
            SetBuoyRampageTarget(null);
    }

    /// <summary>
    /// Off from the start of a cast, a fight or a take-up, while each device moves the float
    /// itself; Land turns it on again.
    /// </summary>
    public void SetBuoySync(bool isShared) => GetBuoyObject()?.Get<SynchronizedTransform>()?.IsSyncPosition = isShared;

    public void SetBuoyVisibility(bool visible)
    {
        // A leftover offset of the pivot would make OnLate of the float shift the root once it is
        // shown again.
        if (!visible)
            Buoy()?.ResetBuoyPivotPosition(updateRootPosition: false);
        GetBuoyObject()?.Active = visible;
    }

    public void SyncBuoyAnimator(string trigger)
    {
        GetBuoyObject()?.GetBelow<Animator>()?.Trigger(trigger);
        if (trigger != FloatIdle && _splashNibble != null)
            _splashNibble.Restart();
    }

    public void HideSplashEffects()
    {
        foreach (var effect in (ReadOnlySpan<SceneObject?>)[_splash, _splashPull, _splashNibble])
            if (effect != null)
                effect.Active = false;
    }

    public void RemoveBuoy()
    {
        // The marker hangs on the float's parent, not on the float, so it needs its own call.
        GetBuoyObject()?.Destroy();
        if (_marker != null)
            _marker.Destroy();
    }

    /// <summary>Shows another player's float to a user who joined after its cast: it lies where the fish bites.</summary>
    public void ShowMissedCast(Vector3 position)
    {
        if (_isOwn || IsActiveBuoy || GetBuoyObject() is not { } buoy)
            return;
        buoy.Position = position with { Y = Defines.BuoyDepth };
        buoy.Active = true;
        ChangeState(FishermanState.Sea, forceChange: true);
    }

    public void ReelAction()
    {
        var buoy = GetBuoyObject()!;
        // Height is left out, because the float lies at another depth than the point it returns
        // to.
        var toRoot = (GetBuoyRootPosition() - buoy.Position) with { Y = 0 };
        // At speed 2, a float 3 away needs (3 - 0.2) / 2 = 1.4 seconds to get here. Below,
        // Math.Min keeps a long frame from overshooting, and the length there is above 0.2, so
        // Normalize never divides by zero.
        if (toRoot.Length() <= ReelUpDistance)
            SendPlayerReelUpBuoy(isMiss: false, toReady: true);
        else
            buoy.Position += Vector3.Normalize(toRoot) * Math.Min(toRoot.Length(), ReelSpeed * App.Time.Delta);
        // Pushed on with each reeling step, so CanBite refuses until CoolTimeBuoy has passed since
        // the last one.
        _nextBiteAt = App.Time.Now + Defines.CoolTimeBuoy;
    }

    /// <summary>Takes the float out of the water. Cancelling finishes the movement at once.</summary>
    public async Task UpBuoy(bool immediate, bool withRodBack, CancellationToken token)
    {
        // A second call returns at once and doesn't wait for the take-up that is already running.
        if (_isCollecting || !IsActiveBuoy)
            return;
        _buoyMove?.Kill();
        _isCollecting = true;
        SetBuoySync(false);
        SetBuoyRampageTarget(null);
        // Needs the target cleared first, or OnLate would put the pivot back at the mouth. The
        // root moves to the pivot, so the float leaves from where it was last seen.
        _buoy!.ResetBuoyPivotPosition(updateRootPosition: true);
        PlayRodAnimation(RodAnimationNames.Idle);
        HideSplashEffects();
        if (withRodBack && !immediate)
            PlayAvatarAnimation(VodoAnimationName.RodBack);
        // Kept in a local as well, because a new cast may replace _buoyMove while this call still
        // waits.
        var collecting = _buoy.Owner.MoveTo(RodTip, 0.25f).Then(Collected);
        _buoyMove = collecting;
        if (immediate)
            collecting.Complete();
        using var hurry = token.Register(collecting.Complete);
        await collecting.Finished();
        // The float is put away by now, but a cancelled caller must not go on: ResultAsync would
        // play its result in a state that has ended.
        token.ThrowIfCancellationRequested();

        void Collected()
        {
            SetBuoyVisibility(false);
            SetCastingCoolDownTime(Defines.CoolTimeUpBuoy);
            // A cast that was killed in the air doesn't reach Land, so its flag is cleared here.
            _isFlying = false;
            _isCollecting = false;
        }
    }

    protected override void OnLate()
    {
        if (_rodManager.GetFishingLine(_pumloId) is not { } line)
            return;
        line.SetVisible(IsActiveBuoy && _rodManager.GetRopTipObject(_pumloId) is { ActiveInScene: true });
        line.Regenerate();
    }

    private async Task CreateBuoyObjectAsync()
    {
        // Slots 0 to 3 pick R, B, G and Y; any other number gives null, and this player gets no
        // float.
        if (BuoySuffixes.ElementAtOrDefault(_playerManager.GetPlayerSlotNum(_pumloId)) is not { } suffix)
            return;
        var style = _pumloId == _playerManager.GetMonitorPlayerPumloId() ? "Float_Player_" : "Float_Guest_";
        await _resourceManager.LoadWithRetries<ObjectTemplate>($"Prefabs/Float/{style}{suffix}.prefab", Lifetime);
        if (await _resourceManager.InstantiatePrefabToScreen($"Float/{style}{suffix}", Lifetime) is not { } buoy)
            return;
        buoy.Name = "buoy:" + _pumloId;
        _buoy = buoy.Require<BuoyBehaviour>();
        buoy.Require<SynchronizedTransform>().SetId(_pumloId, "buoy");
        // Initialize awaits this method before the first Ready, so no cast of the user's can start
        // before the effects below are made.
        if (!_isOwn)
            return;
        _splash = await _effectManager.CreateEffect("ef_float_splash", _buoy.Pivot, isAttachAutoDisable: false);
        _splashPull = await _effectManager.CreateEffect("ef_float_splash_pull", _buoy.Pivot, isAttachAutoDisable: false);
        _splashNibble = await _effectManager.CreateEffect(EffectManager.EffectName.BuoySplashSmall, _buoy.Pivot, isAttachAutoDisable: false);
        _marker = await _effectManager.CreateEffect(EffectManager.EffectName.FishingTarget, buoy.Parent!, isAttachAutoDisable: false);
    }
}
