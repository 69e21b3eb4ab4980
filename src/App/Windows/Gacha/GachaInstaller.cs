/*
 * Registers the repositories, services, presenter and dialog factories of the avatar gacha and its
 * shop with the container.
 */
namespace Tesmira.Features;

/// <summary>The avatar gacha and the avatar shop.</summary>
public static class GachaInstaller
{
    public static void Install(Container container)
    {
        container.Bind<GachaRepository>().Transient();
        container.Bind<GachaShopRepository>().Transient();
        container.Bind<CoinService>().Single();
        container.Bind<GachaImageFetcher>().Single();
        container.Bind<LiveGachaService>().Single();
        // Has to be shared: GachaResultGift reads IsNextUnderWay from it to decide whether the
        // night stays, and an instance of its own would not know of draws that others record.
        container.Bind<PaidDraws>().Single();
        container.Bind<WornPrizes>().Single();
        container.Bind<GachaResultDialogs>().Single();
        container.Bind<GachaService>().Single();
        container.Bind<LiveGachaPresenter>().Transient();
        container.Bind<AvatarShopRepository>().Transient();
        container.Bind<AvatarShopService>().Single();
        // GachaDialogs makes its dialogs through these factories. The texts are template paths, so
        // a template that moves needs its new path here.
        container.BindFactory<GachaConfirmDialog.Factory>().FromTemplate("Tesmira/Prefabs/Common/GachaConfirmDialog");
        container.BindFactory<GachaResultDialog.Factory>().FromTemplate("Tesmira/Prefabs/Common/GachaResultDialog");
        container.BindFactory<GachaRewardListDialog.Factory>().FromTemplate("Tesmira/Prefabs/Common/GachaRewardListDialog");
        container.BindFactory<GachaBonusAcquiredDialog.Factory>().FromTemplate("Tesmira/Prefabs/Common/GachaBonusAcquiredDialog");
    }
}
