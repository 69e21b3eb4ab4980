/*
 * Switches the motion stream on or off and then tells the host with a matching event, keeping no
 * record of whether it runs.
 */
namespace Tesmira.Features;

/// <summary>Lets viewers see the streamer's avatar: their programs receive its motion and draw it themselves.</summary>
public sealed class LiveClientRendering(SarnetMotionSyncService stream, INativeInterfaceOutput nativeInterfaceOutput)
{
    public void Start(Media media)
    {
        // For any other broadcasting method neither the stream nor the event is started.
        if (media.IsBroadcastingMethodCr)
            StartClientRenderingStreamer(media.MediaId, media.SarnetServer.PublishEndpoint);
    }

    public void StartClientRenderingStreamer(int mediaId, string publishEndpoint)
    {
        stream.StartSync(publishEndpoint);
        nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeClientRenderingStreamerStartEvent(mediaId));
    }

    public void StopClientRenderingStreamer()
    {
        // Runs unconditionally, so the host gets the stop event even if Start had skipped this
        // live.
        stream.StopSync();
        nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeClientRenderingStreamerStopEvent());
    }
}
