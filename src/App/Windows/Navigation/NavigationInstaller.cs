/*
 * Registers the window factory, the navigators and the error display, and adds the Loading window
 * to the factory.
 */
namespace Tesmira.Features;

/// <summary>Windows: which one opens first, what the host is told about them, and the display of errors.</summary>
public static class NavigationInstaller
{
    public static void Install(Container container)
    {
        container.Bind<AbstractPresenterFactory>().Single();
        container.Bind<ScreenService, IScreenService, IDisposable>().To<ScreenService>().Single();
        container.Bind<EventTrackerTutorial>().Transient();
        container.Bind<ClosetNavigator>().Transient();
        container.Bind<PhotographyNavigator>().Transient();
        container.Bind<SettingsPageNavigator>().Transient();
        container.Bind<SignUpNavigator, IDisposable>().To<SignUpNavigator>().Single();
        // Eager, because it can react to the host only once its constructor has subscribed to the
        // events.
        container.Bind<OpenAvatarNavigator>().Single().Eager();
        container.Bind<LoadingService>().Single();
        // Resolves the factory bound above, so it must come after that binding.
        container.Resolve<AbstractPresenterFactory>().Register(new(WindowType.Loading, "Tesmira/Prefabs/Loading/LoadingWindow"));
        container.Bind<CommonErrorViewHelper>().Transient();
        // Eager as well: its constructor subscribes to the errors that it shows.
        container.Bind<AppErrorHandler, IDisposable>().To<AppErrorHandler>().Single().Eager();
    }
}
