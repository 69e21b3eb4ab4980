namespace Tesmira.Avatars;

/// <summary>Controls an avatar's animator by the avatar's own layers and states.</summary>
/// <param name="character">The character's root. The animator may belong to an invisible skeleton below it.</param>
public sealed class AvatarAnimator(Animator animator, SceneObject? character = null)
{
    private static readonly NameHash SpeedMultiplier = "SpeedMultiplier";

    private enum Progress
    {
        Playing,
        Invalid,
        Succeeded,
    }

    public AnimatorController? RuntimeAnimatorController
    {
        get => animator.Controller;
        set => animator.Controller = value;
    }

    /// <summary>Lets clips move the avatar itself.</summary>
    public bool ApplyRootMotion
    {
        get => animator.RootMotion;
        set => animator.RootMotion = value;
    }

    /// <summary>The root of the character, which stands in its place on stage.</summary>
    public SceneObject Owner => character ?? animator.Owner;

    /// <summary>Sets the clip of a state; null removes it. Does nothing unless the controller is an <see cref="AnimatorOverride"/>.</summary>
    public void SetClip(AvatarAnimationState state, AvatarAnimationLayer layer, AnimationClip? clip)
    {
        var current = animator.Controller;
        if (current is AnimatorOverride controller)
            controller.SetClip(layer + StateName(state, layer), clip);
    }

    public void Update(float deltaTime) => animator.Update(deltaTime);

    public void Pause() => animator.Speed = 0;

    public void Resume() => animator.Speed = 1;

    public void Play(AvatarAnimationState state, AvatarAnimationLayer layer, float normalizedTime)
    {
        if (animator.Controller == null)
            return;
        SetState(state, layer);
        if (IndexOf(layer) is >= 0 and var index)
            animator.Play(StateName(state, layer), index, normalizedTime);
    }

    public void SetSpeedMultiplier(float speedMultiplier) => animator.Set(SpeedMultiplier, speedMultiplier);

    public bool IsInTransition(AvatarAnimationLayer layer) => IndexOf(layer) is >= 0 and var index && animator.InTransition(index);

    public void SetLayerWeight(AvatarAnimationLayer layer, float weight)
    {
        if (IndexOf(layer) is >= 0 and var index)
            animator.SetWeight(index, weight);
    }

    /// <summary>Sets the parameter that makes the controller go to this state, by its own transitions.</summary>
    public void SetState(AvatarAnimationState state, AvatarAnimationLayer layer) => animator.Set(layer.ToString(), (int)state);

    public AvatarAnimationState GetState(AvatarAnimationLayer layer) => (AvatarAnimationState)animator.GetInt(layer.ToString());

    /// <summary>Waits until the layer has played this many times. Returns false when the avatar was hidden or has no such layer.</summary>
    public async Task<bool> WaitEndAsync(AvatarAnimationLayer layer, float normalizedTimes, CancellationToken cancellationToken = default)
    {
        // By the next Late stage the animator has entered the new state, whenever in the frame this was called.
        await App.Frame.Next(Stage.Late, cancellationToken);
        if (IndexOf(layer) is not (>= 0 and var index))
            return false;
        var end = await App
            .Frame.Watch(() => ProgressOf(index, normalizedTimes))
            .FirstAsync(progress => progress != Progress.Playing, cancellationToken);
        return end == Progress.Succeeded;
    }

    private Progress ProgressOf(int layer, float normalizedTimes)
    {
        if (animator == null || !animator.Owner.ActiveInScene || animator.Controller == null)
            return Progress.Invalid;
        if (animator.InTransition(layer))
            return Progress.Playing;
        var state = animator.State(layer);
        var hasEnded = state.Speed < 0 ? state.NormalizedTime < 0 : state.NormalizedTime >= normalizedTimes;
        return hasEnded ? Progress.Succeeded : Progress.Playing;
    }

    private int IndexOf(AvatarAnimationLayer layer) => animator.LayerIndex(layer.ToString());

    private static string StateName(AvatarAnimationState state, AvatarAnimationLayer layer) =>
        (layer, state) switch
        {
            (AvatarAnimationLayer.Base or AvatarAnimationLayer.WrappedBase, AvatarAnimationState.GiftOrBase) => "Base",
            (AvatarAnimationLayer.Base, _) => "Standby",
            (AvatarAnimationLayer.WrappedBase, _) or (_, AvatarAnimationState.IdleOrStandby) => "Idle",
            (_, AvatarAnimationState.Gesture) => "Gesture",
            _ => "Gift",
        };
}
