namespace Tesmira.Features;

/// <summary>Shares the live through the host.</summary>
public sealed class LiveShare(INativeInterfaceOutput nativeInterfaceOutput, LiveService liveService)
{
    public void OpenNoticeFriendsView()
    {
        if (liveService.OnAirMedia is { MediaStreamers: [var owner, ..] } media)
            nativeInterfaceOutput.SendEvent(
                NativeEventOutput.MakeNoticeFriendsViewOpenEvent(
                    owner.Nickname,
                    liveService.Title.Value,
                    media.MediaId,
                    liveService.PlayingLiveGameId
                )
            );
    }

    /// <summary>Copies what the user must enter in their streaming software to the clipboard, and opens the host's share sheet with it.</summary>
    public void ShareCustomRtmpUrls(string rtmpEndpoint, string streamingKey, string viewerUrl) =>
        Copy(Localizer.GetFormattedString(Label.ShareText, rtmpEndpoint, streamingKey) + viewerUrl);

    public void Copy(string text)
    {
        App.Input.Clipboard = text;
        nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeShareShareMessageEvent(text));
    }
}
