namespace Tesmira.Features;

/// <summary>Opens the view for somebody who wants to watch a live.</summary>
public sealed class ClientRenderingTransition(
    AppDataHolder appDataHolder,
    AppLifecycleService appLifecycleService,
    LivePlayController livePlayController
)
{
    public bool TransitionIfNeeded(Router router)
    {
        var option = appDataHolder.LaunchOption;
        if (!ClientRenderingViewerLaunchOption.MatchType(option))
            return false;
        router.ResetAvatar();
        WatchAsync(router, ClientRenderingViewerLaunchOption.GetMediaId(option), appLifecycleService.GetCancellationTokenOnClosing()).Forget();
        return true;
    }

    /// <summary>The window comes when it is known what there is to see.</summary>
    private async Task WatchAsync(Router router, int mediaId, CancellationToken cancellationToken)
    {
        if (await livePlayController.StartClientRenderingViewerAsync(mediaId, cancellationToken))
            router.Transition(WindowType.Live);
        else
            router.GoToVantorCloseState(startFromDownload: true);
    }
}
