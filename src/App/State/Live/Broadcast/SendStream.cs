namespace Tesmira.Features;

/// <summary>Sends a live's messages to the host, which owns the microphone, web games and the page with the results.</summary>
public sealed class SendStream(INativeInterfaceOutput nativeInterfaceOutput)
{
    public void MicMuteEnabled(bool muted) => nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeMicMuteEvent(muted));

    /// <summary>Opens a web game, which brings its own music.</summary>
    public void StartLiveGame(string url, LiveGameType type)
    {
        nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeLiveGameViewOpenEvent(url, (int)type));
        nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeBgmStreamingPlayerStopEvent());
    }

    public void OpenLiveResultsView(int mediaId, bool fromDirectLiveList, Texture? texture) =>
        nativeInterfaceOutput.SendTexture(TextureEventOutput.MakeLiveResultsViewOpen(mediaId, fromDirectLiveList, texture));
}
