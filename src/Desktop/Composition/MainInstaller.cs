using Tesmira.Avatars;

namespace Tesmira.Desktop;

/// <summary>
/// The program's features, in the order in which they are installed. Lists that several features fill keep this order, so a new
/// one goes where its neighbours say.
/// </summary>
internal sealed class MainInstaller : Installer
{
    public override void InstallBindings()
    {
        Container.Bind<UIManager>().FromObject(Owner).Single();
        HostInstaller.Install(Container);
        CoreInstaller.Install(Container);
        NavigationInstaller.Install(Container);
        DownloadInstaller.Install(Container);
        AvatarsInstaller.Install(Container);
        WardrobeInstaller.Install(Container);
        StageInstaller.Install(Container);
        CaptureInstaller.Install(Container);
        EmotesInstaller.Install(Container);
        SignUpInstaller.Install(Container);
        LiveInstaller.Install(Container);
        TalkInstaller.Install(Container);
        HomeInstaller.Install(Container);
    }
}
