namespace Tesmira.Features;

/// <summary>Where the live window leads when the live is over.</summary>
public sealed class LiveNavigator(
    AppDataHolder appDataHolder,
    LiveClientRenderingViewer liveClientRenderingViewer,
    CollabSyncService collabSyncService
)
{
    /// <summary>Leads the owner to the preparation of another live; viewers, guests, and owners who started directly, to the host.</summary>
    public void Back()
    {
        var router = RootNavigator.GetRouter();
        // Closes what lies over the live: the closet may have opened at the last moment.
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
