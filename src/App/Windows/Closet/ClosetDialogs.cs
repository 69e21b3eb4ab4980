namespace Tesmira.Features;

/// <summary>The questions of the closet.</summary>
public static class ClosetDialogs
{
    public static async Task<bool> ConfirmAsync(this DialogFactory dialogs, string okLabel, string message, CancellationToken cancellationToken)
    {
        var dialog = await dialogs.MakeConfirmDialogAsync(cancellationToken);
        dialog.SetupButton(Localizer.GetString(okLabel));
        return await dialog.ShowDialogAsync(message, forbidClose: false, cancellationToken);
    }

    /// <summary>Asks before edits are lost.</summary>
    public static async Task<bool> ConfirmLossAsync(
        this DialogFactory dialogs,
        string okLabel,
        string messageLabel,
        string subLabel,
        CancellationToken cancellationToken
    )
    {
        var dialog = await dialogs.MakeSubTextDialogAsync(cancellationToken);
        dialog.SetupButton(Localizer.GetString(okLabel));
        return await dialog.ShowDialogAsync(Localizer.GetString(messageLabel), Localizer.GetString(subLabel), forbidClose: false, cancellationToken);
    }
}
