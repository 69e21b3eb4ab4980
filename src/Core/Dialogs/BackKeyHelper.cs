namespace Tesmira.Core;

/// <summary>Lets the back key do what a button does.</summary>
public static class BackKeyHelper
{
    /// <summary>In a field the key takes back what was typed, and no more.</summary>
    private static Observable<Unit> Presses =>
        App.Input.Keys.Where(static press => press is { Key: Key.Escape, Repeated: false } && !App.Ui.TookKey).AsUnitObservable();

    /// <summary>For a window: rests while a dialog is open, while the button cannot be used, and when the condition says so.</summary>
    public static IDisposable Subscribe(Button button, Action onBack, Func<bool>? condition = null) =>
        PressesFor(button).Where(_ => condition is null || condition()).Subscribe(_ => onBack()).AddTo(button);

    /// <summary>The same presses, without a condition.</summary>
    public static Observable<Unit> PressesFor(Button button) => Presses.Where(_ => !ScreenTouchBlock.IsAnyOpen && button.CanInteract);

    /// <summary>For a dialog, which lies over everything.</summary>
    public static IDisposable SubscribeForDialog(Button button, Action onBack) =>
        Presses.Where(_ => button.CanInteract).Subscribe(_ => onBack()).AddTo(button);
}
