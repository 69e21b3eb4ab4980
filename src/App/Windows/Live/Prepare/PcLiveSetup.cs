namespace Tesmira.Features;

/// <summary>Shows what the user's streaming software needs for a PC live, and starts that live when the user is ready.</summary>
public sealed class PcLiveSetup(LivePlayController livePlayController, LiveShare liveShare, IConfiguration configuration, DialogFactory dialogFactory)
{
    public void Show(Media media, bool isTestLive, string liveFrom, CancellationToken windowLifetime)
    {
        var endpoint = media.StreamingServer.PublishEndpoint;
        var key = media.StreamingServer.StreamingKey;
        var page = $"{configuration.ShareUrl}{media.MediaId}";
        var dialog = dialogFactory.MakeDialog<CustomRtmpPrepareDialog.Factory, CustomRtmpPrepareDialog>();
        dialog.SetupButton(
            Localizer.GetString(isTestLive ? Label.LivePrepareTestStart : Label.LivePrepareStart),
            Localizer.GetString(Label.CommonCancel)
        );
        dialog.ShowDialog(
            Localizer.GetString(isTestLive ? Label.LivePrepareTestMessage : Label.LivePrepareMessage),
            Localizer.GetFormattedString(Label.LivePrepareCustomRtmpUrls, endpoint, key, page),
            () => livePlayController.StartPCLiveAsync(media, liveFrom, windowLifetime).Forget(),
            () => liveShare.ShareCustomRtmpUrls(endpoint, key, page),
            () => livePlayController.FinishPCLiveMediaAsync(media).Forget()
        );
    }
}
