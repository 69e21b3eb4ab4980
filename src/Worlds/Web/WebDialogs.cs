namespace Tesmira.Worlds;

public static class WebDialogs
{
    /// <summary>Asks before a page opens outside the program.</summary>
    public static Task<bool> ConfirmOpenBrowserAsync(this DialogFactory dialogs, CancellationToken cancel) =>
        dialogs.ConfirmAsync(
            Localizer.GetString("streaming__dialog__open_browser__title"),
            Localizer.GetString("streaming__dialog__open_browser__description"),
            "common__dialog__button__open",
            "common__dialog__button__cancel",
            cancel,
            ButtonHighlight.None
        );
}
