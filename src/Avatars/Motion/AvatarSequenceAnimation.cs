/*
 * Plays the entries of a choreography in order, descending into nested ones, and hands each
 * animation to AvatarAnimation. Control runs from PlayAsync through entries and bundles down to
 * PlayOneAsync, and a false result climbs back up and ends the play. One Play object carries the
 * loop flag, token and options of a run through all levels. The version, the loop signal and the
 * list of current animations belong to the instance, so it plays one choreography at a time and
 * PlayAsync stops the previous one first.
 */
namespace Tesmira.Avatars;

/// <summary>Plays choreographies on one avatar.</summary>
public sealed class AvatarSequenceAnimation(AvatarAnimation avatarAnimation) : IDisposable
{
    /// <summary>
    /// Stays true from BreakLoop until the next Stop, so repeating animations that come later in
    /// the same choreography don't wait either.
    /// </summary>
    private readonly ReactiveProperty<bool> _breakLoop = new();
    /// <summary>
    /// Holds an animation while PlayOneAsync awaits it. IsPlayingOn and Stop know only what is in
    /// here.
    /// </summary>
    private readonly List<AnimationParameter> _currentAnimations = [];

    /// <summary>Grows with every stop, so that a running choreography notices that it was stopped.</summary>
    private int _playVersion;

    /// <summary>Whether repeating animations wait for <see cref="BreakLoop"/>.</summary>
    public bool IsPlayingLoopAnimation { get; set; }

    public bool IsPlayingOn(AvatarAnimationLayer layer)
    {
        foreach (var animation in _currentAnimations)
            if (animation.TargetLayer == layer)
                return true;
        return false;
    }

    /// <summary>Plays the choreography in place of what plays now.</summary>
    /// <param name="enableLoop">Stays with each repeating animation until <see cref="BreakLoop"/>.</param>
    public async Task PlayAsync(AvatarSequenceAnimationParameter parameter, bool enableLoop, CancellationToken cancellationToken = default)
    {
        Stop();
        // Must be read after Stop, which raises it, and the loop flag must be set after Stop,
        // which clears it.
        var version = _playVersion;
        IsPlayingLoopAnimation = enableLoop;
        try
        {
            await PlayEntriesAsync(parameter, new Play(enableLoop, cancellationToken));
        }
        finally
        {
            // Only the newest play may clean up. If a play with version 1 is replaced, Stop makes
            // the version 2, and the old one, ending late, must not clear the list and flag of its
            // successor.
            if (_playVersion == version)
            {
                _currentAnimations.Clear();
                IsPlayingLoopAnimation = false;
            }
        }
    }

    /// <summary>Lets the choreography go on to its end, past everything that repeats.</summary>
    public void BreakLoop() => _breakLoop.Value = true;

    /// <summary>Ends the choreography and what it plays.</summary>
    public void Stop()
    {
        // Raised before the animations are ended, since a step that resumes because of that
        // compares the version to decide whether to go on.
        _playVersion++;
        _breakLoop.Value = false;
        IsPlayingLoopAnimation = false;
        // Loops over a copy, because ending an animation can let PlayOneAsync resume and remove it
        // from the list during the loop.
        foreach (var animation in _currentAnimations.ToArray())
            if (animation.TargetLayer == AvatarAnimationLayer.WrappedBase)
                avatarAnimation.EndPlayingGameAnimation(animation);
            else
                avatarAnimation.EndPlayingGestureEmoteAnimations();
        _currentAnimations.Clear();
    }

    public void Dispose() => Stop();

    /// <summary>False when it was stopped or an animation was interrupted.</summary>
    private async Task<bool> PlayEntriesAsync(AvatarSequenceAnimationParameter parameter, Play play)
    {
        var version = _playVersion;
        foreach (var entry in parameter.Entries)
        {
            // A nested choreography takes precedence over the entry's animations. It gets the same
            // Play, so BreakLoop, cancellation and the disabled start transition reach across
            // levels.
            var step = entry.SequenceAnimation == null ? PlayBundleAsync(entry.Animations, play) : PlayEntriesAsync(entry.SequenceAnimation, play);
            // The result alone doesn't suffice: a bundle that isn't waited for reports true at
            // once, even if Stop was called.
            if (!await step || _playVersion != version)
                return false;
        }

        return true;
    }

    private async Task<bool> PlayBundleAsync(AvatarAnimationParameterBundle bundle, Play play)
    {
        var task = bundle.IsSeries ? PlaySeriesAsync(bundle, play) : PlayParallelAsync(bundle, play);
        // Without WaitFinish the bundle has already started and runs on beside the next step. Its
        // result is dropped, so an interruption in it doesn't end the choreography.
        if (bundle.WaitFinish)
            return await task;
        task.Forget();
        return true;
    }

    private async Task<bool> PlaySeriesAsync(AvatarAnimationParameterBundle bundle, Play play)
    {
        foreach (var animation in bundle.Animations)
        {
            if (await PlayOneAsync(animation, bundle.LoopTimes, play) != PlayResult.Succeeded)
                return false;
            play.DisableStartTransition();
        }

        return true;
    }

    /// <summary>
    /// One interruption fails the whole bundle; otherwise a single success is enough. An empty list
    /// has no success and gives false, whereas an empty series gives true.
    /// </summary>
    private async Task<bool> PlayParallelAsync(AvatarAnimationParameterBundle bundle, Play play)
    {
        var results = await Task.WhenAll(bundle.Animations.Select(animation => PlayOneAsync(animation, bundle.LoopTimes, play)));
        if (results.Contains(PlayResult.Interrupted))
            return false;
        play.DisableStartTransition();
        return results.Contains(PlayResult.Succeeded);
    }

    private async Task<PlayResult> PlayOneAsync(AnimationParameter animation, float loopTimes, Play play)
    {
        var options = play.Options;
        // BreakLoop outranks the loop count: with loopTimes 3, a repeating animation waits for
        // three loops if EnableLoop is false, but for BreakLoop if it is true. With neither, the
        // shared options stay as they are. The wait function goes into a copy, so it doesn't leak
        // into other animations.
        if (animation.IsLoop && play.EnableLoop)
            options = options with { WaitLoopFunc = WaitBreakLoopAsync };
        else if (animation.IsLoop && loopTimes > 0)
            options = options with { WaitLoopFunc = (animator, looping, cancel) => animator.WaitEndAsync(looping.TargetLayer, loopTimes, cancel) };
        _currentAnimations.Add(animation);
        try
        {
            return await (
                animation.TargetLayer == AvatarAnimationLayer.WrappedBase
                    ? avatarAnimation.StartGameAnimationAsync(animation, options, play.Cancel)
                    : avatarAnimation.StartGestureAnimationAsync(animation, options, play.Cancel)
            );
        }
        finally
        {
            _currentAnimations.Remove(animation);
        }
    }

    /// <summary>Waits for <see cref="BreakLoop"/>. Returns false if the avatar is hidden before that.</summary>
    private async Task<bool> WaitBreakLoopAsync(AvatarAnimator animator, AnimationParameter animation, CancellationToken cancel)
    {
        using var either = CancellationTokenSource.CreateLinkedTokenSource(cancel);
        var hidden = animator.WaitEndAsync(animation.TargetLayer, float.PositiveInfinity, either.Token);
        var broken = _breakLoop.FirstAsync(isBroken => isBroken, either.Token);
        // The first await yields the task that finished first, the second its result: true from
        // the loop signal, or whatever the animator reports. Cancelling afterwards ends the wait
        // that lost.
        var result = await await Task.WhenAny(hidden, broken);
        either.Cancel();
        return result;
    }

    /// <summary>What all steps of one play share.</summary>
    private sealed class Play(bool enableLoop, CancellationToken cancel)
    {
        public bool EnableLoop => enableLoop;
        public CancellationToken Cancel => cancel;
        public AvatarAnimationAdditionalParameter Options { get; private set; } = AvatarAnimationAdditionalParameter.Transition;

        /// <summary>Only what begins a choreography blends in; the rest follows without a gap.</summary>
        public void DisableStartTransition() => Options = Options with { EnableStartTransition = false };
    }
}
