/*
 * Watches a live with the same polling and connection watch that serve the user's own live. A
 * cancelled token and StopLiveAsync both lead to one teardown.
 */
namespace Tesmira.Features;

// Watching somebody's live.
public sealed partial class LivePlayController
{
    [Inject]
    private readonly LiveClientRenderingViewer _liveClientRenderingViewer;

    /// <summary>False when there is nothing to see; then the user has read why.</summary>
    /// <param name="cancellationToken">Ends the watching, too.</param>
    public async Task<bool> StartClientRenderingViewerAsync(int mediaId, CancellationToken cancellationToken)
    {
        var status = await _mediaRepository.FetchLiveStatusAsync(mediaId, cancellationToken);
        if (!status.Ok)
        {
            await _errorHandler.ThrowError(status.Error).WaitAsync(cancellationToken);
            return false;
        }
        _liveClientRenderingViewer.StartLive(status.Result);
        WaitWhileCutOff();
        StartPolling(mediaId);
        _onAir.Value = true;
        // Comes last, because an already cancelled token runs the teardown right here, and that
        // must find everything started.
        cancellationToken.Register(ChangeToViewerStopState);
        return true;
    }

    /// <summary>
    /// Can run twice; the second time the media id is 0, so no second finish event goes out.
    /// </summary>
    private void ChangeToViewerStopState()
    {
        _connection.Disposable = null;
        _liveService.StopMediaPolling();
        _liveClientRenderingViewer.StopLive();
        _onAir.Value = false;
    }
}
