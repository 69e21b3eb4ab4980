/*
 * Plays login rewards one by one, then an invitation's reward or the tutorial, as steps that Play
 * runs in turn. Rewards go through PlayTimeline and share its cancellation through _timelineCts.
 * Each reward is marked as shown only after its timeline has ended, so an interrupted one is still
 * due.
 */
namespace Tesmira.Fishing;

// The rewards of a login or an invitation.
public sealed partial class MarinaArrival
{
    [Inject]
    private readonly LoginBonusManager _loginBonusManager;

    [Inject]
    private readonly InvitationRewardManager _invitationRewardManager;

    [Inject]
    private readonly SeasonPassManager _seasonPassManager;

    private async Task PlayLoginBonusTimelines()
    {
        var timeline = _timelines.LoginBonusTimeline;
        foreach (var reward in _loginBonusManager.LoginBonusRewards ?? [])
        {
            // Skips empty rewards and those already shown, whose ItemId is set to 0 below.
            if (reward.RewardType == APIResponseItemCategory.None.ServerName() || reward.ItemId == 0)
                continue;
            // The sprite is awaited before SetReward is called, and is null if it times out. An
            // amount of 1 shows no count, while 3 shows x3.
            timeline
                .Owner.Require<LoginBonusTimeLineView>()
                .SetReward(
                    GameLocalizer.GetString(reward.RewardNameLangKey ?? ""),
                    reward.Amount < 2 ? "" : $"x{reward.Amount:N0}",
                    GameLocalizer.GetString(reward.RewardMessageLangKey ?? ""),
                    GameLocalizer.GetString(reward.RewardCommonMessageLangKey ?? ""),
                    await _loginBonusManager
                        .GetRewardSpriteTask(reward.RewardType, reward.ItemId, _timelineCts.Token)
                        .NullOnTimeout(_timelineCts.Token)
                );
            _soundManager.PlaySE(VodoSoundNames.SePopupWindow05);
            await PlayTimeline(timeline);
            reward.ItemId = 0;
            await App.Frame.Delay(0.1f, Lifetime);
        }
        // Reached only when the loop has finished. If the second of three rewards is interrupted,
        // the list stays, and a later pass starts at the second.
        _loginBonusManager.LoginBonusRewards = null;
    }

    /// <summary>An invitation's reward is shown instead of the tutorial.</summary>
    private async Task PlayInvitationRewardOrTutorial()
    {
        // Info whose RewardType is empty has been shown already, so neither the reward nor the
        // tutorial follows.
        if (_invitationRewardManager.InvitationRewardInfo is not { } info)
            await OpenTutorialView();
        else if (!string.IsNullOrEmpty(info.RewardType))
            await PlayInvitationRewardTimeline(info);
    }

    private async Task PlayInvitationRewardTimeline(InvitationRewardInfo info)
    {
        var view = _timelines.InviteRewardTimeline.Owner.Require<InvitationRewardTimeLineView>();
        view.SetRewardThumbnail(
            await _seasonPassManager.GetRewardSpriteTask(info.RewardType, info.RewardId, _timelineCts.Token).NullOnTimeout(_timelineCts.Token)
        );
        view.SetDisplayName(info.Nickname);
        _soundManager.PlaySE(VodoSoundNames.SePopupWindow05);
        await PlayTimeline(_timelines.InviteRewardTimeline);
        info.RewardType = "";
    }

    private async Task OpenTutorialView()
    {
        if (InvitationTutorialPresenter.IsOpened || !_playerManager.IsPlayer)
            return;
        await Interruption.WaitForTurnAsync(Lifetime);
        _hideViewReasonManager.Add(HideViewReason.OpenTutorial, () => !Alive);
        try
        {
            var tutorial = await _viewManager.OpenView("InvitationTutorialView");
            // Holds the hide reason until the view is gone. The finally block also removes it if
            // Lifetime is cancelled first.
            await App.Frame.Until(() => tutorial == null, Lifetime);
        }
        finally
        {
            _hideViewReasonManager.Remove(HideViewReason.OpenTutorial);
        }
    }
}
