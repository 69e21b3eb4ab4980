/*
 * Binds the services, factories and state holders for the avatars on stage and registers their
 * window. The presenter factory is resolved during Install, so it must be bound before.
 */
namespace Tesmira.Features;

/// <summary>The stage under all windows, and who is on it.</summary>
public static class StageInstaller
{
    public static void Install(Container container)
    {
        container.Bind<AvatarService>().Single();
        container.Bind<AvatarManagerService>().Single();
        container.Bind<CollabHelperService>().Single();
        // One instance can serve several subscribers, because the guests last seen are remembered
        // per subscription and not in the object.
        container.Bind<LiveEventHelper>().Single();
        container.Bind<AvatarModeratorFinder>().Single();
        container.BindFactory<AvatarModerator.Factory>().FromTemplate("Tesmira/Prefabs/Avatar");
        container.BindFactory<SarnetAvatarSource.Factory>();
        container.Bind<IAvatarStateHolder>().To<DebugAvatarStateHolder>().Transient();
        container.Bind<IAvatarStateHolder>().To<CommonAvatarStateHolder>().Transient();
        container.Bind<IAvatarStateHolder>().To<AvatarManagerAvatarStateHolder>().Transient();
        container.Resolve<AbstractPresenterFactory>().Register(new(WindowType.Avatar, "Tesmira/Prefabs/AvatarWindow"));
    }
}
