/*
 * Binds the avatar services and state holders, then registers the avatar window's prefab.
 */
namespace Tesmira.Features;

/// <summary>The stage under all windows, and who is on it.</summary>
public static class StageInstaller
{
    public static void Install(Container container)
    {
        container.Bind<AvatarService>().Single();
        container.Bind<AvatarManagerService>().Single();
        container.Bind<IAvatarStateHolder>().To<CommonAvatarStateHolder>().Transient();
        container.Bind<IAvatarStateHolder>().To<AvatarManagerAvatarStateHolder>().Transient();
        // Resolved during installation, so the presenter factory must be bound before this method
        // runs.
        container.Resolve<AbstractPresenterFactory>().Register(WindowType.Avatar, "Tesmira/Prefabs/AvatarWindow");
    }
}
