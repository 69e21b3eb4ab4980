namespace Tesmira.Fishing;

// The stake of a cast.
public sealed partial class FishingPresenter
{
    public bool CostsMedals => FishingManager is { IsUseMedal: true } && !betManager.IsFreeBet;

    public bool HasEnoughMedalForCasting => !CostsMedals || medalManager.CanBetMedal(betManager.CurrentBet.BetCost);

    /// <summary>Offers more medals if these last for two more casts at most.</summary>
    public void CheckAndOpenMedalQuickView()
    {
        var isFishing = playerManager.IsPlayer && IsReadyToFishing;
        if (isFishing && CostsMedals && medalManager.CurrentBringMedal.CurrentValue <= 2 * betManager.CurrentBet.BetCost)
            OnOwnCast.OnNext(OwnCastStep.FewMedalsLeft);
    }

    /// <summary>Says so if they are not enough.</summary>
    public bool CheckEnoughMedalForCasting()
    {
        if (!HasEnoughMedalForCasting)
            OnOwnCast.OnNext(OwnCastStep.TooFewMedals);
        return HasEnoughMedalForCasting;
    }

    public void TempBetMedalForCasting()
    {
        if (CostsMedals)
            medalManager.BetMedal(betManager.CurrentBet.BetCost);
    }

    /// <summary>Refunds a cast that came to nothing. After a catch or a miss there is no open bet, and nothing is refunded.</summary>
    public bool RefundBetMedal() => medalManager.RefundBetMedal();

    private async Task<int> GetSendBetId()
    {
        if (IsCampaignMode && betManager.CurrentBetId.CurrentValue <= 0)
            await betManager.Load(0, Trip);
        return betManager.CurrentBetId.CurrentValue;
    }
}
