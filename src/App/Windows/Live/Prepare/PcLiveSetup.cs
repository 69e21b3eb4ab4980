/*
 * Fills a dialog with a media's stream endpoint, key and page address, either before a PC live or
 * while it runs. Both public methods make their own dialog and set its buttons, then the private
 * overload adds copying and sharing and opens it. What the buttons do to the live depends only on
 * the two callbacks handed over.
 */
namespace Tesmira.Features;

/// <summary>Shows what the user's streaming software needs for a PC live, and starts that live when the user is ready.</summary>
public sealed class PcLiveSetup(LivePlayController livePlayController, LiveShare liveShare, IConfiguration configuration, DialogFactory dialogFactory)
{
    /// <summary>
    /// Cancel finishes the media instead of just closing the dialog. Only the start gets the
    /// window's token.
    /// </summary>
    public void Show(Media media, bool isTestLive, string liveFrom, CancellationToken windowLifetime)
    {
        var dialog = dialogFactory.MakeDialog<CustomRtmpPrepareDialog.Factory, CustomRtmpPrepareDialog>();
        dialog.SetupButton(
            Localizer.GetString(isTestLive ? Label.LivePrepareTestStart : Label.LivePrepareStart),
            Localizer.GetString(Label.CommonCancel)
        );
        Show(
            dialog,
            media,
            media.StreamingServer.StreamingKey,
            Localizer.GetString(isTestLive ? Label.LivePrepareTestMessage : Label.LivePrepareMessage),
            () => livePlayController.StartPCLiveAsync(media, liveFrom, windowLifetime).Forget(),
            () => livePlayController.FinishPCLiveMediaAsync(media).Forget()
        );
    }

    /// <summary>For a live that runs already. Viewers may see this window, and whoever reads the key can take over the stream.</summary>
    public void ShowAgain(Media media)
    {
        var dialog = dialogFactory.MakeDialog<CustomRtmpPrepareDialog.Factory, CustomRtmpPrepareDialog>();
        dialog.SetupButton(Localizer.GetString(Label.CommonClose), "");
        dialog.HideCancel();
        // Always eight dots, so not even the key's length shows. The callbacks are empty because
        // closing this dialog must neither start the live again nor finish it.
        Show(dialog, media, new string('•', 8), Localizer.GetString(Label.LivePc), static () => { }, static () => { });
    }

    /// <summary>
    /// shownKey is only for the text: copying and sharing take the real key from the media, also
    /// behind dots.
    /// </summary>
    private void Show(CustomRtmpPrepareDialog dialog, Media media, string shownKey, string message, Action ok, Action cancel)
    {
        var endpoint = media.StreamingServer.PublishEndpoint;
        var key = media.StreamingServer.StreamingKey;
        // Nothing is put between the two, so ShareUrl must end with its own separator.
        var page = $"{configuration.ShareUrl}{media.MediaId}";
        dialog.SetupCopies(() => liveShare.Copy(endpoint), () => liveShare.Copy(key));
        dialog.ShowDialog(
            message,
            Localizer.GetFormattedString(Label.LivePrepareCustomRtmpUrls, endpoint, shownKey, page),
            ok,
            () => liveShare.ShareCustomRtmpUrls(endpoint, key, page),
            cancel
        );
    }
}
