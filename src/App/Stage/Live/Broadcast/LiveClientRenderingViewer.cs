namespace Tesmira.Features;

/// <summary>Takes part in somebody's live as a viewer, who draws the avatars from their motion.</summary>
public sealed class LiveClientRenderingViewer(
    LiveService liveService,
    SarnetMotionSyncService stream,
    LiveCollab liveCollab,
    MultiGameService multiGameService,
    INativeInterfaceOutput nativeInterfaceOutput
)
{
    /// <summary>Whether this program was opened to watch.</summary>
    public bool Active => stream.IsViewer;

    public void StartLive(LiveStatus liveStatus) => liveService.SetMediaForLiveStart(liveStatus.Media);

    /// <summary>Connects as soon as the live has a motion stream.</summary>
    public void ChangeClientRenderingStatus(Media media)
    {
        if (Active && media.IsBroadcastingMethodCr && media.SarnetServer.ViewEndpoint != "")
            stream.StartSync(media.SarnetServer.ViewEndpoint);
    }

    public void StopLive()
    {
        var mediaId = liveService.MediaId.Value;
        if (mediaId == 0)
            return;
        liveCollab.StopCollab();
        multiGameService.StopMultiGame(forceQuit: false);
        liveService.SetMediaForLiveStart(null);
        liveService.SetPlayingLiveGame(null);
        stream.StopSync();
        nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeClientRenderingViewerFinishEvent(mediaId));
    }
}
