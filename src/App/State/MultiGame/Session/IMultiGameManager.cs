namespace Tesmira.Features;

/// <summary>A game or world, as <see cref="MultiGameService"/> runs it.</summary>
public interface IMultiGameManager
{
    /// <summary>Emits when the game wants to end. Completes with a failure when the game cannot start, and the user is told.</summary>
    Observable<Unit> OnQuit { get; }

    /// <summary>Whether something would be lost if the game ended now.</summary>
    bool HasProgress => true;

    /// <summary>Whether its scene has loaded, or a splash covers the loading: until then the live hides the stage, if another game has left it empty.</summary>
    bool HasStage { get; }

    void Start(LiveGamingMedia media, LiveGame game);

    void Release();
}

/// <summary>A game that creates its objects below its launcher's.</summary>
public interface IMultiGameManager2 : IMultiGameManager
{
    void Start(SceneObject root, LiveGamingMedia media, LiveGame game);
}

/// <summary>The root component of a game's "GameLauncher.prefab".</summary>
public interface IMultiGameLauncher
{
    IMultiGameManager Initialize();
}

/// <summary>Root component of "SERVICE_Initializer.prefab", if a game has no container. Calls <see cref="MultiGameService.InjectManager"/>.</summary>
public interface IMultiGameInitializer
{
    void Initialize();
}
