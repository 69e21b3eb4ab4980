/*
 * Turns the steps of the user's own cast into changes of the windows. Initialize subscribes Follow
 * until the game's token is cancelled, and Follow picks one reaction for each step. Most reactions
 * are fired without waiting; ComeBack alone also reports to the presenter, through AwaitsMenus,
 * how long the menus take.
 */
namespace Tesmira.Fishing;

/// <summary>What the windows do around the user's casts: the menus make room and come back, and who runs short of medals is offered more.</summary>
public sealed class CastFollower(
    FishingPresenter fishingPresenter,
    MedalManager medalManager,
    SynchronizedViewManager viewManager,
    HideViewReasonManager hideViewReasonManager,
    IDeviceUtil deviceUtil
)
{
    /// <summary>
    /// Looked up anew at each use, since there may be no view; the calls on it are then skipped.
    /// </summary>
    private InGameView? View => viewManager.InGameView;

    public void Initialize(CancellationToken game) => fishingPresenter.OnOwnCast.Subscribe(Follow).RegisterTo(game);

    private void Follow(OwnCastStep step)
    {
        switch (step)
        {
            // While the quick view for medals is already a reason to hide, no case matches and the
            // step passes without a second window.
            case OwnCastStep.TooFewMedals when !hideViewReasonManager.IsActive(HideViewReason.OpenMedalQuickView):
                viewManager.OpenModal("MedalChargeView", VodoSoundNames.SeButtonOpen01);
                break;
            case OwnCastStep.Cast:
                View?.BlockUIMoment();
                View?.HideRightMenu().Forget();
                View?.SetEnableCameraModeUI(true);
                break;
            case OwnCastStep.FloatOnWater:
                View?.HideRightMenu().Forget();
                break;
            case OwnCastStep.Ready:
                ComeBack().Forget();
                break;
            case OwnCastStep.FewMedalsLeft:
                OfferMedals();
                break;
            case OwnCastStep.BetReturned:
                deviceUtil.ShowToast(GameLocalizer.GetString("play_message_bet_returned"), ToastStyle.pink);
                break;
        }
    }

    private async Task ComeBack()
    {
        // The count stays raised until the menus are back, and the using lowers it even if showing
        // them fails.
        using var wait = fishingPresenter.AwaitsMenus.Increment();
        await (View?.ShowAllUIViews() ?? Task.CompletedTask);
    }

    /// <summary>Offers the bank, or else the shop.</summary>
    private void OfferMedals()
    {
        // Comes first, because the two checks below read the medal manager's state. If neither
        // holds, nothing opens.
        medalManager.QuickUpdateMedals();
        if (medalManager.CanOpenQuickChargeView)
            viewManager.OpenView("MedalQuickChargeView").Forget();
        else if (medalManager.CanOpenQuickPurchaseView)
            viewManager.OpenView("MedalQuickPurchaseView").Forget();
    }
}
