namespace Tesmira.Worlds;

public static class WebDialogs
{
    /// <summary>Asks before a page opens outside the program.</summary>
    /// <param name="dialogs">Shows the question.</param>
    /// <param name="cancel">Closes it.</param>
    /// <param name="questionKey">Names the page, where the user has not just chosen a link to it.</param>
    public static Task<bool> ConfirmOpenBrowserAsync(
        this DialogFactory dialogs,
        CancellationToken cancel,
        string questionKey = "streaming__dialog__open_browser__title"
    ) =>
        dialogs.ConfirmAsync(
            Localizer.GetString(questionKey),
            Localizer.GetString("streaming__dialog__open_browser__description"),
            "common__dialog__button__open",
            "common__dialog__button__cancel",
            cancel,
            ButtonHighlight.None
        );
}
