namespace Engine;

/// <summary>The downloads in progress: at most one per bundle at a time, however many callers request it.</summary>
internal sealed class BundleDownloads(AppHost host, BundleStore store, BundleServer server)
{
    private readonly Dictionary<string, BundleDownload> _running = [];
    private readonly Subject<BundleProgress> _changes = new();

    /// <summary>Emits when a download begins, and when it has stored its bundle.</summary>
    public Observable<BundleProgress> Changes => _changes;

    /// <summary>Downloads and stores the bundle, unless it is already stored.</summary>
    public async Task StoreAsync(BundleInfo bundle, BundleSource source, IProgress<BundleProgress>? progress, CancellationToken cancel)
    {
        cancel.ThrowIfCancellationRequested();
        if (!store.Has(bundle))
        {
            var download = await JoinAsync(bundle, source);
            var end = download.WaitAsync(cancel);
            while (progress != null && !end.IsCompleted)
            {
                progress.Report(new BundleProgress(bundle.Name, false, download.Fraction));
                await host.Frame.Next();
            }
            await end;
        }
        progress?.Report(new BundleProgress(bundle.Name, true, 1));
    }

    private async Task<BundleDownload> JoinAsync(BundleInfo bundle, BundleSource source)
    {
        while (_running.TryGetValue(bundle.Hash, out var running))
        {
            if (running is { Abandoned: false, Finished.IsCompleted: false })
                return running;
            // A download that nobody waits for any more holds the file until it has ended.
            await running.Finished.ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing | ConfigureAwaitOptions.ContinueOnCapturedContext);
            if (_running.GetValueOrDefault(bundle.Hash) == running)
                _running.Remove(bundle.Hash);
        }
        var download = new BundleDownload(store, server, bundle, source.Bundle(bundle), _changes.OnNext);
        _running[bundle.Hash] = download;
        return download;
    }
}
