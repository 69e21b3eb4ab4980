namespace Tesmira.Features;

/// <summary>Takes part in somebody's live as a viewer, who draws the avatar from its motion.</summary>
public sealed class LiveClientRenderingViewer(
    LiveService liveService,
    SarnetMotionSyncService sarnetMotionSyncService,
    INativeInterfaceOutput nativeInterfaceOutput
)
{
    /// <summary>Whether this program was opened to watch.</summary>
    public bool Active => sarnetMotionSyncService.IsViewer;

    public void StartLive(Media media)
    {
        liveService.SetMediaForLiveStart(media);
        sarnetMotionSyncService.StartSync(media.SarnetServer.ViewEndpoint);
    }

    public void StopLive()
    {
        var mediaId = liveService.MediaId.Value;
        if (mediaId == 0)
            return;
        liveService.SetMediaForLiveStart(null);
        sarnetMotionSyncService.StopSync();
        nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeClientRenderingViewerFinishEvent(mediaId));
    }
}
