namespace Tesmira.Features;

/// <summary>Where the live window leads when the live is over.</summary>
public sealed class LiveNavigator(LiveClientRenderingViewer liveClientRenderingViewer)
{
    /// <summary>Who gave the live may begin another one; who watched it is the host's again.</summary>
    public void Back()
    {
        var router = RootNavigator.GetRouter();
        if (liveClientRenderingViewer.Active)
            router.GoToVantorCloseState(startFromDownload: true);
        else
            router.Transition(WindowType.LivePrepare);
    }
}
