using System.Text.Json;

namespace Tesmira.Worlds;

/// <summary>What a world has loaded, and what the live has lent it.</summary>
public interface IWorldGameContext : IDisposable
{
    LiveGame LiveGame { get; }

    void SetCollabHelper(CollabHelper? collabHelper);

    void SetGiftManager(GiftManager? giftManager);

    void SetAvatarStageController(AvatarStageController? avatarStageController);

    /// <summary>Copies the template with the world's services injected.</summary>
    SceneObject InstantiatePrefab(ObjectTemplate template);
}

public interface IWorldGameContextFactory<TContext>
{
    Task<TContext> CreateContextAsync(SceneObject root, LiveGamingMedia media, LiveGame game, CancellationToken cancellationToken);
}

/// <summary>The world's own logic.</summary>
public interface IWorldGameRunner<in TContext>
{
    /// <summary>Called once, when the device has connected.</summary>
    /// <param name="prevGamePhase">The world's state, if the world was already running.</param>
    void Initialize(bool isOwner, TContext context, JsonElement? prevGamePhase);

    /// <summary>The first step of the world's end; all its services are still there.</summary>
    void OnWorldRelease();
}

/// <summary>Where components find the running world's context.</summary>
public sealed class WorldGameContextHolder
{
    public IWorldGameContext GameContext
    {
        get => field ?? throw new InvalidOperationException("No world has been set up.");
        set;
    }
}
