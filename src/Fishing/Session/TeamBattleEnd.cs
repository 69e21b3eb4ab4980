namespace Tesmira.Fishing;

/// <summary>Ends a team battle: shows who has won and what everybody has gained, and returns them to the harbour.</summary>
public sealed class TeamBattleEnd(
    FishingTrip trip,
    SynchronizedViewManager viewManager,
    SoundManager soundManager,
    PlayerManager playerManager,
    PlayerStatusManager playerStatusManager,
    FishingPresenter fishingPresenter,
    FishResultPresenter fishResultPresenter,
    TeamBattleResultPresenter resultPresenter
)
{
    /// <summary>Even if the result cannot be shown, the owner takes everybody back to the harbour.</summary>
    public async Task Play(GameEvent gameEvent)
    {
        var token = trip.Token;
        try
        {
            InitializeResult(resultPresenter, DGSTeamBattleResult.ConvertToEntityDict(gameEvent.Payload));
            await resultPresenter.PlayJudgeAsync(token);
            await resultPresenter.PlayTeamBattleResultAsync(token);
        }
        finally
        {
            if (playerManager.IsOwner && !token.IsCancellationRequested)
                playerManager.EndFishing();
        }
    }

    public void InitializeResult(TeamBattleResultPresenter presenter, Dictionary<int, List<TeamBattleResultEntity?>>? results)
    {
        var view = viewManager.InGameView!;
        using var blocking = view.IncrementUIBlockingCount();
        soundManager.StopBGM(1);
        fishResultPresenter.RequestCancelFishResult();
        fishingPresenter.VibrateStop();
        fishingPresenter.SoftResetFishing();
        var self = playerManager.GetSelfVodoPlayerPumloId();
        // Nobody goes on cheering at a last catch while they read that they have lost.
        fishingPresenter.PlayAvatarIdleAnimationIfReady(self);
        playerManager.SetWaitPlayerState().Forget();
        view.EndTeamBattle();
        view.HideAllUIViews().Forget();
        presenter.SetupTeamBattleResultView(view.TeamBattleResultViewInstance);
        presenter.Initialize();
        presenter.TeamBattleResultModelInstance!.CreateTeamBattleResultEntities(results);
        if (results?.GetValueOrDefault((int)TeamType.Own)?.Find(result => result?.PumloId == self) is { } own)
        {
            playerManager.SetUserExp(self, own.UserLevel.CurrentExp);
            playerManager.SetUserLevel(self, own.UserLevel.CurrentLevel);
            playerManager.SetUserNeedExp(self, own.UserLevel.NeedExp);
            if (own.ResultInfo.IsWin)
                playerStatusManager.UpdateSelfPlayerWin(own.ResultInfo.WinNum);
        }
    }
}
