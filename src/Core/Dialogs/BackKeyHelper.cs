namespace Tesmira.Core;

/// <summary>Makes the back key act like a button. It acts once, shortly after its release, so that a double press counts once.</summary>
public static class BackKeyHelper
{
    private const float DebounceSeconds = 0.25f;

    /// <summary>Whether the back key would close something that is open over a window, and not the window itself.</summary>
    public static bool WouldClosePanel => BackKey.Front is { IsWindow: false };

    /// <summary>Whether anything is open that the user can close, also a window, besides the place itself and views of it.</summary>
    public static bool IsAnythingOpen => BackKey.Opened != null;

    /// <summary>What the user has opened last and can close, also where something covers the way to close it. A mode of a window counts, too.</summary>
    public static BackKeyTarget? LatestOpened =>
        App.Scene.GetAll<BackKeyTarget>().Where(static target => target.IsOpened && target.IsReady()).MaxBy(static target => target.OpenedAt);

    /// <summary>
    /// Whether the back key is about to close something in this area, or has just closed something over it. Ask it before the user pays for anything there:
    /// nobody means that right after the back key.
    /// </summary>
    public static bool IsLeaving(SceneObject area) => BackKey.IsLeaving(area);

    /// <summary>Runs the callback on the back key, unless something else is in front or the button is disabled.</summary>
    public static IDisposable Subscribe(Button button, Action onNext) => Subscribe(button, static () => true, onNext);

    public static IDisposable Subscribe(Button button, Func<bool> condition, Action onNext) =>
        PressesFor(button, condition).Subscribe(_ => onNext()).AddTo(button);

    /// <summary>Emits presses of the back key that are meant for this button.</summary>
    public static Observable<Unit> PressesFor(Button button) => PressesFor(button, static () => true);

    public static Observable<Unit> PressesFor(Button button, Func<bool> condition)
    {
        var target = button.Owner.GetOrAdd<BackKeyTarget>();
        target.IsReady = () => button.CanInteract && condition();
        return target.Presses;
    }

    /// <summary>Emits when the button is clicked or the back key is pressed instead.</summary>
    public static Observable<Unit> ClickedOrBackKey(this Button button) => button.Clicked.Merge(PressesFor(button));

    /// <summary>Runs the callback on every press of the back key, whatever is open.</summary>
    public static IDisposable SubscribeForTutorial(Action onNext) => DebouncedPresses(static () => true).Subscribe(_ => onNext());

    /// <summary>For a press that has already been acted on: it won't close anything else a moment later.</summary>
    public static void DropPress() => BackKey.DropPress();

    /// <summary>Emits presses of Enter while the target of the back key lies in this area.</summary>
    public static Observable<Unit> ReturnsIn(SceneObject area) =>
        App
            .Input.Keys.Where(press =>
                press is { Key: Key.Enter, Repeated: false } && !App.Ui.TookKey && BackKey.FrontToClose is { } front && front.Owner.IsBelow(area)
            )
            .AsUnitObservable();

    /// <summary>Emits presses of Enter that are meant for no field and no dialog. Whoever takes the focus then has used the press.</summary>
    public static Observable<Unit> FreeReturns => ReturnKey.FreePresses;

    /// <summary>Skips presses that an input field has handled: there the key only ends the editing.</summary>
    internal static Observable<Unit> DebouncedPresses(Func<bool> condition) =>
        App
            .Input.Keys.Where(press => press is { Key: Key.Escape, Repeated: false } && !App.Ui.TookKey && condition())
            .SelectAwait(
                static async (_, cancel) =>
                {
                    // Wait for the release before the delay starts, or a double press in slow frames would count twice.
                    await App.Frame.Until(static () => !App.Input.IsHeld(Key.Escape), cancel);
                    await App.Frame.Delay(DebounceSeconds, cancel, Clock.Unscaled);
                    return Unit.Default;
                },
                AwaitOperation.Switch
            );
}
