namespace Tesmira.Desktop;

/// <summary>Asks whether others may hear the user. Who says no takes part muted, and is asked again when they switch the microphone on.</summary>
internal sealed class MicrophoneQuestion : HostScreen
{
    [Authored]
    private readonly Button _okButton;

    [Authored]
    private readonly Button _cancelButton;

    /// <summary>Whether the user has chosen, since the program started, to take part without the microphone.</summary>
    private bool _staysMuted;

    public bool IsAnswered => Host.Settings.MayListen || _staysMuted;

    public override void Install()
    {
        On(_okButton, () => Answer(true));
        On(_cancelButton, () => Answer(false));
        On("VantorView", "Close", _ => Hide());
    }

    /// <summary>What the user was about to start doesn't begin.</summary>
    public override void Back()
    {
        Hide();
        TellView(mayStart: false);
    }

    /// <summary>Completes when the question is closed. If it still isn't answered then, the user has called off what they were about to start.</summary>
    public async Task AskAsync(CancellationToken cancel)
    {
        Show();
        using var hideAtEnd = Disposable.Create(Hide);
        await App.Frame.Until(() => !IsShown, cancel);
    }

    private void Answer(bool isAllowed)
    {
        Hide();
        _staysMuted = !isAllowed;
        Host.ChangeSettings(settings => settings.MayListen = isAllowed);
        TellView(mayStart: true);
    }

    private static void TellView(bool mayStart) =>
        RawNativeMessageReceiver.Instance!.OnPermissionResult(mayStart ? "recordAudio 1" : "recordAudio 0");
}
