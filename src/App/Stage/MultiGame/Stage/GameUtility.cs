using System.Collections;

namespace Tesmira.Features;

/// <summary>Waits that several games need.</summary>
public static class GameUtility
{
    /// <summary>A cancelled token keeps the action from running, but does not shorten the wait.</summary>
    public static async Task WaitAndExecute(Action action, int timeMilliseconds, CancellationToken token = default)
    {
        await App.Frame.Delay(timeMilliseconds / 1000f, CancellationToken.None);
        token.ThrowIfCancellationRequested();
        action();
    }

    public static Task WaitFinishStateTargetAnimatorAsync(Animator animator, CancellationToken cancellationToken) =>
        App.Frame.Until(() => animator.State().NormalizedTime >= 1 && !animator.InTransition(), cancellationToken);
}

/// <summary>Hides the particle system beside it when its last particle is gone.</summary>
public sealed class AutoDisableEffect : Component
{
    protected override void OnCreate() => Owner.Require<ParticleSystem>().DeactivateAtEnd = true;
}

/// <summary>Runs a routine for a plain class, and goes with its object when the routine ends or its time is up.</summary>
public sealed class CoroutineUtility : Component
{
    public void PlayCoroutine(IEnumerator routine, Action? callback, float timeOut)
    {
        Observable.Timer(TimeSpan.FromSeconds(timeOut)).Subscribe(_ => Owner.Destroy()).AddTo(this);
        RunAsync().Forget();

        async Task RunAsync()
        {
            await App.Frame.Run(routine, Lifetime);
            callback?.Invoke();
            Owner.Destroy();
        }
    }
}

/// <summary>For games that ask about the first finger in every frame. The mouse counts as one.</summary>
public sealed class InputUtility
{
    private static readonly AppLocal<InputUtility> Here = new(() => new InputUtility());
    private bool _isForced;

    /// <summary>Lets a game play itself: a touch begins and ends in every frame.</summary>
    public static bool ForceTouchActionForDebug
    {
        get => Here.Value._isForced;
        set => Here.Value._isForced = value;
    }

    public static bool IsStartTouchAction() => ForceTouchActionForDebug || App.Input.Touches is [{ Phase: TouchPhase.Began }, ..];

    public static bool IsDoneTouchAction() => ForceTouchActionForDebug || App.Input.Touches is [{ Phase: TouchPhase.Ended }, ..];

    public static bool IsTouching() => App.Input.Touches.Count > 0;
}
