/*
 * Wires the taps of the owner's overlay to services, dialogs and events for the native host.
 * Initialize calls SubscribeToButtons last, and only when the stream isn't a viewer's. On ties
 * each subscription to the window's token, so that token has to be stored first, and Send hands
 * the events to the native interface.
 */
namespace Tesmira.Features;

// What the overlay's buttons do.
public sealed partial class LiveControlPresenter
{
    /// <summary>
    /// Read anew at each tap, so a logged event carries the game of that moment.
    /// </summary>
    private int GameId => liveService.PlayingLiveGameId;

    private void SubscribeToButtons(LiveControlUiToolKitLayerView control)
    {
        On(control.OnYoutubeButtonTapped, _ => youTubeService.OpenYouTube());
        On(control.OnBgmButtonTapped, _ => Send(NativeEventOutput.MakeBgmStreamingSettingsOpenEvent()));
        On(control.OnCommentInputButtonTapped, _ => Send(NativeEventUserEventLog.MakeSelectContentCommentButton(GameId)));
        On(control.OnNoticeFriendButtonTapped, _ => NotifyFriend());
        On(control.OnMicToggleButtonTapped, SetMute);
        On(control.OnEventButtonTapped, _ => ShowEvent());
        On(control.OnRankScoreButtonTapped, _ => ShowRank());
        On(control.OnMissionButtonTapped, groupId => Send(NativeEventOutput.MakeMissionsOpenEvent(groupId)));
        On(control.OnStreamerInfoTapped, _ => Send(NativeEventOutput.MakeStreamingDetailsOpenEvent(liveService.MediaId.Value)));
        On(control.OnSettingsButtonTapped, _ => Send(NativeEventUserEventLog.MakeSelectContentStreamSettingsButton(GameId)));
        On(liveService.CustomRtmp, control.ShowPcStreamButton);
        // With no media on air, null is compared with the state and gives false, so no video is
        // reported missing.
        On(App.Frame.Watch(() => liveService.OnAirMedia?.State == Media.StateWithoutVideo), control.ShowVideoMissing);
        On(control.OnPcStreamButtonTapped, _ => pcLiveSetup.ShowAgain(liveService.OnAirMedia!));
        On(control.OnLiveClosetButtonTapped, _ => closetEntry.OpenAsync(_cancellationToken).Forget());
    }

    private void NotifyFriend()
    {
        liveShare.OpenNoticeFriendsView();
        Send(NativeEventUserEventLog.MakeSelectContentShareWithFriendButton(GameId));
    }

    private void SetMute(bool isMute)
    {
        // The toggle's look isn't set here: it follows MicMuted in the native state.
        sendStream.MicMuteEnabled(isMute);
        Send(NativeEventUserEventLog.MakeSelectContentMuteButton(isMute, GameId));
    }

    /// <summary>
    /// A PageUrl of null or "" fails the Length pattern, as does a missing event; these cases open
    /// the event's view by media id.
    /// </summary>
    private void ShowEvent() =>
        Send(
            liveService.BroadcasterEvent.Value is { PageUrl: { Length: > 0 } url }
                ? NativeEventOutput.MakeWebViewOpenEvent(url)
                : NativeEventOutput.MakeBroadcasterEventViewEvent(liveService.MediaId.Value)
        );

    private void ShowRank()
    {
        // While the score animates, a tap only brings up a notice; the details don't follow by
        // themselves.
        if (rankScoreUIService.IsUiSideScrollAnimationPlaying())
            dialogFactory
                .MakeNoticeDialog()
                .ShowDialog(Localizer.GetString(Label.LiveRankAggregatingAlertTitle), Localizer.GetString(Label.LiveRankAggregatingAlertBody));
        else
            Send(NativeEventOutput.MakeRankDetailsReadyEvent());
    }
}
