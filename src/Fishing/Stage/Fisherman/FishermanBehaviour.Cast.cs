/*
 * Chooses by state what a touch does: it casts when ready, pulls in a fight, and reels while the
 * finger stays down and the float is in the water. A cast finds the touched spot on the water by a
 * ray and wraps it in an action, which waits in _actions until OnUpdate passes it to Execute.
 * CastingBuoyExec then plays the flight, and Land ends it in the state Sea, where fish can bite.
 * TouchActionDown has to come before TouchAction, as it notes the time that tells a tap from a
 * hold.
 */
using System.Text.Json;

namespace Tesmira.Fishing;

// From the touch to the float on the water. A cast or a reel-up goes to the server and into the fisherman's own queue, so that every device runs
// the same code for it.
public sealed partial class FishermanBehaviour
{
    private const string RelayKey = "custom_property";
    private const string CastTargetObjectName = "BuoyFloor";
    private const float CastingBuoyAnimationDelay = 0.08f;

    /// <summary>No float lands nearer to the camera: there only a wide window shows it, and others may watch in narrow ones.</summary>
    private const float NearestFloatZ = -4;

    /// <summary>Only a touch that lasts longer reels. Hasty taps leave the float where it is.</summary>
    private const float MaxTapSeconds = 0.3f;
    private static readonly JsonSerializerOptions ActionFormat = JsonSerializerOptions.Web;

    private readonly RayHit[] _touchHits = new RayHit[16];
    private readonly Queue<DGSPlayerAction> _actions = [];
    private int _sendCount;
    private double _touchedAt;

    [Inject]
    private readonly VodoDedicatedGameService _gameServer;

    public enum DGSCustomPropertyCommandEnum
    {
        Void,
        PlayerCast,
        PlayerReel,
    }

    public Subject<Unit> OnReelComplete { get; } = new();

    public void TouchActionDown(Vector2 point)
    {
        _touchedAt = App.Time.Now;
        if (IsAbleCastAction && _presenter.CheckEnoughMedalForCasting())
            Cast(point);
        else if (IsFighting && App.Time.Now >= _nextPullAt)
        {
            // Steps on by at least one and wraps round: from index 2 a step of 2 gives (2 + 2) % 3
            // = 1. A step below the length can't repeat the last pull.
            _pullIndex = (_pullIndex + App.Random.Range(1, PullAnimations.Length)) % PullAnimations.Length;
            _nextPullAt = App.Time.Now + Defines.CoolTimeFightPlayerAnimation;
            PlayAvatarAnimation(PullAnimations[_pullIndex]);
            PlayRodAnimation(RodAnimationNames.Pull);
            _splash!.Restart();
            OnPull.OnNext(default);
        }
    }

    /// <summary>Called in every frame while the finger stays down.</summary>
    public void TouchAction()
    {
        if (!IsAbleReelAction || BiteFishId != 0 || App.Time.Now - _touchedAt < MaxTapSeconds)
            return;
        // True only in the first reeling frame, since the state is Move from then on; so the loop
        // sound and the motions start once per hold.
        if (_state == FishermanState.Sea)
        {
            ChangeState(FishermanState.Move);
            _soundManager.PlayManagementSE(VodoSoundNames.SeRodReelloop01, canMultiplePlay: true);
            PlayAvatarAnimation(VodoAnimationName.WindUpLoop);
            PlayRodAnimation(RodAnimationNames.WindUp);
        }
        ReelAction();
    }

    public void TouchActionUp()
    {
        if (IsInWater)
        {
            // Cast lasts one frame, after which Run changes to Sea. CanBite refuses until then.
            ChangeState(FishermanState.Cast);
            PlayAvatarAnimation(VodoAnimationName.ThrowLoop);
            PlayRodAnimation(RodAnimationNames.Idle);
        }
        if (!IsFighting)
            StopReelSound();
    }

    /// <summary>False when the touch misses the water.</summary>
    public bool CastToTargetPosition(Vector2 point)
    {
        var hits = App.Physics.CastAll(_camera.RayThrough(point), _touchHits, distance: 100, triggers: true);
        // The buffer is reused and keeps older hits behind the new ones, so the search stops after
        // the first "hits" entries.
        var water = Array.FindIndex(_touchHits, 0, hits, hit => hit.Collider.Name == CastTargetObjectName);
        if (water < 0 || _buoy == null)
            return false;
        _soundManager.PlaySE(VodoSoundNames.SeRodCast01);
        var position = _touchHits[water].Point;
        // A touch at Z -5.2 lands at -4, one at -3 stays. Y is sent but not used: CastingBuoyExec
        // puts the float at BuoyDepth.
        SendPlayerAction(new() { IsCast = true, Position = new(position.X, position.Y, Math.Max(position.Z, NearestFloatZ)) });
        // The state is still Ready until the queue runs, so this wait keeps a second touch from
        // casting again meanwhile.
        SetCastingCoolDownTime(Defines.CoolTimeCasting);
        return true;
    }

    /// <summary>
    /// IsCast stays false, which is how Execute knows a reel-up.
    /// </summary>
    public void SendPlayerReelUpBuoy(bool isMiss, bool toReady) => SendPlayerAction(new() { IsMiss = isMiss, ToReady = toReady });

    public void SendPlayerAction(DGSPlayerAction action)
    {
        // A device that isn't a player neither sends nor queues anything.
        if (!_playerManager.IsPlayer)
            return;
        _sendCount++;
        action = action with { PumloId = _pumloId, SendIdForDebug = $"{_pumloId[..Math.Min(4, _pumloId.Length)]}:{_sendCount}" };
        var data = JsonSerializer.SerializeToNode(action, ActionFormat)!.AsObject();
        _gameServer.SendKeyValueParam(
            RelayKey,
            new DGSCustomProperty
            {
                UserId = _pumloId,
                CommandId = (int)action.Command,
                Data = data,
            }
        );
        // Runs with the next OnUpdate, without waiting for the server.
        AddQueue(action);
    }

    public void AddQueue(DGSPlayerAction action) => _actions.Enqueue(action);

    private void Cast(Vector2 point)
    {
        // Medals are staked only after the touch has hit the water, so a miss costs nothing.
        if (!CastToTargetPosition(point))
            return;
        _presenter.OnOwnCast.OnNext(OwnCastStep.Cast);
        _presenter.TempBetMedalForCasting();
        // ReadyAsync removes this reason again when the next turn is ready.
        _hideViewReasonManager.Add(HideViewReason.NowCasting, () => _hideViewReasonManager.IsActiveIfIgnoreReasons(HideViewReason.NowCasting));
    }

    /// <summary>Skips the user's own actions: the server returns them for the viewers, and they have already run here.</summary>
    private void ListenToActions() =>
        _gameServer
            .Messages<DGSCustomProperty>(RelayKey)
            .Where(message => !_isOwn && message.UserId == _pumloId && message.Data is not null)
            .Subscribe(message =>
                AddQueue(message.Data.Deserialize<DGSPlayerAction>(ActionFormat)! with { Command = (DGSCustomPropertyCommandEnum)message.CommandId })
            )
            .AddTo(this);

    private void Execute(DGSPlayerAction action)
    {
        // Casts and reel-ups both carry PlayerCast, the default of the record; other commands end
        // here.
        if (action.Command != DGSCustomPropertyCommandEnum.PlayerCast)
            return;
        if (action.IsCast)
        {
            CastingBuoyExec(action);
            return;
        }
        if (action.ToReady)
        {
            SetCastingCoolDownTime(Defines.CoolTimeCasting);
            ChangeState(action.IsMiss ? FishermanState.ReelupMiss : FishermanState.Reelup);
        }
        // Tells that the action has run, not that the float is up: UpBuoy may still be moving it.
        // It also fires when ToReady is false and the state stays as it is.
        OnReelComplete.OnNext(default);
    }

    private void CastingBuoyExec(DGSPlayerAction cast)
    {
        if (GetBuoyObject() is not { } buoy)
            return;
        var end = new Vector3(cast.Position.X, Defines.BuoyDepth, cast.Position.Z);
        _presenter.ResetCameraIfSelf(_pumloId);
        if (_isOwn)
        {
            VodoCameraEffectUtility.SetCameraEffect(false);
            _marker!.Position = end;
            _marker.ShowFor(1.3f, Lifetime).Forget();
        }
        // A new cast means that the player's last turn is over, even if this device is still playing it.
        ChangeState(FishermanState.Ready, forceChange: true);
        // Stops an earlier flight or take-up, which would otherwise pull the same float elsewhere.
        // The flags below then describe the new flight alone.
        _buoyMove?.Kill();
        _isFlying = true;
        _isCollecting = false;
        SetBuoyRampageTarget(null);
        SetBuoySync(false);
        _presenter.FishingManager?.OnCasted(_pumloId);
        PlayAvatarAnimation(VodoAnimationName.FishingRod, forcePlay: true);
        PlayRodAnimation(RodAnimationNames.Cast);
        _rodManager.GetEquippedRodModel(_pumloId)?.RodObject.Find(RodValues.RodTrailEffectNameBase + 3)?.Restart();
        // Read before the wait, so the start and the path stay fixed while the rod swings.
        var start = RodTip;
        // The float appears at the rod tip after 0.08 seconds and flies for 0.5. Its middle point
        // lies 60 % of the way along and 2 above the tip: from Z 0 to Z 10, with the tip at height
        // 1.5, that is Z 6 and height 3.5.
        _buoyMove = new Sequence()
            .Wait(CastingBuoyAnimationDelay)
            .Call(() =>
            {
                buoy.Position = start;
                buoy.Active = true;
            })
            .Append(buoy.MoveThrough([Vector3.Lerp(start, end, 0.6f) with { Y = start.Y + 2 }, end], 0.5f))
            .Then(() => Land(buoy, end))
            .BoundTo(buoy);
    }

    private void Land(SceneObject buoy, Vector3 position)
    {
        if (_isOwn)
        {
            _soundManager.PlaySE(VodoSoundNames.SeRodCastsplash01);
            _splash!.Restart();
            SetCastingCoolDownTime(Defines.CoolTimeCasting);
        }
        // Set while sharing is still off, so that it starts from the landing spot.
        buoy.Require<SynchronizedTransform>().SetPositionForce(position);
        SetBuoySync(true);
        SyncBuoyAnimator(FloatIdle);
        _isFlying = false;
        // Forced, because Ready may still hold the phase lock, for example while it waits for
        // menus to close.
        ChangeState(FishermanState.Sea, forceChange: true);
    }

    /// <summary>A cast to a position, or a reel-up.</summary>
    public sealed record DGSPlayerAction
    {
        public string PumloId { get; init; } = "";
        public DGSCustomPropertyCommandEnum Command { get; init; } = DGSCustomPropertyCommandEnum.PlayerCast;
        public string? SendIdForDebug { get; init; }
        public Place Position { get; init; }
        public bool IsCast { get; init; }
        public bool IsMiss { get; init; }
        public bool ToReady { get; init; }
    }

    /// <summary>
    /// Its coordinates are properties, which System.Text.Json writes by default; it would leave out
    /// plain fields.
    /// </summary>
    public readonly record struct Place(float X, float Y, float Z);
}
