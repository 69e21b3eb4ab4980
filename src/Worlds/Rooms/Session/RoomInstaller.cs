/*
 * Registers the room's classes with the container, which hands them their constructor parameters.
 * RoomInventoryReader and RoomMainPlayer, for example, take services that are not bound here, so
 * this installer relies on the world's own bindings.
 */
namespace Tesmira.Worlds;

/// <summary>What the room adds to the services of a world.</summary>
public sealed class RoomInstaller : DunmereGameAdditionalInstaller
{
    public override void InstallBindings()
    {
        Container.Bind<RoomPlacedFurnitureEntity>().Single();
        Container.Bind<RoomTriedOnSaveService>().Single();
        Container.Bind<RoomTutorialPresenter>().Single();
        Container.BindService<RoomResourceLoader>();
        Container.Bind<RoomFurnisher>().Single();
        Container.Bind<RoomDecorator>().Single();
        Container.Bind<RoomFurnitureUse>().Single();
        Container.Bind<RoomInventoryReader>().Single();
        Container.BindService<RoomChanges>();
        // Keeps the avatar and its last place in fields, so its users must share one instance. Its
        // Dispose stores that place for the next visit.
        Container.BindService<RoomMainPlayer>();
        Container.Bind<RoomCameraMover>().Single();
        Container.Bind<RoomViewFinder>().Single();
        Container.Bind<RoomSight>().Single();
        Container.Bind<RoomPortrait>().Single();
        Container.BindService<RoomVisit>();
        Container.Bind<RoomProfile>().Single();
        Container.Bind<RoomSlots>().Single();
        Container.Bind<FirstRoom>().Single();
        Container.Bind<MyRoom>().Single();
    }
}
