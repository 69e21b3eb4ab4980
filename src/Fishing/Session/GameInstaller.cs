/*
 * Registers the game's services in one container and hands out the manager that runs the game.
 * InstallBindings() makes the bindings here, then lets FishingPlayInstaller and
 * FishingMenusInstaller add theirs to the same container. GameLauncher gets its IMultiGameManager
 * by injection and returns it from Initialize(). The injected configuration, app data and
 * preferences serve GetApiUri(), which chooses the API address.
 */
namespace Tesmira.Fishing;

/// <summary>The game's services, in a container of their own that ends with the launcher.</summary>
public sealed class GameInstaller : Installer
{
    [Inject]
    private readonly IConfiguration _configuration;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly Preference _preference;

    public override void InstallBindings()
    {
        // MultiGameManager sets up and finally disposes the view manager, communicator and
        // resource manager, so their other users must get these same instances.
        Container.Bind<SynchronizedViewManager>().Single();
        Container.Bind<SynchronizeCommunicator>().Single();
        Container.Bind<MultiGameClientService>().Single();
        Container.Bind<MultiGameResourceManager>().Single();
        Container.Bind<IMultiGameRepository>().To<MultiGameRepository>().Transient();
        Container.Bind<MatchManager>().Single();
        // A manager serves one game: Release() cancels its token source for good, so a further
        // game needs a new manager.
        Container.Bind<IMultiGameManager>().To<MultiGameManager>().Transient();

        // GetApiUri is passed as a delegate, so the address is worked out when it is called, not
        // here. With no stored choice the preference falls back to Dev2, which isn't Local, and
        // the configured FishingServerUrl is used.
        Container.Bind<ApiManager>().WithArguments(ServerType.Production, (Func<string>)GetApiUri).Single();
        Container.Bind<VodoAPIAdapter>().Single();
        Container.Bind<VodoRankingRepository>().Single();
        // GameServerConnection connects this service, GameServerMessages listens to it and
        // HarbourReturn sends the match result through it, so they have to share one instance.
        Container.Bind<VodoDedicatedGameService, IDisposable>().Single();
        Container.Bind<VodoDGSConnectStatus>().Single();
        Container.Bind<MaintenanceModel>().Single();
        Container.Bind<MaintenanceWatch>().Single();
        Container.Bind<MaintenanceView>().Single();
        Container.Bind<MaintenancePresenter>().Single();
        Container.Bind<RestServer>().Single();
        Container.Bind<AppFeatures>().Single();

        Container.Bind<VodoResourceManager>().Single();
        Container.Bind<DownloadImageManager, IDisposable>().Single();
        // Binds the existing static instance, so injected code and code that reads
        // VodoUserConfig.Instance see the same settings.
        Container.Bind<VodoUserConfig>().ToInstance(VodoUserConfig.Instance);
        Container.Bind<SoundManager>().Single();
        Container.Bind<ScreenTransitionManager>().Single();
        // A viewer who joins the stage has two games for a moment, the one they watched and their own: each needs its own splash.
        Container.Bind<SplashView>().FromObject(Owner).Single();
        Container.Bind<SplashPresenter>().Single();
        Container.Bind<CanvasGroupController>().Single();
        Container.Bind<HideViewReasonManager>().Single();
        Container.Bind<GameBackKey>().Single();

        Container.Bind<MarinaDataRepository>().Single();
        Container.Bind<MarinaDirectingManager>().Single();
        Container.Bind<MarinaScene>().Single();
        Container.Bind<BoatManager>().Single();
        Container.Bind<BoatSkinSelectUIManager>().Single();
        Container.Bind<BannerManager>().Single();
        Container.Bind<BossBoostManager>().Single();
        Container.Bind<FaceTrackingManager>().Single();
        Container.Bind<TutorialModel>().Single();
        Container.Bind<ReturnToMarinaTutorialModel>().Single();

        FishingPlayInstaller.Install(Container);
        FishingMenusInstaller.Install(Container);
    }

    /// <summary>Outside of production a developer may choose a server of their own on this machine.</summary>
    private string GetApiUri() =>
        _appDataHolder.NativeConfiguration.Environment < DeploymentTarget.Production
        && _preference.GetInt(Defines.VodoDevelopmentApiServer, (int)VodoApiServerType.Dev2) == (int)VodoApiServerType.Local
            ? "http://localhost:8081/"
            : _configuration.FishingServerUrl;
}

public sealed class GameLauncher : Component, IMultiGameLauncher
{
    [Inject]
    private readonly IMultiGameManager _gameManager;

    public IMultiGameManager Initialize() => _gameManager;
}
