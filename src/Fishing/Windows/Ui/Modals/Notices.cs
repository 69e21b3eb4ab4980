namespace Tesmira.Fishing;

/// <summary>The small dialogs with one button in which the menus report how something went.</summary>
internal static class Notices
{
    public const string UnknownError = "error_message_unknown_error_occurred";

    /// <summary>After all questions.</summary>
    public const int Priority = DialogShowPriority.Low - 1;

    /// <summary>A tap outside closes it too.</summary>
    public static Task ShowNotice(this CommonDialog commonDialog, string message, CancellationToken cancel, int priority = Priority) =>
        commonDialog.ShowDialog(
            new DialogData(GameLocalizer.GetString("common_label_system_message"), message, true, priority, DialogSize.Small),
            cancel
        );

    /// <param name="messageKey">The server's reason, if it gave one.</param>
    public static Task ShowRefusal(this CommonDialog commonDialog, string? messageKey, CancellationToken cancel)
    {
        var title = GameLocalizer.GetString("common_label_ui_share_notification_modal_title");
        var message = GameLocalizer.GetString(string.IsNullOrEmpty(messageKey) ? UnknownError : messageKey);
        return commonDialog.ShowDialog(new DialogData(title, message, false, Priority, DialogSize.Small), cancel);
    }
}
