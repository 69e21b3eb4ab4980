namespace Tesmira.Features;

/// <summary>Asks the user whether to start a download of this size.</summary>
public readonly record struct ConfirmStartArg(long TotalSize, AsyncArg<bool> Question);

/// <summary>Publishes the downloader's progress and questions as streams, for whatever view shows them.</summary>
public sealed class DownloadViewDelegateImpl : IAssetDownloadViewDelegate
{
    private readonly Subject<DownloadProgress> _progress = new();
    private readonly Subject<ConfirmStartArg> _confirmStart = new();
    private readonly Subject<AsyncArg<Unit>> _onDownloadFailed = new();

    public Observable<DownloadProgress> Progress => _progress;

    public Observable<ConfirmStartArg> ConfirmStart => _confirmStart;

    /// <summary>Emits when a download has failed. The downloader continues when this is answered.</summary>
    public Observable<AsyncArg<Unit>> OnDownloadFailed => _onDownloadFailed;

    public void ShowLocalCheckProgress(double progress) => _progress.OnNext(new DownloadProgress(DownloadProgressState.LocalCheck, progress));

    public void ShowPreDownloadProgress(double progress) => _progress.OnNext(new DownloadProgress(DownloadProgressState.PreDownload, progress));

    public void ShowDownloadProgress(double progress, long totalSize) =>
        _progress.OnNext(new DownloadProgress(DownloadProgressState.Download, progress, totalSize));

    public void ShowCacheClearProgress(double progress) => _progress.OnNext(new DownloadProgress(DownloadProgressState.CacheClear, progress));

    /// <summary>Publishes that the work has ended, whatever the result: every progress bar is full, and no phase is active.</summary>
    public void ExecuteOnFinishDownload() => _progress.OnNext(new DownloadProgress(DownloadProgressState.None, 1));

    public Task<bool> ConfirmStartDownloadAsync(long totalSize, CancellationToken cancellationToken)
    {
        var question = new AsyncArg<bool>(cancellationToken);
        _confirmStart.OnNext(new ConfirmStartArg(totalSize, question));
        return question.WaitAsync();
    }

    public Task ShowDownloadFailedAsync(CancellationToken cancellationToken)
    {
        var notice = new AsyncArg<Unit>(cancellationToken);
        _onDownloadFailed.OnNext(notice);
        return notice.WaitAsync();
    }
}
