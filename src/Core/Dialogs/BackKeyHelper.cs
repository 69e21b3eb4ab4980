namespace Tesmira.Core;

/// <summary>Lets the back key do what a button does.</summary>
public static class BackKeyHelper
{
    /// <summary>For a window: rests while a dialog is open, while the button cannot be used, and when the condition says so.</summary>
    public static IDisposable Subscribe(Button button, Action onBack, Func<bool>? condition = null) =>
        Presses
            .Where(_ => !ScreenTouchBlock.IsAnyOpen && button.Running && button.CanInteract && (condition is null || condition()))
            .Subscribe(_ => onBack())
            .AddTo(button);

    /// <summary>For a dialog, which lies over everything.</summary>
    public static IDisposable SubscribeForDialog(Button button, Action onBack) =>
        Presses.Where(_ => button.Running && button.CanInteract).Subscribe(_ => onBack()).AddTo(button);

    private static Observable<KeyPress> Presses => App.Input.Keys.Where(static press => press is { Key: Key.Escape, Repeated: false });
}
