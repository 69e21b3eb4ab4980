/*
 * Fills a world's container with what doesn't depend on the kind of world; the caller picks the
 * context, its factory, the runner and the message manager as type arguments. Services bound
 * together with IDisposable are left to WorldDisposer, and WorldManagers gathers the managers that
 * a runner sets up in a fixed order.
 */
namespace Tesmira.Worlds;

/// <summary>What every world binds in its own container, whichever runner it has.</summary>
public static class WorldFrameworkInstaller
{
    public static void Install<TContext, TContextFactory, TRunner, TMessageManager>(Container container)
        where TContext : class, IWorldGameContext
        where TContextFactory : class, IWorldGameContextFactory<TContext>
        where TRunner : class, IWorldGameRunner<TContext>, IDisposable
        where TMessageManager : WorldMessageManagerBase
    {
        container.Bind<MultiGameClientService>().Single();
        // Bound without IDisposable, because WorldGameManager ends and disposes its own instance
        // in Release.
        container.Bind<MatchManager>().Transient();
        container.Bind<MultiGameResourceManager, IDisposable>().To<MultiGameResourceManager>().Single();
        // The constructor adds each disposer to the one in the container above, so it must exist
        // before anything asks for it. Created lazily, a child's disposer could be missing from
        // that list, and its services would be passed over.
        container.Bind<WorldDisposer>().Single().InEveryChild().Eager();
        container.Bind<IMultiGameManager>().To<WorldGameManager<TContext>>().Transient();
        container.Bind<TContext>().Transient();
        container.Bind<IWorldGameContextFactory<TContext>>().To<TContextFactory>().Transient();
        container.Bind<IWorldGameRunner<TContext>, IDisposable>().To<TRunner>().Single();
        container.Bind<WorldGameContextHolder>().Single();
        container.Bind<WorldMessageManagerBase, IDisposable>().To<TMessageManager>().Single();
        container.BindService<WorldPersistentMessageManager>();
        container.BindService<WorldMatchManager>();
        container.BindService<WorldSyncComponentManager>();
        container.Bind<SimpleWorldAvatarLoader>().Single();
        container.BindService<WorldAvatarManager>();
        container.BindService<WorldCameraManager>();
        container.Bind<WorldManagers>().Single();
    }

    /// <summary>Binds a single instance for the world, which is disposed when the world ends.</summary>
    public static Binding BindService<T>(this Container container)
        where T : class, IDisposable => container.Bind<T, IDisposable>().To<T>().Single();
}
