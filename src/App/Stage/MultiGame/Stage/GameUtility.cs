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

/// <summary>For games that check the first touch in every frame. The mouse counts as a touch.</summary>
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
