namespace Tesmira.Features;

/// <summary>What a live tells the host: it owns the microphone and the page with the results.</summary>
public sealed class SendStream(INativeInterfaceOutput nativeInterfaceOutput)
{
    public void MicMuteEnabled(bool muted) => nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeMicMuteEvent(muted));

    public void OpenLiveResultsView(int mediaId, bool fromDirectLiveList, Texture? texture) =>
        nativeInterfaceOutput.SendTexture(TextureEventOutput.MakeLiveResultsViewOpen(mediaId, fromDirectLiveList, texture));
}
