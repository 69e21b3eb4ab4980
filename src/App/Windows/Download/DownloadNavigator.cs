namespace Tesmira.Features;

/// <summary>Where the user goes after the Download window.</summary>
public sealed class DownloadNavigator(AppDataHolder appDataHolder)
{
    /// <summary>Opens the next window, unless the host has closed the view in the same frame in which the download ended.</summary>
    public void Next()
    {
        if (RootNavigator.GetRouter() is { IsCloseState: false } router)
            router.Open(appDataHolder.LaunchOption);
    }

    /// <summary>Returns to the host. The next time it opens the view, the download is tried again.</summary>
    public void Back() => RootNavigator.GetRouter().GoToVantorCloseState(startFromDownload: true);
}
