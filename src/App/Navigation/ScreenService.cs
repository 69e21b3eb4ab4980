/*
 * Keeps the current window and the dialog over it, and derives the screen's name from both. Every
 * accepted change runs through Notify, which updates CurrentScreenName and sends the host a status
 * bar colour and the name. An open dialog hides the window's name until it finishes.
 */
namespace Tesmira.Features;

/// <summary>Works out the name of the screen from the window and the dialog over it, and tells the host.</summary>
public sealed class ScreenService(INativeInterfaceOutput nativeInterfaceOutput) : IScreenService
{
    private const string Unknown = "Unknown";
    private static readonly HashSet<string> OnLightBars = ["Exporter", "AssetDownload", "FormSubmissionList", "FormSubmission"];
    private WindowType _currentWindowType;
    private DialogType _currentDialogType;

    public string CurrentScreenName { get; private set; } = "";

    public void SetCurrentWindow(WindowType windowType)
    {
        _currentWindowType = windowType;
        Notify();
    }

    public void SetDialog(DialogType dialogType, Observable<Unit> onFinish)
    {
        // None cannot clear a dialog; only the end of the dialog on show does.
        if (dialogType == DialogType.None)
            return;
        _currentDialogType = dialogType;
        Notify();
        onFinish
            .Take(1)
            .Subscribe(_ =>
            {
                // A later dialog may have taken over: if A opens, then B, the end of A must not
                // wipe B's name.
                if (_currentDialogType != dialogType)
                    return;
                _currentDialogType = DialogType.None;
                Notify();
            });
    }

    private void Notify()
    {
        // Set before the events, since both are made from the new name.
        CurrentScreenName = _currentDialogType == DialogType.None ? NameOf(_currentWindowType) : _currentDialogType.ToString();
        nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeStatusBarSetColorEvent(OnLightBars.Contains(CurrentScreenName) ? "black" : "white"));
        nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeScreenNotify(CurrentScreenName));
    }

    private static string NameOf(WindowType type) =>
        type switch
        {
            WindowType.Download => "AssetDownload",
            WindowType.Home => "AvatarHome",
            _ => Unknown,
        };
}
