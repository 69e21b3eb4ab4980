using Tesmira.Features;

namespace Tesmira.Desktop;

/// <summary>Asks whoever is among others before the back key takes them away. It is a dialog of the view, so it goes with what it asks about.</summary>
internal sealed class LeaveQuestion : HostHandler
{
    private readonly Turn _asking = new();

    /// <summary>Closes the view after a yes.</summary>
    public Task AskAsync(string question, CancellationToken cancel) =>
        _asking.TryRunAsync(
            async cancelled =>
            {
                var dialog = Container.Of(App.Scene.Get<MainInstaller>()!.Owner).Resolve<DialogFactory>().MakeConfirmDialog();
                dialog.SetupButton(Localizer.GetString(Label.CommonLeave), Localizer.GetString(Label.CommonStay), ButtonHighlight.Left);
                if (await dialog.ShowDialogAsync(Localizer.GetString(question), forbidClose: false, cancelled))
                    Host.Tell("VantorView", "RequestClose");
            },
            cancel
        );
}
