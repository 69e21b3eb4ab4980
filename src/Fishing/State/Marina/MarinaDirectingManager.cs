/*
 * Queues two independent kinds of celebration, unlocked spots and completed areas, and reports
 * each to the server once shown. Enqueue adds an item, the matching getter takes out the oldest
 * and remembers it as current, and the confirm method posts that current item and then emits its
 * end event. Confirming therefore only works after a getter has returned an item.
 */
namespace Tesmira.Fishing;

/// <param name="AreaLocationId">The spot's index in its area, from 0.</param>
public sealed record AreaLocationUnlock(int AreaId, int AreaLocationId, int LocationId, string? LocationNameLangKey);

public sealed record PictureBookComplete(int AreaId, string? AreaNameLangKey, int ItemId, string? ItemNameLangKey, int Amount);

/// <summary>The unlocked spots and completed areas that wait to be celebrated, and their confirmation to the server.</summary>
public sealed class MarinaDirectingManager(VodoAPIAdapter apiAdapter) : IDisposable
{
    private readonly CancellationTokenSource _end = new();
    private readonly Queue<AreaLocationUnlock> _unlocks = [];
    private readonly Queue<PictureBookComplete> _completions = [];
    private AreaLocationUnlock? _currentUnlock;
    private PictureBookComplete? _currentCompletion;

    public Subject<Unit> OnEndConfirmAreaUnlock { get; } = new();
    public Subject<Unit> OnEndConfirmPictureBookComplete { get; } = new();

    public void Enqueue(AreaLocationUnlock item) => _unlocks.Enqueue(item);

    public void Enqueue(PictureBookComplete item) => _completions.Enqueue(item);

    /// <summary>Dequeues the next unlock; null if there is none.</summary>
    public AreaLocationUnlock? GetCurrentAreaUnlock()
    {
        if (!_unlocks.TryDequeue(out var item))
            return null;
        // Kept because the item has left the queue and ConfirmAreaUnlock takes no argument.
        _currentUnlock = item;
        return item;
    }

    public PictureBookComplete? GetCurrentPictureBookComplete()
    {
        if (!_completions.TryDequeue(out var item))
            return null;
        _currentCompletion = item;
        return item;
    }

    public async Task ConfirmAreaUnlock()
    {
        // Returns without emitting, so a subscriber hears nothing if no unlock was ever taken.
        if (_currentUnlock is null)
            return;
        // Sends LocationId, not the index AreaLocationId. If the post throws, the end event isn't
        // emitted.
        await apiAdapter.PostPictureBookUnlockLocation(_currentUnlock.AreaId, _currentUnlock.LocationId, _end.Token);
        OnEndConfirmAreaUnlock.OnNext(default);
    }

    public async Task ConfirmPictureBookComplete()
    {
        if (_currentCompletion is null)
            return;
        await apiAdapter.PostPictureBookRewardReceive(_currentCompletion.AreaId, _end.Token);
        OnEndConfirmPictureBookComplete.OnNext(default);
    }

    /// <summary>
    /// Drops only what still waits; an item already taken stays current and can still be confirmed.
    /// </summary>
    public void ClearAllDirectingQueue()
    {
        _unlocks.Clear();
        _completions.Clear();
    }

    public void Dispose()
    {
        ClearAllDirectingQueue();
        // Signals cancellation to a confirmation whose request is still running.
        _end.Cancel();
    }
}
