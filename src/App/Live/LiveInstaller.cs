/*
 * Tells the container how to build the parts of a live and registers its two windows. What keeps
 * state for the length of a live is bound as Single, so that everybody who asks shares it.
 */
namespace Tesmira.Features;

/// <summary>Going live, and everything around a live.</summary>
public static class LiveInstaller
{
    public static void Install(Container container)
    {
        container.Bind<MediaRepository>().Transient();
        container.Bind<ProfileRepository>().Transient();
        container.Bind<LiveStartFlow>().Transient();
        container.Bind<LiveMetricsService>().Single();
        container.Bind<LiveService, IDisposable>().To<LiveService>().Single();
        container.Bind<SendStream>().Single();
        container.Bind<LiveClientRendering>().Transient();
        container.Bind<LiveClientRenderingViewer>().Transient();
        container.Bind<ClientRenderingTransition>().Transient();
        container.Bind<LivePlayController>().Single();
        // ElasticMotionSyncService reads the state, the builder and the consumer of this very
        // instance, so a second one would leave it looking at a stream that nobody started.
        container.Bind<SarnetMotionSyncService, IDisposable>().To<SarnetMotionSyncService>().Single();
        container.Bind<ElasticMotionSyncService>().Single();
        container.Bind<CollabSyncService>().Single();
        container.Bind<ModerationRepository>().Transient();
        // Single, because it keeps the fetched word list; otherwise each user would have to load
        // its own.
        container.Bind<ModerationService>().Single();
        container.Bind<LiveViewModel>().Transient();
        container.Bind<LiveNavigator>().Transient();
        container.Bind<LiveControlPresenter>().Transient();
        // Resolved during the installation, so the factory must be bound before this method runs.
        var windows = container.Resolve<AbstractPresenterFactory>();
        windows.Register(WindowType.LivePrepare, "Tesmira/Prefabs/Live/LivePrepareWindow");
        windows.Register(WindowType.Live, "Tesmira/Prefabs/Live/LiveWindow2");
        container.Bind<ChatRepository>().Transient();
        container.Bind<ChatService, IDisposable>().To<ChatService>().Single();
        container.Bind<ChatPresenter>().Transient();
    }
}
