/*
 * Turns requests for base, gift, gesture and game animations into calls of PlayAsync and Stop.
 * Starting passes a state along: Gesture for gestures, GiftOrBase for the rest. As that state does
 * not tell base, gift and game animations apart, the methods that end them go by layer, or by
 * state and layer together. The checks for what is playing, and StopWhere, read _animationMap,
 * which holds at most one animation per layer. The forms that return nothing start the awaited
 * ones and drop their task, so their callers learn neither the result nor the end.
 */
using Tesmira.Core;

namespace Tesmira.Avatars;

// The kinds of animation, each with a form that is awaited and one that is not.
public sealed partial class AvatarAnimation
{
    public void StartBaseAnimation(int baseAnimationId) => StartBaseAnimationAsync(baseAnimationId).Forget();

    /// <summary>Loads a base animation and plays it, unless it is already playing.</summary>
    public async Task StartBaseAnimationAsync(int baseAnimationId, CancellationToken cancellationToken = default)
    {
        // Comes before the check, so a cancelled token throws even if the animation is already
        // playing.
        cancellationToken.ThrowIfCancellationRequested();
        // Checking first saves the load. If the load gives null, nothing is played and no error is
        // raised.
        if (!IsPlayingBase(baseAnimationId) && await MyResources.LoadBaseAnimationAsync(baseAnimationId, cancellationToken) is { } animation)
            await StartBaseAnimationAsync(baseAnimationId, animation, cancellationToken);
    }

    /// <summary>Plays a base animation, unless the one with this id is already playing.</summary>
    public async Task StartBaseAnimationAsync(int baseAnimationId, AnimationParameter animation, CancellationToken cancellationToken = default)
    {
        cancellationToken.ThrowIfCancellationRequested();
        // Needed again after a load: while that was awaited, another call may have started the
        // same id.
        if (IsPlayingBase(baseAnimationId))
            return;
        // Must be set before playing, because IsPlayingBase recognises the animation by this id.
        // It is written to the passed object itself, not to a copy.
        animation.Id = baseAnimationId;
        await PlayAsync(AvatarAnimationState.GiftOrBase, animation, AvatarAnimationAdditionalParameter.Default, cancellationToken);
    }

    public void EndBaseAnimation() => Stop(AvatarAnimationLayer.Base, enableTransition: false);

    public void StartGiftAnimation(AnimationParameter? animation) => StartGiftAnimationAsync(animation).Forget();

    public async Task StartGiftAnimationAsync(AnimationParameter? animation, CancellationToken cancellationToken = default)
    {
        cancellationToken.ThrowIfCancellationRequested();
        if (animation != null)
            await PlayAsync(AvatarAnimationState.GiftOrBase, animation, AvatarAnimationAdditionalParameter.Default, cancellationToken);
    }

    /// <summary>Ends whatever plays on the animation's layer.</summary>
    public void EndGiftAnimation(AnimationParameter? animation) => EndPlayingGameAnimation(animation);

    /// <summary>Ends gifts, but neither base animations nor those of games.</summary>
    public void ClearGiftAnimation() =>
        StopWhere(playing =>
            playing.State == AvatarAnimationState.GiftOrBase
            && playing.Animation.TargetLayer is not (AvatarAnimationLayer.Base or AvatarAnimationLayer.WrappedBase)
        );

    public void StartGestureEmoteAnimation(AnimationParameter? animation) =>
        StartGestureEmoteAnimation(animation, AvatarAnimationAdditionalParameter.Default);

    public void StartGestureEmoteAnimation(AnimationParameter? animation, AvatarAnimationAdditionalParameter additionalParameter) =>
        StartGestureAnimationAsync(animation, additionalParameter).Forget();

    /// <summary>
    /// Without an animation the result is NotStarted even for a cancelled token, which is only
    /// handed on to PlayAsync.
    /// </summary>
    public async Task<PlayResult> StartGestureAnimationAsync(
        AnimationParameter? animation,
        AvatarAnimationAdditionalParameter additionalParameter,
        CancellationToken cancellationToken = default
    ) => animation == null ? PlayResult.NotStarted : await PlayAsync(AvatarAnimationState.Gesture, animation, additionalParameter, cancellationToken);

    /// <summary>
    /// Goes by state, so a gift on a layer that gestures also use plays on.
    /// </summary>
    public void EndPlayingGestureEmoteAnimations() => StopWhere(playing => playing.State == AvatarAnimationState.Gesture);

    /// <summary>Ends the gestures on layers above the given one.</summary>
    public void EndHighPriorityGestureEmoteAnimations(AvatarAnimationLayer layer) =>
        StopWhere(playing =>
            playing.State == AvatarAnimationState.Gesture && AvatarAnimationRule.IsHighPriorityLayer(playing.Animation.TargetLayer, layer)
        );

    public void StartGameAnimation(AnimationParameter? animation) => StartGameAnimation(animation, AvatarAnimationAdditionalParameter.Default);

    public void StartGameAnimation(AnimationParameter? animation, AvatarAnimationAdditionalParameter additionalParameter) =>
        StartGameAnimationAsync(animation, additionalParameter).Forget();

    public Task<PlayResult> StartGameAnimationAsync(AnimationParameter? animation, CancellationToken cancellationToken = default) =>
        StartGameAnimationAsync(animation, AvatarAnimationAdditionalParameter.Default, cancellationToken);

    /// <summary>An animation that is already playing goes on, and is not started again.</summary>
    public async Task<PlayResult> StartGameAnimationAsync(
        AnimationParameter? animation,
        AvatarAnimationAdditionalParameter additionalParameter,
        CancellationToken cancellationToken = default
    )
    {
        cancellationToken.ThrowIfCancellationRequested();
        // NotStarted thus stands for a missing animation as well as for one that is already
        // playing.
        return animation == null || IsPlayingAnimation(animation)
            ? PlayResult.NotStarted
            : await PlayAsync(AvatarAnimationState.GiftOrBase, animation, additionalParameter, cancellationToken);
    }

    /// <summary>Ends whatever plays on the animation's layer.</summary>
    public void EndPlayingGameAnimation(AnimationParameter? animation)
    {
        if (animation != null)
            Stop(animation.TargetLayer, enableTransition: false);
    }

    /// <summary>
    /// Reaches the WrappedBase layer only. A game animation with another TargetLayer is ended
    /// through EndPlayingGameAnimation.
    /// </summary>
    public void EndPlayingGameAnimations(bool enableTransition = false) => Stop(AvatarAnimationLayer.WrappedBase, enableTransition);

    /// <summary>Ends everything.</summary>
    public void Clear() => StopWhere(_ => true);

    /// <summary>
    /// Looks at the Base layer only, so the same id on another layer does not count. With id 3 on
    /// Base, 3 gives true and 4 false; an empty layer gives false.
    /// </summary>
    private bool IsPlayingBase(int id) => _animationMap.TryGetAnimation(AvatarAnimationLayer.Base, out var playing) && playing.Animation.Id == id;

    private void StopWhere(Func<AnimationParameterWithState, bool> predicate)
    {
        // GetAnimations returns a copy, so Stop may change the map during the loop. For example,
        // with GiftOrBase animations on Base and UpperBody, ClearGiftAnimation stops UpperBody and
        // leaves Base.
        foreach (var playing in _animationMap.GetAnimations())
            if (predicate(playing))
                Stop(playing.Animation.TargetLayer, enableTransition: false);
    }
}
