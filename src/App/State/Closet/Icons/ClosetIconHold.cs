namespace Tesmira.Features;

/// <summary>The icon of one UI element. An icon that finishes loading after another was set isn't shown.</summary>
public sealed class ClosetIconHold(ClosetIconLoader loader, Action<Sprite?> show) : IDisposable
{
    /// <summary>The referenced icons. The last one is wanted; until it has loaded, the same item in another colour stays visible.</summary>
    private readonly List<(PartsSet Item, string Color)> _held = [];
    private CancellationTokenSource? _loading;

    public void Set(PartsSet? partsSet, string color = ClosetIconLoader.FirstColor)
    {
        var previous = _held.LastOrDefault();
        if (previous.Item?.Id == partsSet?.Id && (partsSet is null || previous.Color == color))
            return;
        if (previous.Item?.Id != partsSet?.Id)
        {
            show(null);
            Dispose();
        }
        if (partsSet is null)
            return;
        _held.Add((partsSet, color));
        ShowAsync(partsSet, color, CancellationTokenSourceHelper.Recreate(ref _loading)).Forget();
    }

    public void Dispose()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _loading);
        ReleaseOldest(_held.Count);
    }

    private async Task ShowAsync(PartsSet partsSet, string color, CancellationToken cancellationToken)
    {
        var icon = await loader.GetClosetIconAsync(partsSet, color, cancellationToken);
        if (cancellationToken.IsCancellationRequested)
            return;
        show(icon);
        ReleaseOldest(_held.Count - 1);
    }

    /// <param name="count">How many, from the oldest on.</param>
    private void ReleaseOldest(int count)
    {
        foreach (var (item, color) in _held.Take(count))
            loader.UnloadClosetIcon(item, color);
        _held.RemoveRange(0, count);
    }
}
