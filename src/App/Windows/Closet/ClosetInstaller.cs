namespace Tesmira.Features;

/// <summary>Dressing the avatar, in the closet's window and on air.</summary>
public static class ClosetInstaller
{
    public static void Install(Container container)
    {
        container.Bind<DebugMarketUiModeService>().Single();
        container.Bind<TriedOnRecord>().Single();
        container.Bind<ClosetService, IDisposable>().To<ClosetService>().Single();
        container.Bind<LiveClosetService>().Single();
        container.Bind<ClosetAdjusterRepository>().Single();
        container.Bind<ClosetAdjusterService>().Single();
        container.Bind<ICommentCommand>().To<AvatarLookCommentCommand>().Transient();
        container.Bind<ICommentCommand>().To<AvatarCommentCommand>().Transient();
        container.Resolve<AbstractPresenterFactory>().Register(WindowType.Closet, "Tesmira/Prefabs/Closet/ClosetWindow");
    }
}
