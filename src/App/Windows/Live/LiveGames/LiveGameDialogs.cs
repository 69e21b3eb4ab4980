namespace Tesmira.Features;

public static class LiveGameDialogs
{
    /// <summary>Asks the live's owner for confirmation, because the game ends for all players.</summary>
    public static async Task<bool> ConfirmGameEndAsync(this DialogFactory dialogs, CancellationToken cancel)
    {
        var dialog = await dialogs.MakeConfirmDialogAsync(cancel);
        dialog.SetupButton(Localizer.GetString(Label.CommonEnd), Localizer.GetString(Label.LiveGameKeepPlaying), ButtonHighlight.Left);
        return await dialog.ShowDialogAsync(Localizer.GetString(Label.LiveGameConfirmEnd), forbidClose: false, cancel);
    }
}
