/*
 * Registers the gift services with the container and decides which of them are shared: Single
 * gives all users the same instance, Transient a new one for each request.
 */
namespace Tesmira.Features;

/// <summary>Gifts on stage. Their manager is a component of the stage; others reach it through <see cref="GiftManagerService"/>.</summary>
public static class GiftsInstaller
{
    public static void Install(Container container)
    {
        container.Bind<GiftManagerService>().Single();
        container.Bind<GiftMasterFlow>().Single();
        container.Bind<SarnetGiftSync>().Single();
        container.Bind<PeopleAroundOwner>().Single();
        container.Bind<PlacesBehindPeople>().Single();
        container.Bind<StandSurroundings>().Single();
        container.Bind<StandAmongPeople>().Single();
        container.Bind<StandPlaces>().Single();
        container.Bind<GiftErrorLog>().Transient();
        container.Bind<GiftTextRepository>().Transient();
        container.Bind<GiftImageRepository>().Transient();
        container.Bind<LiveGifts>().Single();
        // Each instance keeps its own queue of waiting banners. A shared one would let several
        // views take banners from each other.
        container.Bind<GiftHighlightPresenter>().Transient();
        container.Bind<EquipGiftPresenter>().Transient();
    }
}
