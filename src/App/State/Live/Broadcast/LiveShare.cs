namespace Tesmira.Features;

/// <summary>Lets the host tell others of the live.</summary>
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

    /// <summary>What the user must type into their streaming software, to the clipboard and to the host's share sheet.</summary>
    public void ShareCustomRtmpUrls(string rtmpEndpoint, string streamingKey, string viewerUrl)
    {
        var text = Localizer.GetFormattedString(Label.ShareText, rtmpEndpoint, streamingKey) + viewerUrl;
        App.Input.Clipboard = text;
        nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeShareShareMessageEvent(text));
    }
}
