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
    }
}
