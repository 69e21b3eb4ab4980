using Mode = Tesmira.Worlds.WorldLiteVideoScreen.Mode;

namespace Tesmira.Worlds;

// Requests to the player run one after another. Opening and pausing cancel all earlier ones.
public sealed partial class WorldLiteVideoOwner
{
    /// <summary>
    /// The cover is shown this long while seeking: a flicker would look like a fault. If the seek takes longer, the last picture waits for the next.
    /// </summary>
    private const float SeekWaitMinTimeSec = 1;

    private Task _orders = Task.CompletedTask;
    private CancellationTokenSource? _requests;
    private WorldLiteMediaSettings? _myActiveMedia;
    private double _lastTimeSyncTime;

    /// <summary>The active media did not open.</summary>
    private bool _hasFailed;

    public void StopImmediately()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _requests);
        _videoPlayer.Close();
    }

    protected override void OnDestroy() => CancellationTokenSourceHelper.SafeRelease(ref _requests);

    private void RequestOpenAndPlay()
    {
        // While the program is hidden nothing is opened; the media opens once the program is visible again.
        if (!_isPlayable || _settings.MediaOf(ActiveScreenId) is not { } media)
            return;
        CancellationTokenSourceHelper.SafeRelease(ref _requests);
        Show(Mode.Loading);
        _myActiveMedia = media;
        _hasFailed = false;
        Enqueue(async cancel =>
        {
            try
            {
                await _videoPlayer.OpenAsync(media, cancel);
                if (media.Type == WorldLiteMediaSettings.TypeLive)
                    await _videoPlayer.SeekToLiveTime(cancel);
                else
                {
                    await SeekAsync(_times.GetValueOrDefault(ActiveScreenId), cancel);
                    _lastTimeSyncTime = App.Time.Real;
                }
                cancel.ThrowIfCancellationRequested();
                await _videoPlayer.PlayAsync(cancel);
                Show(Mode.Playing);
            }
            catch (IOException)
            {
                _hasFailed = true;
                Show(Mode.Error);
            }
        });
    }

    private void RequestSeek(float time, Mode cover) =>
        Enqueue(async cancel =>
        {
            if (_hasFailed)
                return;
            Show(cover);
            _lastTimeSyncTime = App.Time.Real;
            var seek = SeekAsync(time, cancel);
            await App.Frame.Delay(SeekWaitMinTimeSec, cancel, Clock.Real);
            Show(Mode.Playing);
            await seek;
            // A busy machine rests from the seek's end.
            _lastTimeSyncTime = App.Time.Real;
        });

    /// <summary>The owner's film has gone on since the seek was requested.</summary>
    private Task SeekAsync(float time, CancellationToken cancel) =>
        PartyTimeOf(ActiveScreenId) is { } partyTime ? _videoPlayer.JoinAt(partyTime, cancel) : _videoPlayer.SeekTime(time, cancel);

    private void RequestPause()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _requests);
        _myActiveMedia = null;
        _videoPlayer.Pause();
    }

    private void Enqueue(Func<CancellationToken, Task> request)
    {
        var previous = _orders;
        _requests ??= new();
        var cancel = _requests.Token;
        _orders = RunAsync();
        _orders.Forget();

        async Task RunAsync()
        {
            await Task.WhenAny(previous);
            cancel.ThrowIfCancellationRequested();
            await request(cancel);
        }
    }
}
