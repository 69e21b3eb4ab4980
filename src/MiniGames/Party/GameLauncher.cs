namespace Tesmira.MiniGames;

/// <summary>Gives a game a container, and a connection, of its own.</summary>
public abstract class MiniGameInstaller<TManager> : Installer
    where TManager : class, IMultiGameManager
{
    public override void InstallBindings()
    {
        Container.Bind<MultiGameClientService>().Single();
        Container.Bind<MatchManager>().Transient();
        Container.Bind<MultiGameResourceManager>().Single();
        Container.Bind<IMultiGameRepository>().To<MultiGameRepository>().Transient();
        Container.Bind<IMultiGameManager>().To<TManager>().Transient();
    }
}

public sealed class GameLauncher : Component, IMultiGameLauncher
{
    [Inject]
    private readonly IMultiGameManager _gameManager;

    public IMultiGameManager Initialize() => _gameManager;
}

/// <summary>Starts a game that uses the app's container instead of one of its own.</summary>
public abstract class MiniGameInitializer<TManager> : Component, IMultiGameInitializer
    where TManager : class, IMultiGameManager
{
    [Inject]
    private readonly MultiGameService _multiGameService;

    public void Initialize() => _multiGameService.InjectManager<TManager>();
}
