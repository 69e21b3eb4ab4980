/*
 * Binds the types behind the talk window and registers the window itself with the presenter
 * factory. The services are bound as single, so the window and each cell work with the same
 * VosselService, while the repository, the motion sync provider and the state holder are
 * transient.
 */
namespace Tesmira.Features;

/// <summary>Talks among several people.</summary>
public static class TalkInstaller
{
    /// <summary>
    /// Ends in a slash because names are appended as they are, giving for example
    /// "Tesmira/Prefabs/Vossel/VosselChatter".
    /// </summary>
    private const string Templates = "Tesmira/Prefabs/Vossel/";

    public static void Install(Container container)
    {
        container.Bind<VosselService>().Single();
        container.Bind<VosselAvatarService>().Single();
        container.Bind<NativeVosselSyncService, IDisposable>().To<NativeVosselSyncService>().Single();
        container.Bind<VosselEmulator, IDisposable>().To<VosselEmulator>().Single();
        container.Bind<VosselRepository>().Transient();
        container.Bind<VosselMotionSyncServiceProvider>().Transient();
        container.Bind<IAvatarStateHolder>().To<VosselAvatarStateHolder>().Transient();
        container.BindFactory<VosselAvatar.Factory>().FromTemplate(Templates + "VosselAvatar");
        container.BindFactory<VosselChatterView.Factory>().FromTemplate(Templates + "VosselChatter");
        // Resolved while installing, so the presenter factory must be bound before this runs.
        container
            .Resolve<AbstractPresenterFactory>()
            .Register(
                new(WindowType.Vossel, Templates + "VosselWindow")
                {
                    ScreenName = static () => "VideoChat",
                    HidesOnTap = true,
                    KeepsScreenOn = true,
                    EntryPoints = [new("Vossel") { BeginsWithDownload = true }],
                }
            );
    }
}
