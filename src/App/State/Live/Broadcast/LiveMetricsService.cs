namespace Tesmira.Features;

/// <summary>Provides the data of the current live to the events that are logged during it.</summary>
public sealed class LiveMetricsService(AppDataHolder appDataHolder, EventLogger eventLogger)
{
    private MetricsContextScope? _scope;

    /// <param name="media">The live as it is now; null when there is none any more.</param>
    public void Update(Media? media)
    {
        if (media is null)
        {
            _scope?.Dispose();
            _scope = null;
            return;
        }
        if (_scope is null)
        {
            _scope = eventLogger.Environment.CreateScope();
            _scope.SetValue(EventEnvironmentValues.IsHost, media.OwnerPumloId == appDataHolder.PumloId);
        }
        _scope.SetValue(EventEnvironmentValues.MediaId, media.MediaId);
        _scope.SetValue(EventEnvironmentValues.ViewerCount, media.WatchCount);
        _scope.SetValue(EventEnvironmentValues.PlayingGameId, media.PlayingGameId);
    }

    public void UpdateIsCollabGuest(bool isCollabGuest) => _scope?.SetValue(EventEnvironmentValues.IsCollabGuest, isCollabGuest);

    public void UpdateLiveGame(LiveGame? liveGame)
    {
        _scope?.SetValue(EventEnvironmentValues.PlayingGameId, liveGame?.GameId ?? 0);
        _scope?.SetValue(EventEnvironmentValues.ServiceName, liveGame?.ServiceName ?? "");
    }
}
