namespace Tesmira.Features;

/// <summary>Where the live window leads when the live is over.</summary>
public sealed class LiveNavigator(LiveClientRenderingViewer liveClientRenderingViewer, CollabSyncService collabSyncService)
{
    /// <summary>Who gave the live may begin another one; who watched it or was a guest is the host's again.</summary>
    public void Back()
    {
        var router = RootNavigator.GetRouter();
        if (liveClientRenderingViewer.Active || collabSyncService.GuestMode.CurrentValue)
            router.GoToVantorCloseState(startFromDownload: true);
        else
            router.Transition(WindowType.LivePrepare);
    }
}
