/*
 * Winds up a fishing trip in a fixed order: tell the user why, close results and cutscenes, send
 * the match result, end the trip, then hide the avatars. EndTrip() runs the three middle steps
 * through Attempt(), which logs a failure and lets the next step run, but stops the whole sequence
 * once the game itself has ended. The user's medals and progress are refreshed in the background
 * after the trip is closed.
 */
namespace Tesmira.Fishing;

/// <summary>Takes the user back to the harbour. The trip ends even if a step of this fails.</summary>
public sealed class HarbourReturn(
    FishingTrip trip,
    SynchronizedViewManager viewManager,
    PlayerManager playerManager,
    PlayerAvatars playerAvatars,
    PlayerStatusManager playerStatusManager,
    MedalManager medalManager,
    VodoItemManager itemManager,
    BetManager betManager,
    CutSceneController cutSceneController,
    FishResultPresenter fishResultPresenter,
    VodoDedicatedGameService gameServer,
    VodoFooter footer,
    StageObjects stage,
    VodoFooterMedalPresenter footerMedals,
    FishingPresenter fishingPresenter,
    MovedOnNotice movedOnNotice,
    IDeviceUtil deviceUtil
)
{
    public async Task EndTrip()
    {
        // Only the owner was asked.
        var message =
            fishingPresenter is { IsBossPhase: true, IsTeamBattleMode: false } ? "play_message_boss_waits"
            : fishingPresenter.FishermanOf(fishingPresenter.GetPumloId()) is { IsFighting: true } ? "play_message_sailed_back"
            : null;
        // A boss phase outside team battle takes precedence over a fight: if both apply, the
        // message is "play_message_boss_waits". In a team battle only the fight counts. Without
        // either, movedOnNotice speaks instead of a toast.
        if (message is null)
            movedOnNotice.TellReader();
        else if (!playerManager.IsOwner)
            deviceUtil.ShowToast(GameLocalizer.GetFormattedString(message, playerManager.HostNickName), ToastStyle.pink);
        await Attempt(CloseResultsAndDisplay);
        await Attempt(EndMatch);
        await Attempt(CloseTrip);
        RefreshUser().Forget();
        playerManager.GetExistsPlayersPumloIds().ForEach(id => playerAvatars.HideAvatar(id));
        playerManager.SynchronizedIsAlreadyPlayGameStart!.SetValue(false);
    }

    private async Task CloseResultsAndDisplay()
    {
        fishResultPresenter.RequestCancelFishResult();
        if (playerManager.IsAudience && footerMedals != null)
        {
            footerMedals.SetActiveUpdateFooterMedal(true);
            footerMedals.MedalCountUpComplete();
        }
        cutSceneController.ForceResetDirectingObject();
        fishResultPresenter.RequestBellwickCancel();
        await cutSceneController.WaitChokaComplete();
        stage.AvatarIconUis.ForEach(icon => icon.Hide(updateStatus: true));
        await (viewManager.InGameView?.HideAllUIViews() ?? Task.CompletedTask);
    }

    private async Task EndMatch()
    {
        // Repeated from the previous step, which may have failed before it got that far.
        fishResultPresenter.RequestBellwickCancel();
        cutSceneController.RequestForceCancel();
        VodoCameraEffectUtility.SetCameraEffect(false);
        // Sent before the end of the trip, which closes the connection.
        if (playerManager.IsOwner)
            await gameServer.SendMatchResult();
    }

    /// <summary>
    /// Nothing is awaited here; the Task only fits the signature Attempt() takes. An exception is
    /// thrown straight from the call, which Attempt() makes inside its try block.
    /// </summary>
    private Task CloseTrip()
    {
        // A throwing subscriber of PlayerEndFishingSubject must not keep the trip open. The
        // exception still goes on to Attempt() after trip.End(), so the view changes below are
        // then skipped.
        try
        {
            footer.SetBossBoosterActivate(false);
            betManager.ResetBetList();
            playerManager.PlayerEndFishingSubject.OnNext(playerManager.GetSelfVodoPlayerPumloId());
        }
        finally
        {
            trip.End();
        }
        playerManager.EnableAnimationBlockForAll(false);
        cutSceneController.BeInGameViewPoint();
        viewManager.CloseView<InGameView>();
        footer.SetActiveFooterEffect(false);
        return Task.CompletedTask;
    }

    /// <summary>Runs in the background: the arrival in the harbour doesn't wait for these figures.</summary>
    private async Task RefreshUser()
    {
        // A cast that the end has cut short costs nothing.
        medalManager.RefundBetMedal();
        // Without a user there are no new figures, so progress, items and level stay as they are.
        if (await medalManager.UpdateMedals() is not { } user)
            return;
        playerManager.SetProgress(user);
        footerMedals.MedalCountUpComplete();
        // Uses the game's token because the trip has already ended by now.
        itemManager.RefreshAsync(trip.Game).Forget();
        playerStatusManager.RefreshAsync().Forget();
        footer.UpdateLevelView();
    }

    /// <summary>
    /// While the game runs, even a cancellation inside a step is only logged. Once trip.Game is
    /// cancelled the filter no longer matches and the exception reaches EndTrip().
    /// </summary>
    private async Task Attempt(Func<Task> step)
    {
        try
        {
            await step();
        }
        catch (Exception error) when (!trip.Game.IsCancellationRequested)
        {
            App.Log.Warning($"On the way back to the harbour: {error.Message}");
        }
        // Also stops after a step that succeeded: if the game ends during the first one, neither
        // EndMatch() nor CloseTrip() runs.
        trip.Game.ThrowIfCancellationRequested();
    }
}
