namespace Tesmira.Fishing;

/// <summary>The current trip. Its end cancels its token, stops the play on the water and disconnects from the game server.</summary>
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

    /// <summary>Between two trips, this is already the next one's token.</summary>
    public CancellationToken Token => _cts.Token;

    /// <summary>For what outlives the trip, but not the game.</summary>
    public CancellationToken Game => _game.Token;

    public void End()
    {
        soundManager.StopAllmanagementSE();
        var ended = _cts;
        _cts = new();
        // Cancelled only after it was replaced: callbacks run synchronously and must not read a cancelled token.
        ended.Cancel();
        fishBehaviourManager.Dispose();
        fishingPresenter.EndFishingGame();
        rodManager.Dispose();
        matchingManager.Dispose();
        playerBehaviourController.Dispose();
        gameServer.Disconnect();
    }

    /// <summary>Called when the whole game ends.</summary>
    public void Dispose()
    {
        _game.Cancel();
        _cts.Cancel();
    }
}
