namespace Tesmira.Features;

/// <summary>Fetches and keeps the world that is offered as a place for a live.</summary>
public sealed class WorldLobbyService(GameRepository gameRepository, ErrorHandler errorHandler)
{
    private const string ServiceName = "world_lobby";
    private const int FetchWorldLobbyLiveGameRetryCount = 5;

    /// <summary>Null until it is fetched, and where the server has none.</summary>
    public LiveGameForPrepare? WorldLobbyLiveGame { get; private set; }

    /// <param name="refresh">Fetches it even if it is already known.</param>
    public async Task FetchWorldLobbyLiveGameAsync(bool refresh, CancellationToken cancellationToken)
    {
        cancellationToken.ThrowIfCancellationRequested();
        if (!refresh && WorldLobbyLiveGame is not null)
            return;
        var response = await NetworkUtil.SilentRetryAsync(
            cancel => gameRepository.GetGameInfoAsync(ServiceName, cancel),
            FetchWorldLobbyLiveGameRetryCount,
            giveUpRetry: true,
            errorHandler,
            cancellationToken
        );
        if (response.Ok)
            WorldLobbyLiveGame = response.Result;
    }
}
