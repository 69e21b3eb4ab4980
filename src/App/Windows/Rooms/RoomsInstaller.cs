namespace Tesmira.Features;

/// <summary>The room's state and windows, the furniture gacha and the profile. The room itself is a world, with a container of its own.</summary>
public static class RoomsInstaller
{
    public static void Install(Container container)
    {
        container.Bind<RoomService, IDisposable>().To<RoomService>().Single();
        container.Bind<RoomWhiteBoardService>().Single();
        container.Bind<RoomRepository>().Single();
        container.Bind<RoomFurnitureMasterService>().Single();
        container.Bind<RoomAvatarMovementLogger>().Single();
        container.Bind<OfflineRoomHelper>().Transient();
        container.Bind<IAvatarStateHolder>().To<RoomAvatarStateHolder>().Transient();

        container.Bind<FurnitureGachaRepository>().Transient();
        container.Bind<FurnitureGachaService>().Single();
        container.Bind<LiveFurnitureGachaService>().Single();
        container.Bind<LiveFurnitureGachaPresenter>().Transient();
        container.BindFactory<FurnitureGachaResultDialog.Factory>().FromTemplate("Tesmira/Prefabs/Common/FurnitureGachaResultDialog");

        container.Bind<ProfileAvatarService>().Single();
        container.Bind<IAvatarStateHolder>().To<ProfileAvatarStateHolder>().Transient();

        var windows = container.Resolve<AbstractPresenterFactory>();
        windows.Register(WindowType.Room, "Tesmira/Prefabs/Room/RoomWindow");
        windows.Register(WindowType.FurnitureGacha, "Tesmira/Prefabs/FurnitureGacha/FurnitureGachaWindow");
        windows.Register(WindowType.ProfileAvatar, "Tesmira/Prefabs/ProfileAvatar/ProfileAvatarWindow");
    }
}
