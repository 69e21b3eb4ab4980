/*
 * Binds each service as a single instance, so that the screens that inject it share its state. The
 * balance in VodoTesmiraCoinManager, for instance, is the one that the purchase confirmation both
 * shows and checks. A new service for these screens needs its binding before anything resolves it.
 */
namespace Tesmira.Fishing;

/// <summary>The services behind the picture book, the shop, the season pass and the menus.</summary>
public static class FishingMenusInstaller
{
    public static void Install(Container container)
    {
        container.Bind<PictureBookManager>().Single();
        container.Bind<VodoItemManager>().Single();
        container.Bind<VodoTesmiraCoinManager>().Single();
        container.Bind<MedalPurchase>().Single();
        container.Bind<MedalShower>().Single();
        container.Bind<SeasonPassManager>().Single();
        container.Bind<PlayerStatusManager>().Single();
        container.Bind<InvitationManager>().Single();
        container.Bind<InvitationRewardManager>().Single();
        container.Bind<LoginBonusManager>().Single();
        container.Bind<ReturnQuestion>().Single();
        container.Bind<StopQuestion>().Single();
        container.Bind<WaitingGuests>().Single();
        container.Bind<MovedOnNotice>().Single();
    }
}
