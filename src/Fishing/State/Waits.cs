namespace Tesmira.Fishing;

/// <summary>Waits that are needed in many places of the game.</summary>
internal static class Waits
{
    public const float PictureTimeoutSeconds = 5;

    /// <summary>Null when an image or the like takes too long or fails: the scene goes on without it.</summary>
    public static async Task<T?> NullOnTimeout<T>(this Task<T> task, CancellationToken cancel)
        where T : class?
    {
        await task.Within(PictureTimeoutSeconds, cancel);
        return task.IsCompletedSuccessfully ? await task : null;
    }

    /// <summary>Shows the object, plays its animation once, and hides it again. Hiding it earlier ends the wait.</summary>
    public static async Task ShowOnce(this Animator animator, CancellationToken cancel, string? state = null)
    {
        animator.Owner.Active = true;
        animator.Play(state ?? animator.State().Name);
        try
        {
            await App.Frame.Until(() => !animator.Running || animator.State().NormalizedTime >= 1, cancel);
        }
        finally
        {
            if (animator != null)
                animator.Owner.Active = false;
        }
    }

    /// <summary>Shows the object from the start of its animations, and hides it after this time.</summary>
    public static async Task ShowFor(this SceneObject target, float seconds, CancellationToken cancel)
    {
        target.Restart();
        await App.Frame.Delay(seconds, cancel);
        if (target != null)
            target.Active = false;
    }

    /// <summary>Null also for a destroyed object, so that patterns can be used on it.</summary>
    public static T? OrNull<T>(this T? value)
        where T : EngineObject => value != null ? value : null;

    /// <summary>Starts the object's animations and particles again.</summary>
    public static void Restart(this SceneObject target)
    {
        target.Active = false;
        target.Active = true;
    }
}
