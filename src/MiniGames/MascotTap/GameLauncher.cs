/*
 * Registers the game's services for injection and hands out the manager that runs it.
 */
namespace Tesmira.MiniGames.ZadovadoduVar;

public sealed class GameInstaller : Installer
{
    public override void InstallBindings()
    {
        Container.Bind<MultiGameClientService>().Single();
        // GameManager disposes of its MatchManager on release, so each one needs its own.
        Container.Bind<MatchManager>().Transient();
        Container.Bind<MultiGameResourceManager>().Single();
        Container.Bind<IMultiGameRepository>().To<MultiGameRepository>().Transient();
        Container.Bind<IMultiGameManager>().To<GameManager>().Transient();
    }
}

public sealed class GameLauncher : Component, IMultiGameLauncher
{
    [Inject]
    private readonly IMultiGameManager _gameManager;

    /// <summary>
    /// Repeated calls return the same injected manager.
    /// </summary>
    public IMultiGameManager Initialize() => _gameManager;
}
