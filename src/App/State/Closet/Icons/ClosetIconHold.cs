namespace Tesmira.Features;

/// <summary>One place that shows an item's icon. It holds at most one, and never shows one that comes late.</summary>
public sealed class ClosetIconHold(ClosetIconLoader loader, Action<Sprite?> show) : IDisposable
{
    private PartsSet? _held;
    private CancellationTokenSource? _loading;

    public void Set(PartsSet? partsSet)
    {
        if (partsSet?.Id == _held?.Id)
            return;
        show(null);
        Dispose();
        _held = partsSet;
        if (partsSet is not null)
            ShowAsync(partsSet, CancellationTokenSourceHelper.Recreate(ref _loading)).Forget();
    }

    public void Dispose()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _loading);
        loader.UnloadClosetIcon(_held);
        _held = null;
    }

    private async Task ShowAsync(PartsSet partsSet, CancellationToken cancellationToken)
    {
        var icon = await loader.GetClosetIconAsync(partsSet, cancellationToken);
        if (!cancellationToken.IsCancellationRequested)
            show(icon);
    }
}
