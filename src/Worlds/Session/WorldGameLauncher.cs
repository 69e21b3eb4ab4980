namespace Tesmira.Worlds;

/// <summary>On the root of a world's "GameLauncher.prefab", on the same object as its installer.</summary>
public sealed class WorldGameLauncher : Component, IMultiGameLauncher
{
    [Inject]
    private readonly IMultiGameManager _gameManager;

    public IMultiGameManager Initialize() => _gameManager;
}
