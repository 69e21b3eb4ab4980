using Tesmira.Avatars;

namespace Tesmira.Features;

/// <summary>Stops a gesture in its middle, where it is what its name says, so that there's time to photograph it.</summary>
internal static class HeldPose
{
    private static readonly AvatarAnimationAdditionalParameter UntilCancelled = AvatarAnimationAdditionalParameter.Transition with
    {
        OverrideIsLoop = true, // otherwise it would be over after its usual time
        WaitLoopFunc = HoldAsync,
    };

    /// <summary>Begins the gesture again. It holds on until another begins, or the token is cancelled.</summary>
    public static void Play(AvatarModerator avatar, AvatarEmoteContainer emote, CancellationToken cancellationToken)
    {
        foreach (var gesture in emote.GestureEmoteAnimationParameters)
            avatar.Controller.Animation?.StartGestureAnimationAsync(gesture.Animation, UntilCancelled, cancellationToken).Forget();
    }

    private static async Task<bool> HoldAsync(AvatarAnimator animator, AnimationParameter gesture, CancellationToken end)
    {
        if (!await animator.WaitEndAsync(gesture.TargetLayer, 0.5f, end))
            return false;
        animator.Pause();
        try
        {
            await App.Frame.Until(static () => false, end);
            return true;
        }
        finally
        {
            animator.Resume();
        }
    }
}
