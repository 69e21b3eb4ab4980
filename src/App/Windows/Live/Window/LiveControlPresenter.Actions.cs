namespace Tesmira.Features;

// What the overlay's buttons do.
public sealed partial class LiveControlPresenter
{
    private int GameId => liveService.PlayingLiveGameId;

    private void HearButtons(LiveControlUiToolKitLayerView control)
    {
        control.SetActiveClosetButton(windows.Has(WindowType.Closet));
        control.SetActiveYouTubeButton(youTubeService.AvailableYouTube);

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
        control
            .OnLiveClosetButtonTapped.SubscribeAwait(async (_, cancel) => await OpenLiveClosetAsync(cancel), AwaitOperation.Drop)
            .RegisterTo(_cancellationToken);
    }

    private void NotifyFriend()
    {
        liveShare.OpenNoticeFriendsView();
        Send(NativeEventUserEventLog.MakeSelectContentShareWithFriendButton(GameId));
    }

    private void SetMute(bool isMute)
    {
        sendStream.MicMuteEnabled(isMute);
        Send(NativeEventUserEventLog.MakeSelectContentMuteButton(isMute, GameId));
    }

    private void ShowEvent() =>
        Send(
            liveService.BroadcasterEvent.Value is { PageUrl: { Length: > 0 } url }
                ? NativeEventOutput.MakeWebViewOpenEvent(url)
                : NativeEventOutput.MakeBroadcasterEventViewEvent(liveService.MediaId.Value)
        );

    private void ShowRank()
    {
        if (rankScoreUIService.IsUiSideScrollAnimationPlaying())
            dialogFactory
                .MakeNoticeDialog()
                .ShowDialog(Localizer.GetString(Label.LiveRankAggregatingAlertTitle), Localizer.GetString(Label.LiveRankAggregatingAlertBody));
        else
            Send(NativeEventOutput.MakeRankDetailsReadyEvent());
    }

    private async Task OpenLiveClosetAsync(CancellationToken cancellationToken)
    {
        if (!preference.GetBool(PreferenceKey.IsDisplayedLiveClosetFirstNotice))
        {
            var notice = await dialogFactory.MakeNoticeWithCheckboxDialogAsync(cancellationToken);
            var message = Localizer.GetString(Label.LiveClosetFirstNotice);
            var checkbox = Localizer.GetString(Label.CommonDoNotShowAgain);
            preference.SetBool(
                PreferenceKey.IsDisplayedLiveClosetFirstNotice,
                await notice.ShowDialogAsync(message, checkbox, "", forbidClose: false, cancellationToken)
            );
        }

        if (liveClosetStatus.NeedFetchUserAvatars)
        {
            using var waiting = loadingManager.Hold();
            await userAvatarService.FetchUserAvatarsAsync(cancellationToken);
        }

        liveClosetStatus.NeedFetchUserAvatars = false;
        RootNavigator.GetRouter().Push(WindowType.Closet);
    }
}
