/*
 * Gives a world a read-only view of its live, and a way to have another world played.
 * WorldLiveService forwards each property to the live service and stores nothing, so values are as
 * current as that service. WorldSwitcher holds a single callback, which has to be set before a
 * switch can succeed.
 */
namespace Tesmira.Features;

/// <summary>What a world knows about its live, if there is one.</summary>
public interface IWorldLiveService
{
    int MediaId { get; }
    Media? OnAirMedia { get; }
    ReadOnlyReactiveProperty<string?> MediaOwnerPumloId { get; }
    ReadOnlyReactiveProperty<int> ViewCount { get; }
    IReadOnlyList<CollabUser> CollabUsers { get; }
    Observable<IReadOnlyList<CollabUser>> CollabUsersChanged { get; }
}

public sealed class WorldLiveService(LiveService liveService) : IWorldLiveService
{
    public int MediaId => liveService.MediaId.Value;
    public Media? OnAirMedia => liveService.OnAirMedia;
    public ReadOnlyReactiveProperty<string?> MediaOwnerPumloId => liveService.MediaOwnerPumloId;
    public ReadOnlyReactiveProperty<int> ViewCount => liveService.ViewCount;
    public IReadOnlyList<CollabUser> CollabUsers => liveService.CollabUsers;
    public Observable<IReadOnlyList<CollabUser>> CollabUsersChanged => liveService.CollabUsersChanged;
}

/// <summary>Lets a world ask the live's window to play another world.</summary>
public sealed class WorldSwitcher
{
    private Func<LiveGameForPrepare, CancellationToken, Task<bool>>? _switchWorld;

    /// <summary>
    /// Replaces the earlier callback; null removes it, after which SwitchWorldAsync returns false.
    /// </summary>
    public void SetSwitchWorldFunc(Func<LiveGameForPrepare, CancellationToken, Task<bool>>? switchWorldFunc) => _switchWorld = switchWorldFunc;

    /// <summary>False without a live's window.</summary>
    public async Task<bool> SwitchWorldAsync(LiveGameForPrepare liveGame, CancellationToken cancellationToken)
    {
        // Checked first, so a cancelled token throws even when no callback is set.
        cancellationToken.ThrowIfCancellationRequested();
        return _switchWorld is not null && await _switchWorld(liveGame, cancellationToken);
    }
}
