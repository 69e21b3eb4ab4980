namespace Tesmira.Worlds;

/// <summary>The settings file of a world's web pages.</summary>
/// <param name="WorldInstanceWebViewMax">Beyond this many pages, hidden ones are closed.</param>
/// <param name="WhiteList">The first entry that covers an address decides.</param>
public sealed record WorldWebViewInfoResponse(
    int WorldInstanceWebViewMax = 0,
    float UpdateIntervalSeconds = 0,
    UrlListInfo[]? UrlList = null,
    WhiteListInfo[]? WhiteList = null,
    AutoReloadUrlInfo[]? AutoReloadUrlList = null,
    CameraRangeInstanceInfo[]? CameraRangeInstanceInfoList = null,
    WebViewObjectGroupInfo[]? WebViewObjectGroupInfoList = null
) : IWorldSettingsFile
{
    float IWorldSettingsFile.PollingSeconds => UpdateIntervalSeconds;

    public WhiteListInfo? GetWhiteListInfo(string url) =>
        url == WebView.BlankPage ? new(WhiteListType.NotShareable, url) : WhiteList?.FirstOrDefault(entry => Covers(entry.WhiteListUrl, url));

    /// <summary>To the servers this program is an Android device, so entries for iOS don't concern it.</summary>
    public AutoReloadUrlInfo? GetAutoReloadUrlInfo(string url) =>
        AutoReloadUrlList?.FirstOrDefault(entry => entry.PlatformType != AutoReloadPlatformType.Ios && Covers(entry.AutoReloadUrl, url));

    /// <summary>Compares scheme, host, port and the path's start: as plain text, "https://a.example" would cover "https://a.example.evil".</summary>
    private static bool Covers(string? prefix, string url) =>
        WebAddress.TryRead(prefix, out var allowed)
        && WebAddress.TryRead(url, out var requested)
        && (allowed.Scheme, allowed.IdnHost, allowed.Port) == (requested.Scheme, requested.IdnHost, requested.Port)
        && (requested.PathAndQuery + requested.Fragment).StartsWith(allowed.PathAndQuery + allowed.Fragment, StringComparison.Ordinal);
}

/// <param name="IsDirectOpen">Opens as soon as it may, without a tap.</param>
public sealed record UrlListInfo(int Id = 0, string? Url = null, float Resolution = 0, bool IsDirectOpen = false);

public sealed record WhiteListInfo(WhiteListType WhiteListType = 0, string? WhiteListUrl = null);

public enum WhiteListType
{
    /// <summary>Shown, and shared with viewers.</summary>
    DisPlayable = 1,
    NotShareable,
    NotDisplayable,
}

/// <summary>A navigation that stays below this address loads the page afresh.</summary>
public sealed record AutoReloadUrlInfo(AutoReloadPlatformType PlatformType = 0, string? AutoReloadUrl = null);

public enum AutoReloadPlatformType
{
    All = 1,
    Android,
    Ios,
}

/// <param name="AddRangeCanvasSize">A canvas of four times this area opens from twice as far.</param>
public sealed record CameraRangeInstanceInfo(
    int Id = 0,
    int InstanceWebViewMax = 0,
    float LoadRangeThreshold = 0,
    int AddRangeCanvasSize = 0,
    float UpdateIntervalSeconds = 0
);

public sealed record WebViewObjectGroupInfo(int Id = 0, float UpdateIntervalSeconds = 0);
