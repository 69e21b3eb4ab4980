namespace Tesmira.Features;

/// <summary>The confirmation dialogs of the closet.</summary>
public static class ClosetDialogs
{
    /// <summary>Asks before edits are lost.</summary>
    public static Task<bool> ConfirmDiscardAsync(
        this DialogFactory dialogs,
        string okLabel,
        string messageLabel,
        string subLabel,
        CancellationToken cancellationToken
    ) => dialogs.ConfirmAsync(Localizer.GetString(messageLabel), Localizer.GetString(subLabel), okLabel, Label.CommonKeepEditing, cancellationToken);
}
