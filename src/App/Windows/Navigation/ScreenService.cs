namespace Tesmira.Features;

/// <summary>Works out the name of the screen from the dialog, the particular screen and the window, in this order, and tells the host.</summary>
public sealed class ScreenService(INativeInterfaceOutput nativeInterfaceOutput, AbstractPresenterFactory windows) : IScreenService, IDisposable
{
    private WindowDefinition? _window;
    private ParticularScreenType _particularScreen;
    private DialogType _dialog;
    private IDisposable? _renaming;

    public string CurrentScreenName { get; private set; } = "";

    public void SetCurrentWindow(WindowType windowType)
    {
        _window = windows.Find(windowType);
        _renaming?.Dispose();
        _renaming = _window?.Renamed.DebouncedByFrame().Subscribe(_ => Notify());

        // Forgets open dialogs when the view closes: a screen name sent when they end would look to the host like an opening.
        if (windowType == WindowType.None)
        {
            _dialog = DialogType.None;
            _particularScreen = ParticularScreenType.None;
        }
        Notify();
    }

    public void SetCurrentParticularScreen<T>(ParticularScreenType screenType, Observable<T> onFinish)
    {
        SetParticularScreen(screenType);
        onFinish.Take(1).Where(_ => _particularScreen == screenType).Subscribe(_ => SetParticularScreen(ParticularScreenType.None));
    }

    public void SetDialog(DialogType dialogType, Observable<Unit> onFinish)
    {
        if (dialogType == DialogType.None)
            return;
        SetDialog(dialogType);
        onFinish.Take(1).Where(_ => _dialog == dialogType).Subscribe(_ => SetDialog(DialogType.None));
    }

    /// <summary>Forgets the window: dialogs end after this, when the services that determine its name are already disposed.</summary>
    public void Dispose()
    {
        _renaming?.Dispose();
        _window = null;
    }

    private void SetParticularScreen(ParticularScreenType screenType)
    {
        _particularScreen = screenType;
        Notify();
    }

    private void SetDialog(DialogType dialogType)
    {
        _dialog = dialogType;
        Notify();
    }

    private void Notify()
    {
        var cover =
            _dialog != DialogType.None ? _dialog.ToString()
            : _particularScreen is not (ParticularScreenType.None or ParticularScreenType.EmotePromotion) ? _particularScreen.ToString()
            : null;
        CurrentScreenName = cover ?? _window?.ScreenName() ?? "Unknown";
        var isBarDark = cover is null && _window is { HasDarkStatusBar: true };
        nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeStatusBarSetColorEvent(isBarDark ? "black" : "white"));
        nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeScreenNotify(CurrentScreenName));
    }
}
