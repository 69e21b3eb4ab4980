namespace Tesmira.Features;

/// <summary>Lets viewers see the avatar of who is on air: they get its motion and draw it themselves.</summary>
public sealed class LiveClientRendering(SarnetMotionSyncService sarnetMotionSyncService, INativeInterfaceOutput nativeInterfaceOutput)
{
    public void Start(Media media)
    {
        if (!media.IsBroadcastingMethodCr)
            return;
        sarnetMotionSyncService.StartSync(media.SarnetServer.PublishEndpoint);
        nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeClientRenderingStreamerStartEvent(media.MediaId));
    }

    public void StopClientRenderingStreamer()
    {
        sarnetMotionSyncService.StopSync();
        nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeClientRenderingStreamerStopEvent());
    }
}
