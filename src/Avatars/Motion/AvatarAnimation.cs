/*
 * Runs one animation per layer from request to end. PlayAsync checks the rules, stops what the
 * layer played, enters the new animation in _animationMap, starts its root tween and clip, and
 * waits until both end, the time limit passes or a token is cancelled. Finish then reports the end
 * and calls Stop to return the layer to idle, unless the animation loops on or a newer play has
 * taken the layer. Removing an entry from _animationMap is also the signal that ends the wait of
 * an interrupted play.
 */
namespace Tesmira.Avatars;

/// <summary>
/// Plays animations on an avatar, and decides which parts still follow the tracked face meanwhile. Each animation has its layer;
/// <see cref="AvatarAnimationRule"/> says which may play over which.
/// </summary>
public sealed partial class AvatarAnimation : IDisposable
{
    /// <summary>Seconds after the animation's end at which the wait for it is given up.</summary>
    private const float TimeoutMargin = 0.1f;
    private readonly Original _original;
    private readonly AvatarPose _avatarPose;
    private readonly AnimatorController _defaultAnimatorController;
    private readonly AnimationMap _animationMap = new();
    private readonly Subject<AnimationParameterWithState> _onPlayStarted = new();
    private readonly Subject<AnimationParameterWithState> _onPlayFinished = new();
    private readonly CancellationTokenSource _disposed = new();
    /// <summary>
    /// Normalized time at which Base goes back to idle; Stop uses 0 for the other layers.
    /// </summary>
    private float _idleStart;

    public AvatarAnimation(AvatarAnimator animator, Original original, AvatarPose avatarPose)
    {
        Animator = animator;
        _original = original;
        _avatarPose = avatarPose;
        var current = animator.RuntimeAnimatorController;
        if (current == null)
            throw new ArgumentException("Need to Avatar Animator Controller");
        // SetClip does nothing on a controller that is not an AnimatorOverride, so the avatar's
        // own one is wrapped before any clip is played.
        if (current is not AnimatorOverride)
        {
            current = new AnimatorOverride(current);
            SetRuntimeAnimatorController(current);
        }
        _defaultAnimatorController = current;
        UpdateInternalState(enableTransition: false);
    }

    public AvatarAnimator Animator { get; }
    public Observable<AnimationParameterWithState> OnPlayStarted => _onPlayStarted;
    public Observable<AnimationParameterWithState> OnPlayFinished => _onPlayFinished;
    public bool IsPlayingBaseAnimation => IsPlayingAnimation(AvatarAnimationLayer.Base);

    private bool IsDisposed => _disposed.IsCancellationRequested;

    public bool IsPlayingAnimation(AvatarAnimationLayer layer) => _animationMap.IsPlaying(layer);

    public bool IsPlayingAnimation(AnimationParameter? animation) =>
        animation != null && _animationMap.TryGetAnimation(animation.TargetLayer, out var playing) && playing.Animation == animation;

    /// <summary>How long the animation lasts, in seconds. If it loops, how long one repetition lasts.</summary>
    public float EstimateDuration(AnimationParameter animation)
    {
        var clip = animation.GetClip(_original);
        var tween = animation.RootTweenController;
        // Tween and clip run side by side, so the longer one counts: a 1 s tween with 0.5 s delay
        // and a 1.2 s clip give 1.5 s. A missing clip counts as 0.
        return Math.Max(animation.IsRootTween ? tween.Time + tween.Delay : 0, clip == null ? 0 : clip.Length);
    }

    public AvatarAnimationHumanoidMaskMapper CreateMaskMapper() => new(_animationMap);

    /// <summary>Gives the avatar another controller for a while, such as for posing.</summary>
    public void SetRuntimeAnimatorController(AnimatorController controller)
    {
        Animator.RuntimeAnimatorController = controller;
        if (Animator.Owner.ActiveInScene)
            Animator.Update(0);
    }

    /// <summary>Restores the avatar's own controller, and the animations that are playing.</summary>
    public void RestoreDefaultRuntimeAnimatorController()
    {
        SetRuntimeAnimatorController(_defaultAnimatorController);
        RestoreAnimations();
    }

    /// <summary>Begins the idle motion here, now and after each other movement. While another is playing, it goes on.</summary>
    public void PlayIdleFrom(float normalizedTime)
    {
        _idleStart = normalizedTime;
        // The start is stored in any case. If a base animation is playing, Stop picks it up at
        // that animation's end.
        if (!IsPlayingBaseAnimation && Animator.RuntimeAnimatorController == _defaultAnimatorController)
            Animator.Play(AvatarAnimationState.IdleOrStandby, AvatarAnimationLayer.Base, normalizedTime);
    }

    /// <summary>Shows the animation at the given frame of its clip and pauses there.</summary>
    public async Task PauseAtSpecifiedFrameAsync(AnimationParameter? animation, float frame, CancellationToken cancellationToken = default)
    {
        cancellationToken.ThrowIfCancellationRequested();
        if (animation == null || animation.GetClip(_original) is not { } clip)
            return;
        // A paused clip does not reach its end, so a timeout would finish the play and send the
        // layer back to idle.
        var options = AvatarAnimationAdditionalParameter.Default with { EnableTimeout = false };
        var play = PlayAsync(AvatarAnimationState.GiftOrBase, animation, options, cancellationToken);
        // PlayAsync runs synchronously up to its first real wait, so the map already shows whether
        // the animation was accepted.
        if (!IsPlayingAnimation(animation))
        {
            await play; // it was refused, or has failed
            return;
        }

        play.Forget();
        // Frame 45 of a 3 s clip at 30 frames per second is 45 / 90 = 0.5. The pause must come
        // after PlayAsync, which resumes the animator.
        Animator.Play(AvatarAnimationState.GiftOrBase, animation.TargetLayer, frame / (clip.FrameRate * clip.Length));
        Animator.Pause();
        Animator.Update(0);
    }

    /// <summary>Cancels the animations that are playing. No others can start from then on.</summary>
    public void Dispose() => _disposed.Cancel();

    private async Task<PlayResult> PlayAsync(
        AvatarAnimationState state,
        AnimationParameter animation,
        AvatarAnimationAdditionalParameter options,
        CancellationToken cancellationToken
    )
    {
        using var ending = CancellationTokenSource.CreateLinkedTokenSource(cancellationToken, _disposed.Token);
        ending.Token.ThrowIfCancellationRequested();
        RestoreAnimations();
        var layer = animation.TargetLayer;
        // Checked before Stop, so that a request refused here leaves the older animation playing.
        if (!AvatarAnimationRule.CanPlay(_animationMap, state, layer))
            return PlayResult.NotStarted;

        // Whoever waits for the older animation goes on inside this call, and may start another one.
        Stop(layer, options.EnableEndTransition);
        var clip = animation.GetClip(_original);
        if (!AvatarAnimationRule.CanPlay(_animationMap, state, layer) || _animationMap.IsPlaying(layer) || (clip == null && !animation.IsRootTween))
            return PlayResult.NotStarted;

        _animationMap.Add(state, animation);
        // Marks this play as the layer's latest. If play 5 replaces play 4, Finish for play 4
        // finds 5 here and leaves the layer alone.
        var version = ++_layers[layer].PlayVersion;
        var playing = new AnimationParameterWithState(state, animation);
        try
        {
            var rootTween = animation.IsRootTween ? TweenRootAsync(animation, ending.Token) : Task.CompletedTask;
            // PlayClipAsync sets the clip and starts the state before its first wait, so
            // UpdateInternalState below already sees the new blend.
            var clipPlay = clip == null ? Task.FromResult(PlayResult.Succeeded) : PlayClipAsync(playing, clip, options, ending.Token);
            UpdateInternalState(enableTransition: true);
            _onPlayStarted.OnNext(playing);
            await WaitForEndAsync(Task.WhenAll(rootTween, clipPlay), animation, options, ending.Token);
            // After a timeout the clip's task may still be running, and the play counts as a
            // success. Otherwise the clip's own result, such as Interrupted, is passed on.
            return clipPlay.IsCompletedSuccessfully ? clipPlay.Result : PlayResult.Succeeded;
        }
        finally
        {
            Finish(playing, version, options);
            // Ends the waits that are still open, such as the clip's after a timeout.
            ending.Cancel();
        }
    }

    private async Task WaitForEndAsync(Task play, AnimationParameter animation, AvatarAnimationAdditionalParameter options, CancellationToken cancel)
    {
        // A loop outlasts the estimate, which covers one repetition, so it gets no limit. For
        // others an estimate of 1.5 s gives a limit of 1.6 s.
        var hasTimeout = options.EnableTimeout && !IsLooping(animation, options);
        if (!hasTimeout || await play.Within(EstimateDuration(animation) + TimeoutMargin, cancel))
            await play;
    }

    private async Task<PlayResult> PlayClipAsync(
        AnimationParameterWithState playing,
        AnimationClip clip,
        AvatarAnimationAdditionalParameter options,
        CancellationToken cancel
    )
    {
        var (state, animation) = playing;
        var layer = animation.TargetLayer;
        clip.Loop = IsLooping(animation, options);
        _layers[layer].ClipStates.Add(state);
        Animator.SetClip(state, layer, clip);
        Animator.ApplyRootMotion = animation.IsRootApplyMotion;
        Animator.Resume();
        Animator.SetSpeedMultiplier(animation.IsReverse ? -1 : 1);
        // A reversed clip starts at 1 and runs backwards; WaitEndAsync takes a time below 0 as its
        // end.
        PlayOrTransition(state, animation, animation.IsReverse ? 1 : 0, options.EnableStartTransition);
        // Such a loop reports success at once, but Finish leaves it in the map, so it repeats
        // until something stops it.
        if (clip.Loop && options.WaitLoopFunc is null)
            return PlayResult.Succeeded;

        // Completes when Stop takes the layer's entry out of the map, which makes this play
        // Interrupted.
        var removed = _animationMap.OnRemove.FirstAsync(removed => removed.TargetLayer == layer, cancel);
        var ended = clip.Loop ? options.WaitLoopFunc!(Animator, animation, cancel) : Animator.WaitEndAsync(layer, 1, cancel);
        var first = await Task.WhenAny(removed, ended);
        // Rethrows the cancellation or failure of whichever task ended first.
        await first;
        return first == ended && await ended ? PlayResult.Succeeded : PlayResult.Interrupted;
    }

    private async Task TweenRootAsync(AnimationParameter animation, CancellationToken cancel)
    {
        var ended = new TaskCompletionSource();
        animation.RootTweenController.StartTween(Animator.Owner, ended.SetResult);
        // Cancelling ends only this wait; ForceEndTween in Stop is what ends the tween itself.
        await ended.Task.WaitAsync(cancel);
    }

    private void Finish(AnimationParameterWithState playing, int version, AvatarAnimationAdditionalParameter options)
    {
        if (IsDisposed)
            return;
        // Observers may start another animation on the layer here, so the version is compared only
        // afterwards.
        _onPlayFinished.OnNext(playing);
        var goesOn = IsLooping(playing.Animation, options) && options.WaitLoopFunc is null;
        if (!goesOn && _layers[playing.Animation.TargetLayer].PlayVersion == version)
            Stop(playing.Animation.TargetLayer, options.EnableEndTransition);
    }

    private void Stop(AvatarAnimationLayer layer, bool enableTransition)
    {
        if (!_animationMap.TryGetAnimation(layer, out var playing))
            return;
        _animationMap.Remove(layer);
        if (playing.Animation.IsRootTween)
            playing.Animation.RootTweenController.ForceEndTween(Animator.Owner);
        // A reversed play has set -1, which would otherwise carry over to what plays next.
        Animator.SetSpeedMultiplier(1);
        var start = layer == AvatarAnimationLayer.Base ? _idleStart : 0;
        // The stopped animation is passed for its layer and, if it blends out, to be recorded as
        // what is still fading.
        PlayOrTransition(AvatarAnimationState.IdleOrStandby, playing.Animation, start, enableTransition);
        UpdateInternalState(enableTransition: true);
    }

    private static bool IsLooping(AnimationParameter animation, AvatarAnimationAdditionalParameter options) =>
        options.OverrideIsLoop ?? animation.IsLoop;
}
