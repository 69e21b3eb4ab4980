/*
 * Registers the services of a world in its container, from which their constructors are then
 * filled. InstallBindings first has WorldFrameworkInstaller set up the framework for this world's
 * context, context factory, runner and message manager. It then adds further services, among them
 * the managers that DunmereGameRunner and WorldAvatarSetup take as constructor parameters.
 */
namespace Tesmira.Worlds;

/// <summary>The services of a world that is made of a <see cref="WorldConfig"/> and a scene.</summary>
public sealed class DunmereGameInstaller : Installer
{
    public override void InstallBindings()
    {
        WorldFrameworkInstaller.Install<DunmereGameContext, DunmereGameContextFactory, DunmereGameRunner, WorldMessageManager>(Container);
        // One shared instance, because the settings live in its reactive properties: a change made
        // on a second instance would not reach those who subscribed to the first.
        Container.Bind<DunmereMatchConfig>().Single();
        Container.Bind<WorldEnvironmentConfiguration>().Single();
        Container.Bind<WorldPathUtil>().Single();
        Container.Bind<WorldSettingsPoller>().Single();
        Container.BindService<WorldMetricsManager>();
        Container.BindService<SynchronizeCommunicator>();
        // Transient, unlike its neighbours: whoever asks gets an instance of their own, so the one
        // the runner initializes is not shared through the container.
        Container.Bind<WorldSynchronizedValuePortManager>().Transient();
        Container.BindService<WorldSyncMonoBehaviourManager>();
        Container.Bind<WorldRidableItemManager>().Single();
        Container.Bind<WorldSpawnManager>().Single();
        Container.Bind<WorldClosetCamera>().Single();
        Container.Bind<RevealSeat>().Single();
        Container.Bind<WorldEmoteTurn>().Single();
        Container.Bind<WorldTaps>().Single();
        Container.BindService<WorldAvatarSetup>();
        Container.Bind<WorldThemeManager>().Single();
        Container.BindService<WorldGiftManager>();
        Container.BindService<WorldPropManager>();
        Container.BindService<WorldSoundManager>();
        Container.BindService<WorldSwitcherManager>();
        Container.BindService<WorldGameLookup>();
        WorldMedia.Install(Container);
        Container.BindService<WorldObjectStateControlManager>();
        Container.BindService<WorldObjectStateRemoteControlManager>();
        Container.Bind<WorldAvatarStageManager>().Single();
        Container.Bind<WorldApplicationPauseObserver>().Single();
        Container.Bind<WorldUsernameManager>().Single();
        Container.Bind<FriendProfile>().Single();
        Container.BindService<WorldNameplates>();
        Container.Bind<WorldGestureAdapterManager>().Single();
        Container.BindService<WorldActionContext>();
        // Neither the runner nor WorldAvatarSetup asks for this service or the next, so Eager has
        // them created without waiting for a request.
        Container.BindService<WorldCommentCommand>().Eager();
        Container.BindService<WorldDebug>().Eager();
    }
}

/// <summary>On the same object as the <see cref="DunmereGameInstaller"/>, for a world that needs services of its own.</summary>
public abstract class DunmereGameAdditionalInstaller : Installer;
