/*
 * Binds the classes of the Download window and ties the window type to its prefab.
 */
namespace Tesmira.Features;

/// <summary>The content that the program needs from its servers.</summary>
public static class DownloadInstaller
{
    public static void Install(Container container)
    {
        container.Bind<DownloadService>().Single();
        container.Bind<DownloadViewDelegateImpl>().Single();
        container.Bind<DownloadNavigator>().Transient();
        container.Bind<DownloadEvents>().Transient();
        container.Bind<DownloadViewModel>().Transient();
        // The factory is resolved during installation, so it must be available before this
        // installer runs.
        container.Resolve<AbstractPresenterFactory>().Register(WindowType.Download, "Tesmira/Prefabs/DownloadWindow");
    }
}
