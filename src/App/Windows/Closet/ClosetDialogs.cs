namespace Tesmira.Features;

/// <summary>The confirmation dialogs of the closet.</summary>
public static class ClosetDialogs
{
    /// <summary>Asks before something is deleted for good, so the highlighted button is the one that keeps it.</summary>
    public static async Task<bool> ConfirmAsync(
        this DialogFactory dialogs,
        string okLabel,
        string cancelLabel,
        string message,
        CancellationToken cancellationToken
    )
    {
        var dialog = await dialogs.MakeConfirmDialogAsync(cancellationToken);
        dialog.SetupButton(Localizer.GetString(okLabel), Localizer.GetString(cancelLabel), ButtonHighlight.Left);
        return await dialog.ShowDialogAsync(message, forbidClose: false, cancellationToken);
    }

    /// <summary>Asks before edits are lost. The highlighted button is the one that continues editing.</summary>
    public static async Task<bool> ConfirmDiscardAsync(
        this DialogFactory dialogs,
        string okLabel,
        string messageLabel,
        string subLabel,
        CancellationToken cancellationToken
    )
    {
        var dialog = await dialogs.MakeSubTextDialogAsync(cancellationToken);
        dialog.SetupButton(Localizer.GetString(okLabel), Localizer.GetString(Label.CommonKeepEditing), ButtonHighlight.Left);
        return await dialog.ShowDialogAsync(Localizer.GetString(messageLabel), Localizer.GetString(subLabel), forbidClose: false, cancellationToken);
    }
}
