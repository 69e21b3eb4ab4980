namespace Tesmira.Core;

/// <summary>Events about what the user does, ready for the host. A feature adds its own here.</summary>
public static class NativeEventUserEventLog
{
    private const string EventSelectContent = "select_content";
    private const string EventViewItem = "view_item";

    public static Dictionary<string, object?> MakeSelectContent(string contentType) =>
        NativeEventOutput.MakeUserEventLog(EventSelectContent, new Dictionary<string, object?> { ["content_type"] = contentType });

    public static Dictionary<string, object?> MakeSelectContentAvatarCamera() => MakeSelectContent("avatarcamera");

    public static Dictionary<string, object?> MakeSelectContentShowGachaAvatarShopListButton() =>
        MakeSelectContent("show_gacha_avatar_shop_list_button");

    public static Dictionary<string, object?> MakeViewItemAssetDownloadPercent(bool isInLive, int percent, long bytes, long startTime) =>
        NativeEventOutput.MakeUserEventLog(
            EventViewItem,
            new Dictionary<string, object?>
            {
                ["item_name"] = "asset_download_percent",
                ["in_live"] = isInLive ? 1 : 0,
                ["percent"] = percent,
                ["bytes"] = bytes,
                ["start_time"] = startTime,
            }
        );

    /// <summary>An error was shown. It travels as an event of the system.</summary>
    public static Dictionary<string, object?> MakeViewItemShowErrorMessage(string? errorCode, string? errorMessage, string? url) =>
        NativeEventOutput.MakeSystemEventLog(
            EventViewItem,
            new Dictionary<string, object?>
            {
                ["item_name"] = "show_error_message",
                ["item_id"] = errorCode ?? "",
                ["item_id2"] = errorMessage ?? "",
                ["item_id3"] = "dialog",
                ["item_id4"] = url ?? "",
                ["item_id5"] = "true",
            }
        );
}
