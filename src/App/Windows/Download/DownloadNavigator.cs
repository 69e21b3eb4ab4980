namespace Tesmira.Features;

/// <summary>Where the user goes after the Download window.</summary>
public sealed class DownloadNavigator(AppDataHolder appDataHolder)
{
    /// <summary>The work may end in the same frame in which the host closes the view; then nothing opens.</summary>
    public void Next()
    {
        if (RootNavigator.GetRouter() is { IsCloseState: false } router)
            router.Open(appDataHolder.LaunchOption);
    }

    /// <summary>Back to the host; the next open tries again.</summary>
    public void Back() => RootNavigator.GetRouter().GoToVantorCloseState(startFromDownload: true);
}
