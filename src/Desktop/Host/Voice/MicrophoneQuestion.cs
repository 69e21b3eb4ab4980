namespace Tesmira.Desktop;

/// <summary>Asks the user whether lives and talks may use the microphone, each time until they allow it.</summary>
internal sealed class MicrophoneQuestion : HostScreen
{
    [Authored]
    private readonly Button _okButton;

    [Authored]
    private readonly Button _cancelButton;

    private bool _isRequired;

    public override void Install()
    {
        On(_okButton, () => Answer(true));
        On(_cancelButton, Back);
        On("VantorView", "Close", _ => Hide());
    }

    public override void Back() => Answer(false);

    /// <summary>For what can't begin without the microphone.</summary>
    public void Require()
    {
        _isRequired = true;
        Show();
    }

    /// <summary>Completes when the question is closed, whatever the answer.</summary>
    public async Task AskAsync(CancellationToken cancel)
    {
        _isRequired = false;
        Show();
        using var hideAtEnd = Disposable.Create(Hide);
        await App.Frame.Until(() => !IsShown, cancel);
    }

    private void Answer(bool isAllowed)
    {
        Hide();
        Host.ChangeSettings(settings => settings.MayListen = isAllowed);
        RawNativeMessageReceiver.Instance!.OnPermissionResult(isAllowed ? "recordAudio 1" : "recordAudio 0");
        if (_isRequired && !isAllowed)
            Host.ShowToast(Localizer.GetString(Label.HostMicrophoneReason));
    }
}
