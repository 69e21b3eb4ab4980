namespace Tesmira.Desktop;

/// <summary>Asks users who open a live for adults whether they are adults, each time until they say yes.</summary>
internal sealed class AgeQuestion : HostScreen
{
    [Authored]
    private readonly Button _okButton;

    [Authored]
    private readonly Button _cancelButton;

    public override void Install()
    {
        On(_okButton, Confirm);
        On(_cancelButton, Back);
    }

    public async Task<bool> AskAsync()
    {
        if (Host.Settings.IsAdult)
            return true;
        Show();
        await App.Frame.Until(() => !IsShown, Lifetime);
        return Host.Settings.IsAdult;
    }

    private void Confirm()
    {
        Host.ChangeSettings(static settings => settings.IsAdult = true);
        Hide();
    }
}
