using System.Text.Json.Serialization;

namespace Tesmira.Fishing;

/// <summary>Moves the players' avatars by named motions in place of tracking, and shows the user's motions to everybody.</summary>
public sealed class VodoAvatarController : Component
{
    public const string RodAttachParentName = "ACC_RightPalm";
    private const float MaxTransitionSeconds = 1;
    private const float WaveSeconds = 0.7f;

    /// <summary>The burst at the end of the column of stars.</summary>
    private const float BurstSeconds = 1.4f;

    private readonly OrderedDictionary<string, AvatarAnimator> _avatarAnimators = [];
    private readonly Dictionary<string, SynchronizedValue<SharedAnimation?>> _sharedAnimations = [];

    [Authored]
    private readonly AnimatorController _fishMotionAnimator;

    /// <summary>The same motions, adapted to the taller body.</summary>
    [Authored]
    private readonly AnimatorController _fishMotionAnimatorM;

    /// <summary>The column of stars in which an avatar comes and goes.</summary>
    [Authored]
    private readonly ObjectTemplate _stars;

    [Inject]
    private readonly SoundManager _soundManager;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly PlayerAvatars _playerAvatars;

    [Inject]
    private readonly ScreenTransitionManager _screenTransitionManager;

    public static VodoAvatarController? Instance => App.Scene.Get<VodoAvatarController>(inactiveToo: true);

    private ScreenType Screen => _screenTransitionManager.CurrentScreenType.CurrentValue;

    public static VodoAnimationName.AvatarAnimationType GetAnimationType(Original original) =>
        original switch
        {
            Original.F001 => VodoAnimationName.AvatarAnimationType.TypeF,
            Original.M001 => VodoAnimationName.AvatarAnimationType.TypeM,
            _ => VodoAnimationName.AvatarAnimationType.Ignore,
        };

    public void InitAvatar(MultiGameAvatar avatar)
    {
        avatar.Avatar.Controller.SetTrackingMode(ApplyTrackingMode.None, immediate: true);
        AttachAnimator(avatar.PumloId, avatar);
    }

    public void AttachAnimator(string pumloId, MultiGameAvatar avatar)
    {
        if (_avatarAnimators.TryGetValue(pumloId, out var known) && known.Avatar == avatar)
            return;
        _avatarAnimators[pumloId] = new AvatarAnimator(avatar);
        foreach (var id in _playerManager.GetExistsPlayersPumloIds().Where(id => !_sharedAnimations.ContainsKey(id)))
        {
            var shared = new SynchronizedValue<SharedAnimation?>(
                "animation_synchronized_value_" + id,
                isRemained: false,
                allowViewerSending: false,
                null
            );
            _sharedAnimations[id] = shared;
            if (!_playerManager.IsOwnSelfVodoPlayerPumloId(id))
                shared.GetReactivePropertySpecifiedByPumloId(id).Subscribe(value => PlayShared(id, value)).AddTo(this);
        }
    }

    public void RemoveAvatarAnimator(string pumloId) => _avatarAnimators.Remove(pumloId);

    public bool GetAnimatorExistence(string pumloId) => _avatarAnimators.ContainsKey(pumloId);

    public Animator? GetTargetAnimator(string pumloId) => _avatarAnimators.TryGetValue(pumloId, out var entry) ? AnimatorOf(entry) : null;

    public List<Animator> GetAllAnimations(IReadOnlyList<string> pumloIds) => [.. pumloIds.Select(GetTargetAnimator).OfType<Animator>()];

    public List<Animator> GetAnimatorListWithFirstValue(string firstPumloId) =>
        GetAllAnimations([.. _playerManager.GetExistsPlayersPumloIds().Prepend(firstPumloId).Distinct()]);

    public float GetCurrentAnimationLength(string pumloId) => GetTargetAnimator(pumloId)?.State().Length ?? 0;

    public void ResetTriggers(string pumloId, params ReadOnlySpan<string> triggerNames)
    {
        foreach (var name in triggerNames)
            GetTargetAnimator(pumloId)?.ResetTrigger(name);
    }

    public void PlayAnimation(string pumloId, string animationName, bool forcePlay, bool isShare) =>
        PlayAnimationAsync(pumloId, animationName, forcePlay, isShare).Forget();

    /// <summary>Holds the rod upright. The gestures of the harbour would lay it across a neighbour.</summary>
    public void PlayIdleAnimation(string pumloId, bool forcePlay, bool isSelfPlay) =>
        PlayAnimation(pumloId, VodoAnimationName.Idle, forcePlay, isSelfPlay);

    /// <summary>Completes when the motion has replaced the one before, or after a second if it hasn't.</summary>
    public async Task PlayAnimationAsync(string pumloId, string animationName, bool forcePlay, bool isShare)
    {
        if (!_avatarAnimators.TryGetValue(pumloId, out var entry) || (_playerManager.IsBlockingAnimation(pumloId) && !forcePlay))
            return;
        if (AnimatorOf(entry) is not { } animator || (animationName == entry.CurrentAnimationName && !forcePlay && !isShare))
            return;
        if (entry.CurrentAnimationName != "")
            animator.ResetTrigger(entry.CurrentAnimationName);
        entry.CurrentAnimationName = animationName;
        animator.Trigger(animationName);
        // Shared as it starts, so that the others see motions in the order in which they began.
        if (isShare && _sharedAnimations.TryGetValue(pumloId, out var shared))
            shared.SetValue(new(new(animationName, forcePlay), Screen));
        // The animator only handles the trigger with its next pose, and its transition begins then.
        await App.Frame.Next(Stage.Late, Lifetime);
        await App.Frame.Until(() => animator == null || !animator.InTransition(), MaxTransitionSeconds, Lifetime);
    }

    /// <summary>Whoever leaves a trip puts their rod away, waves and vanishes among stars. Completes when they lift off.</summary>
    public async Task PlayFarewell(string pumloId, SceneObject body)
    {
        body.GetBelow<RodTransformController>()?.Owner.Active = false;
        PlayAnimation(pumloId, VodoAnimationName.WaveHands01, forcePlay: true, isShare: false);
        var stars = _stars.Create(body);
        stars.Destroy(BurstSeconds + 1.5f);
        _soundManager.PlaySE(VodoSoundNames.SeAvatarAppearance01);
        VanishAsync().Forget();
        await App.Frame.Delay(WaveSeconds, Lifetime);

        async Task VanishAsync()
        {
            await App.Frame.Delay(BurstSeconds, body.Lifetime);
            _playerAvatars.HideAvatar(pumloId);
        }
    }

    public void AttachRod(string pumloId, SceneObject rod)
    {
        if (_playerAvatars.GetAvatarControllerTransformByPumloId(pumloId) is not { } body)
            return;
        var hold = rod.Add<RodTransformController>();
        hold.Avatars = this;
        hold.TargetPumloId = pumloId;
        rod.SetParent(body, Keep.Local);
    }

    /// <summary>An empty object in the right palm; null while there is no character.</summary>
    public SceneObject? GenerateRodPivot(string pumloId)
    {
        if (GetTargetAnimator(pumloId)?.Owner.Find(RodAttachParentName) is not { } palm)
            return null;
        foreach (var held in palm.Children)
            held.Destroy();
        return new SceneObject("RodPivot", palm);
    }

    protected override void OnStart()
    {
        _playerAvatars.Prepared.Subscribe(InitAvatar).AddTo(this);
        _playerAvatars.PlayerExit.Subscribe(RemoveAvatarAnimator).AddTo(this);
    }

    protected override void OnUpdate()
    {
        for (var i = 0; i < _avatarAnimators.Count; i++)
            AnimatorOf(_avatarAnimators.GetAt(i).Value);
    }

    /// <summary>Returns the avatar's animator, and sets it up again if the character was rebuilt or its controller replaced.</summary>
    private Animator? AnimatorOf(AvatarAnimator entry)
    {
        if (entry.Avatar == null || entry.Avatar.Animator is not { Alive: true } animator)
            return null;
        var controller = entry.Avatar.Avatar.Original == Original.M001 ? _fishMotionAnimatorM : _fishMotionAnimator;
        if (animator.Controller == controller)
            return animator;
        animator.Controller = controller;
        entry.CurrentAnimationName = "";
        entry.Avatar.Avatar.Controller.SetTrackingMode(ApplyTrackingMode.None, immediate: true);
        var motions = animator.Owner.Get<TimelineMotion>() ?? animator.Owner.Add<TimelineMotion>();
        motions.Avatars = this;
        motions.PumloId = entry.Avatar.PumloId;
        // Viewers who come late hear of a motion only when it changes. Until then everybody aboard holds their rod upright.
        if (Screen != ScreenType.Marina)
        {
            entry.CurrentAnimationName = VodoAnimationName.Idle;
            animator.Trigger(VodoAnimationName.Idle);
        }
        return animator;
    }

    private void PlayShared(string pumloId, SharedAnimation? shared)
    {
        if (shared is { Animation: { AnimationName.Length: > 0 } animation } && (shared.Screen == ScreenType.Marina || shared.Screen == Screen))
            PlayAnimation(pumloId, animation.AnimationName, animation.IsForce, isShare: false);
    }

    private sealed class AvatarAnimator(MultiGameAvatar avatar)
    {
        public MultiGameAvatar Avatar => avatar;
        public string CurrentAnimationName { get; set; } = "";
    }

    private sealed record AvatarShareAnimation(
        [property: JsonPropertyName("animationName")] string? AnimationName,
        [property: JsonPropertyName("isForce")] bool IsForce
    );

    private sealed record SharedAnimation(
        [property: JsonPropertyName("Item1")] AvatarShareAnimation? Animation,
        [property: JsonPropertyName("Item2")] ScreenType Screen
    );
}
