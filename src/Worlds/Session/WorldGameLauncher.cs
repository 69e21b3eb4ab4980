namespace Tesmira.Worlds;

/// <summary>Stands on the root object of a world's "GameLauncher.prefab", as the world's installer does.</summary>
public sealed class WorldGameLauncher : Component, IMultiGameLauncher
{
    [Inject]
    private readonly IMultiGameManager _gameManager;

    public IMultiGameManager Initialize() => _gameManager;
}
