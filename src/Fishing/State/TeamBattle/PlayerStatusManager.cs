/*
 * Fetches the user's battle status from the server, keeps it locally and shares it through a
 * synchronized value. Fetches, accepted updates, resets and win changes all end in Publish, which
 * sets both copies. Server reads and writes go through one StaleReadGuard, where a local win
 * change is marked too. For a viewer, fetching and updating send no request, and the own status is
 * read from the owner's synchronized one.
 */
namespace Tesmira.Fishing;

/// <summary>The players' strengths in team battles. Each player's device reads its own user's from the server and publishes them.</summary>
public sealed class PlayerStatusManager(PlayerManager playerManager, VodoAPIAdapter apiAdapter) : IDisposable
{
    private const int DefaultStatusPointMax = 100;

    /// <summary>
    /// Filled by each fetch. TryAdd keeps the first entry of a key, so later replies only add keys
    /// that are new.
    /// </summary>
    private readonly Dictionary<string, AttributeInfo> _attributes = [];
    /// <summary>
    /// Cancelled by Dispose, for the requests of initializing, refreshing, updating and resetting.
    /// A direct fetch obeys its caller's token instead.
    /// </summary>
    private readonly CancellationTokenSource _end = new();
    private readonly StaleReadGuard _changes = new();

    /// <summary>A guest's published status comes back only by way of the owner, so the user's own status is kept here.</summary>
    private readonly ReactiveProperty<PlayerStatusEntity?> _ownStatus = new();

    private SynchronizedValue<PlayerStatusEntity?> Statuses =>
        field ??= Synchronized.Retained<PlayerStatusEntity?>("synchronized_player_status_entity");

    public Task InitializeAsync() => FetchSelfPlayerStatusAsync(_end.Token);

    /// <summary>Null for a viewer.</summary>
    public Task<PlayerStatusEntity?> FetchSelfPlayerStatusAsync(CancellationToken cancel) => Fetch(apiAdapter, cancel);

    public Task RefreshAsync() => Fetch(apiAdapter.Quietly, _end.Token);

    /// <summary>
    /// Publishes the given entity, not the reply, and only once the server has accepted it. A
    /// viewer gets true without a request.
    /// </summary>
    public async Task<bool> UpdateSelfPlayerStatusAsync(PlayerStatusEntity entity)
    {
        if (playerManager.IsAudience)
            return true;
        var reply = await _changes.ChangeAsync(end => apiAdapter.PostUserBattleStatusUpdate(entity, end), _end.Token);
        if (reply.Success)
            Publish(entity);
        return reply.Success;
    }

    /// <summary>Null for a viewer, and when the server refuses.</summary>
    public async Task<PlayerStatusEntity?> ResetSelfPlayerStatusAsync() =>
        playerManager.IsPlayer && await _changes.ChangeAsync(apiAdapter.PostUserBattleStatusReset, _end.Token) is { Success: true } reply
            ? Publish(EntityOf(reply, _ownStatus.Value?.StatusPointMax ?? DefaultStatusPointMax))
            : null;

    /// <summary>
    /// Sends no request: only Win is replaced in the held status. Before the first fetch there is
    /// none, so nothing is published.
    /// </summary>
    public void UpdateSelfPlayerWin(int win)
    {
        _changes.MarkChanged();
        if (_ownStatus.Value is { } status)
            Publish(status with { Win = win });
    }

    /// <summary>For a viewer, the owner's status.</summary>
    public ReadOnlyReactiveProperty<PlayerStatusEntity?> GetSelfPlayerStatus() =>
        playerManager.IsPlayer ? _ownStatus : Statuses.GetReactivePropertyOfHost();

    public ReadOnlyReactiveProperty<PlayerStatusEntity?> GetPlayerStatus(string pumloId) => Statuses.GetReactivePropertySpecifiedByPumloId(pumloId);

    public ReadOnlyReactiveProperty<Dictionary<string, PlayerStatusEntity?>?> GetAllPlayerStatus() => Statuses.GetReactivePropertyForAll();

    public AttributeInfo? GetAttributeInfo(string? attributeKey) => _attributes.GetValueOrDefault(attributeKey ?? "");

    public void Dispose() => _end.Cancel();

    /// <summary>
    /// The maximum is passed in separately because a fetch takes it from the reply's StatusMax,
    /// while a reset carries over the held one, or 100 if there is none.
    /// </summary>
    private static PlayerStatusEntity EntityOf(BattleStatus status, int max) =>
        new(
            status.UserId ?? "",
            status.StatusPoint,
            status.Str,
            status.Dex,
            status.Agi,
            status.Luc,
            status.BattleCount,
            status.Win,
            status.Attribute,
            status.IsEnableStatusReset,
            max
        );

    private async Task<PlayerStatusEntity?> Fetch(VodoAPIAdapter api, CancellationToken cancel)
    {
        if (playerManager.IsAudience)
            return null;
        var reply = await _changes.ReadAsync(api.GetUserBattle, cancel);
        foreach (var info in reply.AttributeList ?? [])
            if (info?.Attribute is { } key)
                _attributes.TryAdd(key, info);
        return Publish(EntityOf(reply, reply.StatusMax));
    }

    private PlayerStatusEntity Publish(PlayerStatusEntity status)
    {
        _ownStatus.Value = status;
        Statuses.SetValue(status);
        return status;
    }
}
