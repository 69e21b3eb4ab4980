/*
 * Registers the services that games and worlds share; a Single binding hands the same instance to
 * all who ask, while a Transient one makes a new instance for each.
 */
namespace Tesmira.Features;

/// <summary>What every game and world is built on. A game binds its own classes in a container of its own.</summary>
public static class MultiGameInstaller
{
    public static void Install(Container container)
    {
        container.Bind<MultiGameService>().Single();
        container.Bind<MultiGameClientService>().Single();
        container.Bind<IMultiGameRepository>().To<MultiGameRepository>().Transient();
        // Each consumer gets its own manager, so state kept in one isn't seen by another.
        container.Bind<MatchManager>().Transient();
        container.Bind<MultiGameResourceManager>().Transient();
        container.Bind<MultiGameSoundService>().Single();
        container.Bind<MultiGameAvatarService>().Single();
        container.Bind<IAvatarStateHolder>().To<MultiGameAvatarStateHolder>().Transient();
        container.Bind<IWorldLiveService>().To<WorldLiveService>().Transient();
        container.Bind<WorldSwitcher>().Single();
        container.Bind<OfflineWorldStatus>().Single();
        // Built in a child container that OfflineWorldService.Install fills, so what it binds
        // there stays out of this one.
        container.Bind<OfflineWorldService>().FromChild(OfflineWorldService.Install).Single();
        container.Bind<FendleServer>().Transient();
        container.Bind<MultiGameLeaderboardService>().Single();
        container.BindFactory<MultiGameAvatar.Factory>().FromTemplate("Tesmira/Prefabs/MultiGame/MultiGameAvatar");
    }
}
