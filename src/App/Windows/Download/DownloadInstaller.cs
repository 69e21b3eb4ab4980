/*
 * Registers the download classes with the container, and the Download window with the presenter
 * factory. The window's prefab is picked by a function that reads the launch option when it is
 * called, not while Install runs. AbstractPresenterFactory must be resolvable before Install is
 * called, because it is resolved at once.
 */
namespace Tesmira.Features;

/// <summary>The content that the program needs from its servers.</summary>
public static class DownloadInstaller
{
    public static void Install(Container container)
    {
        container.Bind<DownloadService>().Single();
        // Has to be shared: DownloadViewModel reports through it, while DownloadView and
        // DownloadProgressBar subscribe to it.
        container.Bind<DownloadViewDelegateImpl>().Single();
        container.Bind<DownloadNavigator>().Transient();
        container.Bind<DownloadEvents>().Transient();
        container.Bind<DownloadViewModel>().Transient();
        container.Bind<DownloadClientRenderingViewerViewModel>().Transient();
        container.BindFactory<DownloadProfileFloatingView.Factory>().FromTemplate("Tesmira/Prefabs/DownloadProfileFloatingView");
        container
            .Resolve<AbstractPresenterFactory>()
            .Register(
                new(WindowType.Download, () => ChooseTemplate(container.Resolve<AppDataHolder>().LaunchOption))
                {
                    ScreenName = static () => "AssetDownload",
                    KeepsScreenOn = true,
                    HasDarkStatusBar = true,
                }
            );
    }

    private static string ChooseTemplate(LaunchOption option) =>
        ClientRenderingViewerLaunchOption.MatchType(option) ? "Tesmira/Prefabs/DownloadClientRenderingViewerWindow"
        : VosselLaunchOption.MatchType(option) ? "Tesmira/Prefabs/DownloadVosselWindow"
        : "Tesmira/Prefabs/DownloadWindow";
}
