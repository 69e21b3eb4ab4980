using Tesmira.Features;

namespace Tesmira.Desktop;

/// <summary>Asks before a user leaves a live or talk with others. The dialog belongs to the view, so it closes with what it asks about.</summary>
internal sealed class LeaveQuestion : HostHandler
{
    private readonly AsyncLock _asking = new();

    /// <param name="leave">Called if the user says yes.</param>
    public Task AskAsync(string question, Action leave, CancellationToken cancel) =>
        _asking.TryRunAsync(
            async cancelled =>
            {
                var dialogs = MainInstaller.View.Resolve<DialogFactory>();
                if (await dialogs.ConfirmAsync(Localizer.GetString(question), Label.LiveExit, Label.CommonStay, cancelled))
                    leave();
            },
            cancel
        );
}
