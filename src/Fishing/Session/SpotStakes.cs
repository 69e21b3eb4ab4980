namespace Tesmira.Fishing;

/// <summary>The bets that a spot offers, the boss's gauge and the player's boost, as the server has them.</summary>
public sealed class SpotStakes(
    VodoAPIAdapter apiAdapter,
    PlayerManager playerManager,
    BetManager betManager,
    BossBoostManager bossBoostManager,
    SessionSnapshot snapshot
)
{
    public async Task Load(InGameView view, int suggestedBetId, CancellationToken cancel)
    {
        var matchRequest = apiAdapter.GetMatchLocationPhaseList(playerManager.GetGameIdentifier(), cancel);
        await Task.WhenAll(matchRequest, betManager.Load(suggestedBetId, cancel));
        var match = await matchRequest;
        if (match.CurrentLocationPhaseCategory != PhaseCategory.Boss.PhaseCategoryName() && match.BossGaugeInfo is { } gauge)
        {
            view.SetWaterVolume(gauge.CurrentPercent, immediate: true);
            snapshot.SetGauge(gauge);
        }
        bossBoostManager.SetEntity(match.LocationId, match.BossBoostInfo ?? new(), true);
    }

    /// <summary>Call it after the player has reached a new level.</summary>
    public Task UpdateBets(CancellationToken cancel) => betManager.Refresh(cancel);

    public void UpdateBoost(FishCatch result)
    {
        if (result.BossBoostInfo is { Diff: > 0 } boost && playerManager.IsOwnSelfVodoPlayerPumloId(result.UserId))
            bossBoostManager.SetEntity(playerManager.GetMonitorPlayer()!.LocationId, boost, true);
    }

    /// <summary>Lets the next first half start with the boost that is left after the boss.</summary>
    public void AllowBoostReset() => bossBoostManager.EnableReset = true;

    public async Task ResetBoost(CancellationToken cancel)
    {
        var match = await apiAdapter.Quietly.GetMatchLocationPhaseList(playerManager.GetGameIdentifier(), cancel);
        if (match.CurrentLocationPhaseCategory == PhaseCategory.FirstHalf.PhaseCategoryName())
            bossBoostManager.SetEntityForReset(match.LocationId, match.BossBoostInfo ?? new());
    }
}
