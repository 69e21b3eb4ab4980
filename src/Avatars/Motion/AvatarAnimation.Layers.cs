/*
 * Brings the animator and the pose into line with the animation map. PlayAsync and Stop call
 * UpdateInternalState after they change the map. It first forgets the blends that have ended,
 * because the weights, the tracking mask and the removal of clips that follow depend on which
 * layers still blend. While any blend is left it schedules itself again, so a later pass clears up
 * after the last one. PlayOrTransition begins a blend and records it in _layers.
 */
namespace Tesmira.Avatars;

// Keeps layer weights, tracking and clips in step with what plays.
public sealed partial class AvatarAnimation
{
    private const float TransitionCheckSeconds = 0.3f;
    private readonly Dictionary<AvatarAnimationLayer, LayerTransitionInfo> _layers = Enum.GetValues<AvatarAnimationLayer>()
        .ToDictionary(layer => layer, _ => new LayerTransitionInfo());
    private readonly Dictionary<AvatarAnimationLayer, float> _weights = [];

    private void UpdateInternalState(bool enableTransition)
    {
        var isInTransition = RefreshTransitions();
        ApplyLayerWeights();
        UpdateTracking(enableTransition);
        RemoveUnusedClips();
        if (isInTransition)
            UpdateLaterAsync(enableTransition).Forget();
    }

    /// <summary>Forgets the transitions that are over, and returns whether any is left.</summary>
    private bool RefreshTransitions()
    {
        var isAnyLeft = false;
        // A blend begun in frame 100 is kept through frame 101 and tested from frame 102 on.
        // Asking the animator sooner could find no transition yet and drop the record.
        foreach (var (layer, info) in _layers)
        {
            // The animator begins a transition at the next Animate stage, which may only come in the next frame.
            if (info.IsInTransition && App.Time.FrameCount > info.StartFrame + 1 && !Animator.IsInTransition(layer))
                info.TransitionAnimation = null;
            isAnyLeft |= info.IsInTransition;
        }

        return isAnyLeft;
    }

    /// <summary>What blends out keeps its weight until it is gone.</summary>
    private void ApplyLayerWeights()
    {
        AvatarAnimationRule.FillLayerWeights(_animationMap, _weights);
        // A layer with weight 0 that still blends is skipped and gets its 0 in a later pass. A
        // playing Base has no entry, so its weight is not touched.
        foreach (var (layer, weight) in _weights)
            if (weight > 0 || !_layers[layer].IsInTransition)
                Animator.SetLayerWeight(layer, weight);
    }

    private void UpdateTracking(bool enableTransition)
    {
        // A stopped animation counts until its blend is over, so tracking does not take its body
        // parts back too early.
        var mask = AvatarAnimationRule.GetApplyTrackingMask(layer =>
            _animationMap.TryGetAnimation(layer, out var playing) ? playing.Animation : _layers[layer].TransitionAnimation
        );
        if (mask != _avatarPose.TrackingMask)
            _avatarPose.SetTrackingMask(mask, immediate: !enableTransition);
        else if (enableTransition)
            _avatarPose.StartTransition();
    }

    private void RemoveUnusedClips()
    {
        foreach (var (layer, info) in _layers)
        {
            // The clip being left is still in use during the blend, so it can only be taken away
            // afterwards.
            if (info.IsInTransition || info.ClipStates.Count == 0)
                continue;
            var current = Animator.GetState(layer);
            foreach (var state in info.ClipStates)
                if (state != current)
                    Animator.SetClip(state, layer, null);
            info.ClipStates.RemoveWhere(state => state != current);
        }
    }

    private async Task UpdateLaterAsync(bool enableTransition)
    {
        await App.Frame.Delay(TransitionCheckSeconds, _disposed.Token);
        UpdateInternalState(enableTransition);
    }

    private void PlayOrTransition(AvatarAnimationState state, AnimationParameter animation, float normalizedTime, bool enableTransition)
    {
        var layer = animation.TargetLayer;
        var info = _layers[layer];
        // A jump is needed when the layer already blends, or when its state parameter already has
        // this value, since setting it again would change nothing. Only the jump uses
        // normalizedTime.
        if (!enableTransition || info.IsInTransition || Animator.GetState(layer) == state)
        {
            Animator.Play(state, layer, normalizedTime);
            return;
        }

        info.TransitionAnimation = animation;
        info.StartFrame = App.Time.FrameCount;
        Animator.SetState(state, layer);
    }

    /// <summary>Restarts the animations that stopped because another controller was set.</summary>
    private void RestoreAnimations()
    {
        var isRestored = false;
        foreach (var (state, animation) in _animationMap.GetAnimations())
        {
            if (animation.GetClip(_original) == null || Animator.GetState(animation.TargetLayer) == state)
                continue;
            Animator.Play(state, animation.TargetLayer, 0);
            isRestored = true;
        }

        if (isRestored)
            ApplyLayerWeights();
    }
}
