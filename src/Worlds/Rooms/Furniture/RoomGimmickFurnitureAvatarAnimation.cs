/*
 * Plays an animation on the avatar of the member who used the piece, while parts of the piece
 * follow that avatar. InvokeAction packs the member's id into the mode; a device that receives it
 * unpacks it in OnSetMode, finds the avatar and starts ActAsync, which attaches the parts and
 * plays entry, loop and exit. _actor and _action belong to the latest use. ResetAction puts
 * everything at rest, and must run before another use starts and when the piece is destroyed.
 */
namespace Tesmira.Worlds;

/// <summary>Animates the member who taps it: they take it in hand, or cheer with it. Its mode tells all devices which member it is.</summary>
public sealed class RoomGimmickFurnitureAvatarAnimation : RoomFurniture, IActionableFurniture, IHostGimmickFurniture
{
    /// <summary>A mode is the member's id times this, plus a count that makes each use a change.</summary>
    private const int ModesPerMember = 10000;
    private const float ModeResetSeconds = 3;

    [Authored]
    private readonly WorldPhaseAnimation _standAnimation;

    [Authored]
    private readonly WorldPhaseAnimation? _onRideAnimation;

    /// <summary>Seconds until the parts go back, from the start; for a loop, from its end.</summary>
    [Authored]
    private readonly float _resetFurnitureDelay = 1;

    [Authored]
    private readonly List<MoveTargetGimmickSetting> _moveTargetGimmickSettings = [];

    /// <summary>Seconds until the parts follow the avatar.</summary>
    [Authored]
    private readonly float _moveTime;

    /// <summary>Whether the motion lasts until the same member taps again.</summary>
    [Authored]
    private readonly bool _isLoop;

    /// <summary>The first is shown at rest, each other from its time on.</summary>
    [Authored]
    private readonly List<SceneObject> _switchObject = [];

    [Authored]
    private readonly List<float> _switchTimes = [];

    [Authored]
    private readonly float _resetTime = 1;

    [Authored]
    private readonly bool _isScaleByRootScale;

    [Authored]
    private readonly float _scaleOffset = 1;

    [Authored]
    private readonly Vector2 _scaleMinMax = new(0.5f, 2);

    [Inject]
    private readonly WorldAvatarManager _avatarManager;

    [Inject]
    private readonly GiftManagerService _giftManagerService;

    /// <summary>
    /// Stays set after the animation until ResetAction clears it. Phases must not be read without
    /// it.
    /// </summary>
    private SimpleWorldAvatarContext? _actor;
    private CancellationTokenSource? _action;
    /// <summary>
    /// True only during the loop phase. Clearing it is the signal for PlayAsync to go on to the
    /// exit.
    /// </summary>
    private bool _isPlayingLoopMotion;
    private bool _isChaseTargetBone;
    private bool _isHost;
    private int _currentActivateCount;

    /// <summary>
    /// Lets HasMode accept the large numbers that hold a member's id.
    /// </summary>
    protected override int ModeCount => int.MaxValue;

    /// <summary>After the avatar's pose and its inverse kinematics.</summary>
    protected override int LateOrder => 30;

    private WorldPhaseAnimation Phases => _actor!.WorldPlayer.RidableItem != null && _onRideAnimation != null ? _onRideAnimation : _standAnimation;

    public void Initialize(bool isHost) => _isHost = isHost;

    public void InvokeAction()
    {
        if (_avatarManager.FindMyAvatar() is not { } mine)
            return;

        // Member 12 with a count of 3 gives 12 * 10000 + 3 = 120003, and 120003 / 10000 gives 12
        // again. The remainder keeps the count from spilling into the id. Ids up to 214747 fit in
        // an int.
        var mode = mine.Member.MemberId * ModesPerMember + _currentActivateCount % ModesPerMember;
        _currentActivateCount++;
        SetMode(mode, true);
    }

    protected override void OnCreate() => _moveTargetGimmickSettings.ForEach(static part => part.Initialize());

    protected override void OnSetMode(int mode, bool shouldNotifyToRemote)
    {
        if (mode == Mode)
            return;
        var avatar = _avatarManager.FindAvatar(mode / ModesPerMember);
        // A second tap by the same member has another count, so it gets past the test above.
        // During the loop it means stop; during the entry or exit it starts a new use.
        if (mode == 0 || (_isPlayingLoopMotion && avatar == _actor))
        {
            // A loop plays its exit animation by itself.
            if (!_isPlayingLoopMotion)
                ResetAction();
            _isPlayingLoopMotion = false;
            ChangeMode(0, shouldNotifyToRemote);
        }
        else if (avatar is not null)
        {
            ResetAction();
            // Stored without a notice: ActAsync gives it once the avatar is able to act.
            Mode = mode;
            _actor = avatar;
            _action = CancellationTokenSource.CreateLinkedTokenSource(Lifetime);
            ActAsync(avatar, shouldNotifyToRemote, _action.Token).Forget();
        }
    }

    protected override void OnLate()
    {
        if (_isChaseTargetBone)
            foreach (var part in _moveTargetGimmickSettings)
                part.UpdateMoveTargetTransform();
    }

    protected override void OnDestroy() => ResetAction();

    private async Task ActAsync(SimpleWorldAvatarContext avatar, bool shouldNotifyToRemote, CancellationToken cancel)
    {
        var moderator = avatar.AvatarModerator;
        var mode = Mode;
        // Subscribed before the wait, as the avatar may leave during it. The host notifies the
        // others, since the leaving member's device may be gone.
        _avatarManager.OnBeforeAvatarRemoved.Where(gone => gone == avatar).Subscribe(_ => Abort(_isHost)).RegisterTo(cancel);
        if (!CanAct())
            await App.Frame.Until(CanAct, cancel);
        if (_giftManagerService.GiftManager != null && _giftManagerService.GiftManager.IsPlayingEmoteGift(avatar.Member.PumloId))
        {
            // The use hasn't been announced yet, so it is dropped on this device alone.
            Abort(shouldNotifyToRemote: false);
            return;
        }
        moderator.OnBeforeAvatarDeconstruct.Subscribe(_ => Abort(avatar.WorldPlayer.IsMyAvatar)).RegisterTo(cancel);
        AttachParts(avatar, cancel);
        NotifyModeChanged(shouldNotifyToRemote);
        await PlayAsync(moderator.Controller.Animation!, cancel);
        After(_resetTime, () => SetActiveTargetObject(0), cancel);
        // A loop that was ended by a tap has mode 0 already. Otherwise the host returns the mode
        // to 0, which also runs ResetAction.
        if (_isHost && Mode == mode)
            After(ModeResetSeconds, () => SetMode(0, true), cancel);

        bool CanAct() => moderator.CharacterView is not null && moderator.Controller.Animation is not null && avatar.Root.ActiveInScene;
    }

    private void AttachParts(SimpleWorldAvatarContext avatar, CancellationToken cancel)
    {
        // Object 0 is the one at rest, so times 0.5 and 1.2 show object 1 after 0.5 s and object 2
        // after 1.2 s, counted from before the entry animation.
        foreach (var (index, seconds) in _switchTimes.Index())
            After(seconds, () => SetActiveTargetObject(index + 1), cancel);
        var scale = Math.Clamp(avatar.AvatarModerator.Controller.GetRootLocalScale() * _scaleOffset, _scaleMinMax.X, _scaleMinMax.Y);
        foreach (var part in _moveTargetGimmickSettings)
            part.Attach(avatar.Root, _isScaleByRootScale ? scale : 1);
        After(_moveTime, () => _isChaseTargetBone = true, cancel);
        if (!_isLoop)
            After(_resetFurnitureDelay, ResetMoveTargetTransform, cancel);
    }

    private async Task PlayAsync(AvatarAnimation animation, CancellationToken cancel)
    {
        await animation.StartGiftAnimationAsync(Phases.EntryAnimation, cancel);
        // Kept in a local, because Phases can change if the avatar mounts or leaves a ridable item
        // during the loop.
        var loop = Phases.LoopAnimation;
        if (!_isLoop)
            await animation.StartGiftAnimationAsync(loop, cancel);
        else
        {
            animation.StartGiftAnimation(loop);
            _isPlayingLoopMotion = true;
            await App.Frame.Until(() => !_isPlayingLoopMotion || !animation.IsPlayingAnimation(loop), cancel);
            // Nobody has ended the loop: another animation has replaced it.
            if (_isPlayingLoopMotion)
                Abort(_actor!.WorldPlayer.IsMyAvatar);
            // Abort has cleared _actor, without which Phases below would fail.
            cancel.ThrowIfCancellationRequested();
            animation.EndGiftAnimation(loop);
            After(_resetFurnitureDelay, ResetMoveTargetTransform, cancel);
        }
        await animation.StartGiftAnimationAsync(Phases.ExitAnimation, cancel);
    }

    private static void After(float seconds, Action action, CancellationToken cancel) =>
        Observable.Timer(TimeSpan.FromSeconds(seconds)).Subscribe(_ => action()).RegisterTo(cancel);

    private void Abort(bool shouldNotifyToRemote)
    {
        ResetAction();
        // Notifies nobody if the mode is 0 already.
        ChangeMode(0, shouldNotifyToRemote);
    }

    private void ResetAction()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _action);
        // A cancelled PlayAsync doesn't reach its own EndGiftAnimation, so a loop still playing is
        // ended here. This needs _actor, which is therefore cleared afterwards.
        if (
            _isLoop
            && _actor is not null
            && _actor.Root != null
            && _actor.AvatarModerator.Controller.Animation is { } animation
            && animation.IsPlayingAnimation(Phases.LoopAnimation)
        )
            animation.EndGiftAnimation(Phases.LoopAnimation);
        _actor = null;
        _isPlayingLoopMotion = false;
        SetActiveTargetObject(0);
        ResetMoveTargetTransform();
    }

    private void ResetMoveTargetTransform()
    {
        // If it stayed set, the next OnLate would pull the parts back to the avatar.
        _isChaseTargetBone = false;
        _moveTargetGimmickSettings.ForEach(static part => part.ResetMoveTargetTransform());
    }

    private void SetActiveTargetObject(int shown)
    {
        foreach (var (index, one) in _switchObject.Index())
            if (one != null)
                one.Active = index == shown;
    }
}

/// <summary>A part of the furniture that follows a locator of the avatar.</summary>
public sealed class MoveTargetGimmickSetting
{
    [Authored]
    private readonly SceneObject _moveTarget;

    [Authored]
    private readonly Vector3 _moveAngle;

    [Authored]
    private readonly Vector3 _moveOffset;

    [Authored]
    private readonly WorldPropAvatarAccessoryLocator _accessoryLocator;

    /// <summary>
    /// Must be taken by Initialize before the first reset, which would otherwise move the part to
    /// its parent's origin.
    /// </summary>
    private (Vector3 Position, Quaternion Rotation) _rest;
    private SceneObject? _attachTarget;

    public void Initialize() => _rest = (_moveTarget.LocalPosition, _moveTarget.LocalRotation);

    public void Attach(SceneObject avatar, float scale)
    {
        var name = $"ACC_{_accessoryLocator}";
        // The locator's name may have a prefix. If none is found, the part is still scaled but
        // doesn't follow.
        _attachTarget = avatar.SelfAndBelow().FirstOrDefault(part => part.Name.EndsWith(name, StringComparison.Ordinal));
        _moveTarget.ScaleTo(new(scale), 0.5f).With(Ease.OutBack);
    }

    public void UpdateMoveTargetTransform()
    {
        if (_attachTarget != null)
        {
            // The offset is in the locator's space, so it turns and scales with it.
            _moveTarget.Position = Vector3.Transform(_moveOffset, _attachTarget.LocalToWorld);
            _moveTarget.Rotation = _attachTarget.Rotation * Rotations.FromAngles(_moveAngle);
        }
    }

    public void ResetMoveTargetTransform()
    {
        if (_moveTarget == null)
            return;
        // A scaling tween still running would overwrite the scale set below.
        _moveTarget.KillTweens();
        _moveTarget.LocalPosition = _rest.Position;
        _moveTarget.LocalRotation = _rest.Rotation;
        _moveTarget.LocalScale = Vector3.One;
    }
}
