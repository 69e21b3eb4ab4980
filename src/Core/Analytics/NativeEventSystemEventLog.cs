namespace Tesmira.Core;

/// <summary>Events about the program itself, ready for the host.</summary>
public static class NativeEventSystemEventLog
{
    private const string EventErrorItem = "error_item";
    private const int MaxLength = 90;
    private const int MaxEventParameterLength = 10;

    /// <summary>Reports an error. Only the first ten items, which describe it, are sent.</summary>
    public static Dictionary<string, object?> MakeErrorItem(string errorItemName, params IReadOnlyList<object?> items)
    {
        var param = new Dictionary<string, object?> { ["item_name"] = errorItemName };
        foreach (var (i, item) in items.Take(MaxEventParameterLength).Index())
            param[i == 0 ? "item_id" : $"item_id{i + 1}"] = Truncate(item?.ToString() ?? "null");
        return NativeEventOutput.MakeSystemEventLog(EventErrorItem, param);
    }

    /// <summary>Reports that a look contained something that is no longer available, and what replaced it.</summary>
    public static Dictionary<string, object?> MakeErrorItemUnavailableUserAvatar(string name, string? unavailableValue, string? fixedValue) =>
        NativeEventOutput.MakeSystemEventLog(
            EventErrorItem,
            new Dictionary<string, object?>
            {
                ["item_name"] = "unavailable_user_avatar",
                ["name"] = name,
                ["unavailable_value"] = unavailableValue ?? "",
                ["fixed_value"] = fixedValue ?? "",
            }
        );

    public static Dictionary<string, object?> MakeGiftLoadError(int giftId, GiftLoadErrorType type, bool isViewer, string error) =>
        NativeEventOutput.MakeSystemEventLog(
            "gift_load_error",
            new Dictionary<string, object?>
            {
                ["gift_id"] = EventArguments.Text(giftId),
                ["type"] = type.ToString(),
                ["is_viewer"] = isViewer ? "1" : "0",
                ["error"] = Truncate(error),
            }
        );

    private static string Truncate(string text) => text.Length > MaxLength ? text[..MaxLength] : text;
}

/// <summary>The step at which a gift failed, sent by name.</summary>
public enum GiftLoadErrorType
{
    Unknown,
    Load,
    Spawn,
    Sync,
}
