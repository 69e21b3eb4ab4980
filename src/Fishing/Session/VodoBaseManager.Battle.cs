/*
 * Closes a team battle on this device. PlayTeamBattleResult turns the event's payload into results
 * by team and passes them to InitializeTeamBattleResult, which stops the fishing, hides the
 * display and fills the result view. The judgement and the result then play one after the other,
 * and the owner ends the fishing for the group.
 */
namespace Tesmira.Fishing;

// The end of a team battle.
public sealed partial class VodoBaseManager
{
    [Inject]
    private readonly TeamBattleResultPresenter _teamBattleResultPresenter;

    [Inject]
    private readonly MatchingManager _matchingManager;

    public void InitializeTeamBattleResult(TeamBattleResultPresenter presenter, Dictionary<int, List<TeamBattleResultEntity?>>? results)
    {
        // The in-game view has to be open when this is called.
        var view = InGameView!;
        view.IncrementUIBlockingCount();
        _soundManager.StopBGM(1);
        _fishResultPresenter.RequestCancelFishResult();
        _fishingPresenter.VibrateStop();
        _fishingPresenter.SoftResetFishing();
        _playerManager.SetWaitPlayerState().Forget();
        view.EndTeamBattle();
        view.HideAllUIViews().Forget();
        presenter.SetupTeamBattleResultView(view.TeamBattleResultViewInstance);
        presenter.Initialize();
        presenter.TeamBattleResultModelInstance!.CreateTeamBattleResultEntities(results);
        var self = _playerManager.GetSelfVodoPlayerPumloId();
        // Only the own team is searched. If the results, the team or the player's entry are
        // missing, level and wins stay as they are.
        if (results?.GetValueOrDefault((int)TeamType.Own)?.Find(result => result?.PumloId == self) is { } own)
        {
            _playerManager.SetUserExp(self, own.UserLevel.CurrentExp);
            _playerManager.SetUserLevel(self, own.UserLevel.CurrentLevel);
            _playerManager.SetUserNeedExp(self, own.UserLevel.NeedExp);
            // The number of wins is passed on only after a victory; a defeat leaves the status
            // alone.
            if (own.ResultInfo.IsWin)
                _playerStatusManager.UpdateSelfPlayerWin(own.ResultInfo.WinNum);
        }
        view.DecrementUIBlockingCount();
    }

    /// <summary>However the result ends, the owner takes everybody back to the harbour.</summary>
    private async Task PlayTeamBattleResult(GameEvent gameEvent, CancellationToken trip)
    {
        try
        {
            InitializeTeamBattleResult(_teamBattleResultPresenter, DGSTeamBattleResult.ConvertToEntityDict(gameEvent.Payload));
            await _teamBattleResultPresenter.PlayJudgeAsync(trip);
            await _teamBattleResultPresenter.PlayTeamBattleResultAsync(trip);
        }
        finally
        {
            // Reached after a failure too, which still goes on to the caller. Only the owner acts,
            // and not when the trip has already been cancelled.
            if (_playerManager.IsOwner && !trip.IsCancellationRequested)
                _playerManager.EndFishing();
        }
    }
}
