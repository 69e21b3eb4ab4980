using Tesmira.Features;

namespace Tesmira.Desktop;

/// <summary>Asks whoever is among others before a tap or the back key takes them away. It is a dialog of the view, so it goes with what it asks about.</summary>
internal sealed class LeaveQuestion : HostHandler
{
    private readonly Turn _asking = new();

    /// <param name="leave">Follows a yes.</param>
    public Task AskAsync(string question, Action leave, CancellationToken cancel) =>
        _asking.TryRunAsync(
            async cancelled =>
            {
                var dialog = Container.Of(App.Scene.Get<MainInstaller>()!.Owner).Resolve<DialogFactory>().MakeConfirmDialog();
                dialog.SetupButton(Localizer.GetString(Label.CommonLeave), Localizer.GetString(Label.CommonStay), ButtonHighlight.Left);
                if (await dialog.ShowDialogAsync(Localizer.GetString(question), forbidClose: false, cancelled))
                    leave();
            },
            cancel
        );
}
