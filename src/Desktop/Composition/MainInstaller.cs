using Tesmira.DevTools;
using Tesmira.Worlds;

namespace Tesmira.Desktop;

/// <summary>The main scene's container: what the host supplies, then the app.</summary>
internal sealed class MainInstaller : Installer
{
    /// <summary>The container of everything in the view, while its scene is loaded.</summary>
    public static Container View => Container.Of(App.Scene.Get<MainInstaller>()!.Owner);

    public override void InstallBindings()
    {
        Container.Bind<UIManager>().FromObject(Owner).Single();
        HostInstaller.Install(Container);
        AppInstaller.Install(Container);
        WorldsInstaller.Install(Container);
        DevToolsInstaller.Install(Container, HostApp.Current.Options.IsDebug);
    }
}
