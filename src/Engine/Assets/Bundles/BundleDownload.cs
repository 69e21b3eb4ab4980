namespace Engine;

/// <summary>
/// Downloads one bundle. Callers that request it meanwhile wait for the same download; when none is waiting any more, it is cancelled, and the next
/// one continues where it stopped.
/// </summary>
internal sealed class BundleDownload
{
    private readonly CancellationTokenSource _abandoned = new();
    private readonly BundleStore _store;
    private readonly BundleServer _server;
    private readonly BundleInfo _bundle;
    private readonly Uri _address;
    private int _waiting;
    private long _receivedBytes;

    /// <param name="report">Called when the download begins, and when the bundle is stored.</param>
    public BundleDownload(BundleStore store, BundleServer server, BundleInfo bundle, Uri address, Action<BundleProgress> report)
    {
        _store = store;
        _server = server;
        _bundle = bundle;
        _address = address;
        Finished = FinishAsync(report);
    }

    /// <summary>Ends with the bundle stored, with an <see cref="AssetLoadException"/>, or cancelled because nobody waited.</summary>
    public Task Finished { get; }

    public bool Abandoned => _abandoned.IsCancellationRequested;

    public double Fraction => _bundle.Size == 0 ? 1 : Math.Min(1, (double)Interlocked.Read(ref _receivedBytes) / _bundle.Size);

    /// <summary>Waits for the end. Called on the main thread only.</summary>
    public async Task WaitAsync(CancellationToken cancel)
    {
        _waiting++;
        try
        {
            await Finished.WaitAsync(cancel);
        }
        finally
        {
            _waiting--;
            if (_waiting == 0)
                _abandoned.Cancel();
        }
    }

    private async Task FinishAsync(Action<BundleProgress> report)
    {
        report(new BundleProgress(_bundle.Name, false, 0));
        await Task.Run(RunAsync);
        report(new BundleProgress(_bundle.Name, true, 1));
    }

    private async Task RunAsync()
    {
        try
        {
            // A partial file of an earlier run may be damaged; then everything is downloaded once more.
            for (var isContinued = true; isContinued; )
            {
                await using var part = await IdleTimeout.WatchAsync(
                    idleTimeout => _store.OpenPartAsync(_bundle, idleTimeout.Token),
                    _abandoned.Token
                );
                isContinued = await IdleTimeout.WatchAsync(idleTimeout => FetchAsync(part, idleTimeout), _abandoned.Token);
                if (_store.Accept(_bundle, part))
                    return;
            }
        }
        catch (Exception error) when (error is HttpRequestException or IOException or UnauthorizedAccessException)
        {
            // Another program of the user may have downloaded it at the same time.
            if (_store.Has(_bundle))
                return;
            throw new AssetLoadException(_bundle.Name, AssetLoadError.DownloadFailed, $"'{_address}' did not arrive: {error.Message}", error);
        }
        throw new AssetLoadException(_bundle.Name, AssetLoadError.CrcMismatched, $"'{_address}' is not what the list says.") { IsMissing = true };
    }

    /// <summary>Fetches what is missing, and returns whether a part was already there.</summary>
    private async Task<bool> FetchAsync(FileStream part, IdleTimeout idleTimeout)
    {
        // Checked first: another program may just have turned this partial file into the finished bundle, which must not be changed.
        if (_store.Has(_bundle) || part.Length == _bundle.Size)
            return true;
        if (part.Length > _bundle.Size)
            part.SetLength(0);
        var (content, from) = await _server.OpenAsync(_bundle.Name, _address, part.Length, idleTimeout.Token);
        await using var _ = content;
        part.SetLength(from);
        part.Position = from;
        var buffer = new byte[1 << 16];
        // A bundle that is longer than the list says is damaged, so the rest isn't read.
        while (part.Position <= _bundle.Size)
        {
            var read = await content.ReadAsync(buffer, idleTimeout.Token);
            if (read == 0)
                break;
            await part.WriteAsync(buffer.AsMemory(0, read), _abandoned.Token);
            Interlocked.Exchange(ref _receivedBytes, part.Position);
            idleTimeout.Restart();
        }
        // Does not wait for the disk: a file that a power failure has damaged is noticed by its checksum before it is opened.
        part.Flush();
        return from > 0;
    }
}
