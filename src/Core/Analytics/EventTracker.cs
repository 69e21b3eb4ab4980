namespace Tesmira.Core;

/// <summary>Reports errors to the host.</summary>
public sealed class EventTracker(INativeInterfaceOutput nativeInterfaceOutput)
{
    public const string ErrorItemAssetDownloadFailed = "asset_download_failed";
    public const string ErrorItemAssetPreDownloadFailed = "asset_pre_download_failed";
    public const string ErrorItemAssetListDownloadFailed = "asset_list_download_failed";

    /// <summary>The host takes a signed code, so one with its highest bit set arrives negative.</summary>
    public void LogError(uint errorCode, string message) =>
        nativeInterfaceOutput.SendEvent(NativeInterfaceOutput.logError, new { errorCode = unchecked((int)errorCode), message });

    public void LogErrorItem(string errorName, params IReadOnlyList<object?> items) =>
        nativeInterfaceOutput.SendEvent(NativeEventSystemEventLog.MakeErrorItem(errorName, items));
}
