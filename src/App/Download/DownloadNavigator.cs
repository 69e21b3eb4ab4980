namespace Tesmira.Features;

/// <summary>Where the user goes after the Download window.</summary>
public sealed class DownloadNavigator(FirstWindow firstWindow)
{
    public void Next() => firstWindow.Open(RootNavigator.GetRouter());

    /// <summary>Back to the host; the next open tries again.</summary>
    public void Back() => RootNavigator.GetRouter().GoToVantorCloseState(startFromDownload: true);
}
