namespace Tesmira.Fishing;

/// <summary>The present trip. Its token ends with it, and so do the play on the water and the link to the game server.</summary>
public sealed class FishingTrip(
    SoundManager soundManager,
    FishBehaviourManager fishBehaviourManager,
    FishingPresenter fishingPresenter,
    RodManager rodManager,
    MatchingManager matchingManager,
    FishingPlayerBehaviourController playerBehaviourController,
    VodoDedicatedGameService gameServer
) : IDisposable
{
    private readonly CancellationTokenSource _game = new();
    private CancellationTokenSource _cts = new();

    /// <summary>Between trips it is that of the next one.</summary>
    public CancellationToken Token => _cts.Token;

    /// <summary>For what outlives the trip, but not the game.</summary>
    public CancellationToken Game => _game.Token;

    public void End()
    {
        soundManager.StopAllmanagementSE();
        var ended = _cts;
        _cts = new();
        // Cancelled last, because listeners run at once and must not find a token that has ended.
        ended.Cancel();
        fishBehaviourManager.Dispose();
        fishingPresenter.EndFishingGame();
        rodManager.Dispose();
        matchingManager.Dispose();
        playerBehaviourController.Dispose();
        gameServer.Disconnect();
    }

    /// <summary>The whole game ends.</summary>
    public void Dispose()
    {
        _game.Cancel();
        _cts.Cancel();
    }
}
