namespace Tesmira.Fishing;

/// <summary>The way back to the harbour. Whatever fails on it, the trip ends.</summary>
public sealed class HarbourReturn(
    FishingTrip trip,
    SynchronizedViewManager viewManager,
    PlayerManager playerManager,
    PlayerStatusManager playerStatusManager,
    MedalManager medalManager,
    VodoItemManager itemManager,
    BetManager betManager,
    CutSceneController cutSceneController,
    FishResultPresenter fishResultPresenter,
    VodoDedicatedGameService gameServer
)
{
    private static VodoFooter Footer => VodoFooter.Instance!;

    public async Task EndTrip()
    {
        await Attempt(LeaveTheSea);
        await Attempt(EndPlay);
        await Attempt(CloseTrip);
        RefreshUser().Forget();
        playerManager.GetExistsPlayersPumloIds().ForEach(id => playerManager.HideAvatar(id));
        playerManager.SynchronizedIsAlreadyPlayGameStart!.SetValue(false);
    }

    private async Task LeaveTheSea()
    {
        fishResultPresenter.RequestCancelFishResult();
        if (playerManager.IsAudience && VodoFooterMedalPresenter.Instance is { } medals)
        {
            medals.SetActiveUpdateFooterMedal(true);
            medals.MedalCountUpComplete();
        }
        playerManager.ForceResetDirectingObject();
        fishResultPresenter.RequestBellwickCancel();
        await cutSceneController.WaitChokaComplete();
        StageObjects.Instance!.AvatarIconUis.ForEach(icon => icon.Hide(updateStatus: true));
        await (viewManager.InGameView?.HideAllUIViews() ?? Task.CompletedTask);
    }

    private async Task EndPlay()
    {
        fishResultPresenter.RequestBellwickCancel();
        cutSceneController.RequestForceCancel();
        VodoCameraEffectUtility.SetCameraEffect(false);
        // While there still is a link: the end of the trip cuts it.
        if (playerManager.IsOwner)
            await gameServer.SendMatchResult();
    }

    private Task CloseTrip()
    {
        try
        {
            Footer.SetBossBoosterActivate(false);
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
        Footer.SetActiveFooterEffect(false);
        return Task.CompletedTask;
    }

    /// <summary>Beside the arrival, which waits for no figures.</summary>
    private async Task RefreshUser()
    {
        // A cast that the end has cut short costs nothing.
        medalManager.RefundBetMedal();
        if (await medalManager.UpdateMedals() is not { } user)
            return;
        playerManager.SetProgress(user);
        VodoFooterMedalPresenter.Instance?.MedalCountUpComplete();
        itemManager.RefreshAsync(trip.Game).Forget();
        playerStatusManager.RefreshAsync().Forget();
        Footer.UpdateLevelView();
    }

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
        trip.Game.ThrowIfCancellationRequested();
    }
}
