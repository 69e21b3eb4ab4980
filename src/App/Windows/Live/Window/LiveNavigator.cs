namespace Tesmira.Features;

/// <summary>Where the live window leads when the live is over.</summary>
public sealed class LiveNavigator(
    AppDataHolder appDataHolder,
    LiveClientRenderingViewer liveClientRenderingViewer,
    CollabSyncService collabSyncService
)
{
    /// <summary>Who gave the live may begin another one; who watched it, was a guest or started it directly is the host's again.</summary>
    public void Back()
    {
        var router = RootNavigator.GetRouter();
        // The closet may have opened in the live's last moment.
        while (router.Top != WindowType.Live && router.IsOpen(WindowType.Live))
            router.Pop();
        if (liveClientRenderingViewer.Active || collabSyncService.GuestMode.CurrentValue)
            router.GoToVantorCloseState(startFromDownload: true);
        else if (DirectStartLiveLaunchOptions.MatchType(appDataHolder.LaunchOption))
            router.GoToVantorCloseState(startFromDownload: false);
        else
            router.Transition(WindowType.LivePrepare);
    }
}
