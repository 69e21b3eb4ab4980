/*
 * Binds the services of the room, the furniture gacha and the profile, then registers three
 * windows with the presenter factory. Services whose state is shared between windows and screen
 * names are single, while helpers that belong to one window are transient. The names are computed
 * through callbacks, so they follow the state of those services.
 */
namespace Tesmira.Features;

/// <summary>The room's state and windows, the furniture gacha and the profile. The room itself is a world, with a container of its own.</summary>
public static class RoomsInstaller
{
    public static void Install(Container container)
    {
        // Both contracts lead to one RoomService, whose flags the windows set and RoomScreenNames
        // reads.
        container.Bind<RoomService, IDisposable>().To<RoomService>().Single();
        container.Bind<RoomWhiteBoardService>().Single();
        container.Bind<RoomRepository>().Single();
        container.Bind<RoomSaves>().Single();
        container.Bind<RoomScreenNames>().Single();
        container.Bind<RoomFurnitureMasterService>().Single();
        container.Bind<RoomAvatarMovementLogger>().Single();
        // Transient because the window that receives it also disposes it, and a disposed helper
        // has lost its subscriptions for good.
        container.Bind<OfflineRoomHelper>().Transient();
        container.Bind<IAvatarStateHolder>().To<RoomAvatarStateHolder>().Transient();

        container.Bind<FurnitureGachaRepository>().Transient();
        // Single, since the window name below must read the same ItemListVisible that the gacha's
        // window changes.
        container.Bind<FurnitureGachaService>().Single();
        container.Bind<LiveFurnitureGachaService>().Single();
        // Transient, because each window initializes it with its own view and lifetime.
        container.Bind<LiveFurnitureGachaPresenter>().Transient();
        container.BindFactory<FurnitureGachaResultDialog.Factory>().FromTemplate("Tesmira/Prefabs/Common/FurnitureGachaResultDialog");

        container.Bind<ProfileAvatarService>().Single();
        container.Bind<IAvatarStateHolder>().To<ProfileAvatarStateHolder>().Transient();

        // AbstractPresenterFactory must already be bound when Install runs, because it is resolved
        // immediately.
        var windows = container.Resolve<AbstractPresenterFactory>();
        // The name is looked up on each call, and Defer puts off resolving RoomScreenNames until
        // someone subscribes, so registering the window creates neither it nor its services.
        windows.Register(
            new(WindowType.Room, "Tesmira/Prefabs/Room/RoomWindow")
            {
                ScreenName = () => container.Resolve<RoomScreenNames>().OfRoom,
                HidesOnTap = true,
                Renamed = Observable.Defer(() => container.Resolve<RoomScreenNames>().Changed),
                EntryPoints = [new("Room") { Tile = new("Icons/sofa_fill", Label.HomeRoom, Order: 20) }],
            }
        );
        // Skip(1) drops the value present at subscription, so only later switches between the item
        // list and the showroom count as a rename.
        windows.Register(
            new(WindowType.FurnitureGacha, "Tesmira/Prefabs/FurnitureGacha/FurnitureGachaWindow")
            {
                ScreenName = () => container.Resolve<FurnitureGachaService>().ItemListVisible.Value ? "FurnitureGachaItemList" : "RoomShowroom",
                HidesOnTap = true,
                Renamed = Observable.Defer(() => container.Resolve<FurnitureGachaService>().ItemListVisible.Skip(1).AsUnitObservable()),
                EntryPoints = [new("FurnitureGacha")],
            }
        );
        windows.Register(
            new(WindowType.ProfileAvatar, "Tesmira/Prefabs/ProfileAvatar/ProfileAvatarWindow")
            {
                ScreenName = () => container.Resolve<RoomScreenNames>().OfProfile,
                EntryPoints = [new("ProfileAvatar")],
            }
        );
    }
}
