namespace Tesmira.Core;

/// <summary>Lets the back key do what a button does: once, shortly after it was let go, so that a hasty double press is one.</summary>
public static class BackKeyHelper
{
    private const float SecondsOfQuiet = 0.25f;

    /// <summary>For what the button closes: rests while something else is in front, and while the button cannot be used.</summary>
    public static IDisposable Subscribe(Button button, Action onNext) => Subscribe(button, static () => true, onNext);

    public static IDisposable Subscribe(Button button, Func<bool> condition, Action onNext) =>
        PressesFor(button, condition).Subscribe(_ => onNext()).AddTo(button);

    /// <summary>The same presses as a stream.</summary>
    public static Observable<Unit> PressesFor(Button button) => PressesFor(button, static () => true);

    public static Observable<Unit> PressesFor(Button button, Func<bool> condition)
    {
        var target = button.Owner.GetOrAdd<BackKeyTarget>();
        target.IsReady = () => button.CanInteract && condition();
        return target.Presses;
    }

    /// <summary>The button closes something, which the back key does as well.</summary>
    public static Observable<Unit> ClickedOrBackKey(this Button button) => button.Clicked.Merge(PressesFor(button));

    /// <summary>Every press, whatever is open.</summary>
    public static IDisposable SubscribeForTutorial(Action onNext) => PressesBegunWhile(static () => true).Subscribe(_ => onNext());

    /// <summary>Presses of return while what the back key would close lies in this area.</summary>
    public static Observable<Unit> ReturnsIn(SceneObject area) =>
        App
            .Input.Keys.Where(press =>
                press is { Key: Key.Enter, Repeated: false } && !App.Ui.TookKey && BackKey.Front is { } front && front.Owner.IsBelow(area)
            )
            .AsUnitObservable();

    /// <summary>In a field the key takes back what was typed, and no more.</summary>
    internal static Observable<Unit> PressesBegunWhile(Func<bool> isMeant) =>
        App
            .Input.Keys.Where(press => press is { Key: Key.Escape, Repeated: false } && !App.Ui.TookKey && isMeant())
            .SelectAwait(
                static async (_, cancel) =>
                {
                    // One after the other, so that a slow frame, in which both happen, does not count twice.
                    await App.Frame.Until(static () => !App.Input.IsHeld(Key.Escape), cancel);
                    await App.Frame.Delay(SecondsOfQuiet, cancel, Clock.Unscaled);
                    return Unit.Default;
                },
                AwaitOperation.Switch
            );
}
