namespace Tesmira.Fishing;

// The stake of a cast.
public sealed partial class FishingPresenter
{
    private bool CostsMedals => FishingManager is { IsUseMedal: true } && !betManager.IsFreeBet;

    public bool HasEnoughMedalForCasting => !CostsMedals || medalManager.CanBetMedal(betManager.CurrentBet.BetCost);

    /// <summary>Opens the window for getting medals if the user has too few.</summary>
    public bool CheckEnoughMedalForCasting()
    {
        if (HasEnoughMedalForCasting)
            return true;
        if (!hideViewReasonManager.IsActive(HideViewReason.OpenMedalQuickView))
            viewManager.OpenModal("MedalChargeView", VodoSoundNames.SeButtonOpen01);
        return false;
    }

    public void TempBetMedalForCasting()
    {
        if (CostsMedals)
            medalManager.BetMedal(betManager.CurrentBet.BetCost);
    }

    /// <summary>Refunds a cast that came to nothing. After a catch or a miss there is no open bet, and nothing is refunded.</summary>
    public void RefundBetMedal() => medalManager.RefundBetMedal();

    /// <summary>Offers the bank, or else the shop, when the medals last for two more casts at most.</summary>
    public async Task CheckAndOpenMedalQuickView()
    {
        if (
            !CostsMedals
            || playerManager.IsAudience
            || !IsReadyToFishing
            || medalManager.CurrentBringMedal.CurrentValue > 2 * betManager.CurrentBet.BetCost
        )
            return;
        medalManager.QuickUpdateMedals();
        if (medalManager.CanOpenQuickChargeView)
            await viewManager.OpenView("MedalQuickChargeView").WaitAsync(Trip);
        else if (medalManager.CanOpenQuickPurchaseView)
            await viewManager.OpenView("MedalQuickPurchaseView").WaitAsync(Trip);
    }

    private async Task<int> GetSendBetId()
    {
        if (IsCampaignMode && betManager.CurrentBetId.CurrentValue <= 0)
            await betManager.Load(0, Trip);
        return betManager.CurrentBetId.CurrentValue;
    }
}
