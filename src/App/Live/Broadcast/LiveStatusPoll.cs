/*
 * Merges timed questions to the server and messages from the host into one pair of callbacks. An
 * answer from either resets the tick counter that spaces the questions. Dispose cancels questions
 * under way; the subscriptions from AskRegularly and ListenTo are the caller's to dispose.
 */
namespace Tesmira.Features;

/// <summary>Learns how one live is doing, from the server and from the host. What arrives after its end is dropped.</summary>
internal sealed class LiveStatusPoll(MediaRepository mediaRepository, int mediaId, Action<Media> onMedia, Action<PumloError> onError) : IDisposable
{
    private static readonly TimeSpan Interval = TimeSpan.FromSeconds(5);

    /// <summary>A question without an answer holds back the next ones for so many intervals.</summary>
    private const int MostTicksWithoutAnswer = 3;
    private readonly CancellationTokenSource _end = new();
    private int _ticksSinceAnswer;
    private bool _hostHasTold;

    public IDisposable AskRegularly() => Observable.Interval(Interval).Subscribe(_ => Tick());

    /// <summary>Asks out of turn.</summary>
    public void AskNow() => AskAsync(_end.Token).Forget();

    public IDisposable ListenTo(NativeEventInputBroadcaster host) =>
        host
            .NativeEventInputLiveStatus.Where(static input => input.EventAction == NativeEventInput.Action.Notify)
            .Subscribe(input => TakeFromHost(Convert.FromBase64String(input.Param.GetValueOrDefault("protobufBase64") as string ?? "")));

    public void Dispose()
    {
        _end.Cancel();
        _end.Dispose();
    }

    /// <summary>
    /// When answers come within 5 s, each tick asks. Without one the count goes 1 (ask), 2, 3 (back
    /// to 0), 1 (ask), so 15 s lie between questions. After host news, tick 1 only clears the flag,
    /// and tick 4 asks unless an answer comes sooner.
    /// </summary>
    private void Tick()
    {
        _ticksSinceAnswer++;
        if (_ticksSinceAnswer >= MostTicksWithoutAnswer)
            _ticksSinceAnswer = 0;
        else if (_ticksSinceAnswer == 1 && _hostHasTold)
            _hostHasTold = false;
        else if (_ticksSinceAnswer == 1)
            AskAsync(_end.Token).Forget();
    }

    private async Task AskAsync(CancellationToken cancellationToken)
    {
        try
        {
            var response = await mediaRepository.FetchLiveStatusAsync(mediaId, cancellationToken);
            // An answer can still arrive after the poll has ended; throwing here keeps it from the
            // callbacks.
            cancellationToken.ThrowIfCancellationRequested();
            Take(response.Select<Media?>(static media => media));
        }
        finally
        {
            // Runs after a failure too, so that the next tick may ask again.
            _ticksSinceAnswer = 0;
        }
    }

    private void TakeFromHost(byte[] status)
    {
        var response = mediaRepository.EvaluateMediaProtobufFromNative(status, mediaId);
        _hostHasTold |= response.Result is not null;
        Take(response);
    }

    private void Take(APIResponse<Media?> response)
    {
        // A status of another live reaches no callback and does not count as an answer.
        if (response is { Ok: true, Result: null })
            return;
        _ticksSinceAnswer = 0;
        if (response.Ok)
            onMedia(response.Result!);
        else
            onError(response.Error);
    }
}
