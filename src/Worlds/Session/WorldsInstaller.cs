namespace Tesmira.Worlds;

/// <summary>What the program keeps for worlds while none runs. Each world binds everything else in a container of its own.</summary>
public static class WorldsInstaller
{
    public static void Install(Container container)
    {
        container.Bind<WorldDebugHolder>().Single();
        container.Bind<RoomDebugHolder>().Single();
        container.Bind<DebugTolvaneConfig>().Single();
    }
}
