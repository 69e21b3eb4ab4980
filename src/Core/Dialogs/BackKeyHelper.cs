namespace Tesmira.Core;

/// <summary>Lets the back key do what a button does: once, shortly after it was let go, so that a hasty double press is one.</summary>
public static class BackKeyHelper
{
    private static readonly TimeSpan Quiet = TimeSpan.FromMilliseconds(250);

    /// <summary>For the cover over a window that waits. A dialog in front of it comes first.</summary>
    internal static Observable<Unit> PressesForCover =>
        PressesBegunWhile(static () => !ScreenTouchBlock.IsAnyOpen).Where(static _ => !ScreenTouchBlock.IsAnyOpen);

    private static bool IsFreeForWindows => !ScreenTouchBlock.IsAnyOpen && !CoverBackKey.IsAnyTaken;

    private static Observable<Unit> Presses => PressesBegunWhile(static () => true);

    /// <summary>For a window: rests while a dialog is open, while a cover takes the key, and while the button cannot be used.</summary>
    public static IDisposable Subscribe(Button button, Action onNext) => Subscribe(button, static () => true, onNext);

    public static IDisposable Subscribe(Button button, Func<bool> condition, Action onNext) =>
        PressesFor(button).Where(_ => condition()).Subscribe(_ => onNext()).AddTo(button);

    /// <summary>The same presses as a stream. One that began over a sheet of the host has closed that, and does no more.</summary>
    public static Observable<Unit> PressesFor(Button button) =>
        PressesBegunWhile(static () => IsFreeForWindows).Where(_ => IsFreeForWindows && button.CanInteract);

    /// <summary>For a dialog, which lies over everything.</summary>
    public static IDisposable SubscribeForDialog(Button button, Action onNext) =>
        Presses.Where(_ => button.CanInteract).Subscribe(_ => onNext()).AddTo(button);

    /// <summary>Every press, whatever is open.</summary>
    public static IDisposable SubscribeForTutorial(Action onNext) => Presses.Subscribe(_ => onNext());

    /// <summary>In a field the key takes back what was typed, and no more.</summary>
    private static Observable<Unit> PressesBegunWhile(Func<bool> isFree) =>
        App
            .Input.Keys.Where(press => press is { Key: Key.Escape, Repeated: false } && !App.Ui.TookKey && isFree())
            .Select(static _ => App.Frame.Each(Stage.Update).TakeWhile(static _ => App.Input.IsHeld(Key.Escape)).Prepend(Unit.Default))
            .Switch()
            .Debounce(Quiet);
}
