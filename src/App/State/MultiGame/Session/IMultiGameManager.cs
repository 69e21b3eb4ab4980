namespace Tesmira.Features;

/// <summary>A game or world, as <see cref="MultiGameService"/> runs it.</summary>
public interface IMultiGameManager
{
    /// <summary>Emits when the game wants to end. Completes with a failure when the game cannot start, and the user is told.</summary>
    Observable<Unit> OnQuit { get; }

    void Start(LiveGamingMedia media, LiveGame game);

    void Release();
}

/// <summary>A game that creates its objects below its launcher's.</summary>
public interface IMultiGameManager2 : IMultiGameManager
{
    void Start(SceneObject root, LiveGamingMedia media, LiveGame game);
}

/// <summary>The component on the root of a game's "GameLauncher.prefab".</summary>
public interface IMultiGameLauncher
{
    IMultiGameManager Initialize();
}

/// <summary>On the root of "SERVICE_Initializer.prefab", for a game without a container; it calls <see cref="MultiGameService.InjectManager"/>.</summary>
public interface IMultiGameInitializer
{
    void Initialize();
}
