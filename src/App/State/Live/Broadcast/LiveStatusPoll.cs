using System.Buffers.Text;

namespace Tesmira.Features;

/// <summary>Gets the status of one live, by polling the server and from the host. What arrives after its end is dropped.</summary>
public sealed class LiveStatusPoll(MediaRepository mediaRepository, int mediaId, Action<LiveStatus> onStatus, Action<PumloError>? onError)
{
    private const int MediaUpdateIntervalSecond = 5;

    /// <summary>After a request without a response, the next one is sent this many intervals later.</summary>
    private const int MaxTicksWithoutAnswer = 3;
    private int _ticksSinceAnswer;
    private int _receivedStatuses;
    private bool _hostHasPushed;

    public IDisposable Start(NativeEventInputBroadcaster host, Func<bool> canPoll)
    {
        var end = new CancellationDisposable();
        var ended = end.Token;
        return Disposable.Combine(
            end,
            Observable.Interval(TimeSpan.FromSeconds(MediaUpdateIntervalSecond)).Subscribe(_ => Tick(canPoll(), ended)),
            host.NativeEventInputLiveStatus.Where(static input => input.EventAction == NativeEventInput.Action.Notify)
                .LastOfFrame()
                .Subscribe(HandlePush)
        );
    }

    private void Tick(bool canPoll, CancellationToken ended)
    {
        _ticksSinceAnswer++;
        // Without an answer the counter runs 1, 2, 0, so that every third tick sends a request.
        if (_ticksSinceAnswer > 1)
            _ticksSinceAnswer %= MaxTicksWithoutAnswer;
        else if (_hostHasPushed)
            _hostHasPushed = false;
        else if (canPoll)
            PollAsync(ended).Forget();
        else
            _ticksSinceAnswer = 0;
    }

    private async Task PollAsync(CancellationToken ended)
    {
        var receivedBefore = _receivedStatuses;
        var response = await mediaRepository.FetchLiveStatusAsync(mediaId, ended);
        ended.ThrowIfCancellationRequested();
        // A lost request is no network error if another status has arrived since.
        if (response.Ok || response.Error.IsServerError || _receivedStatuses == receivedBefore)
            Handle(response);
    }

    private void HandlePush(NativeEventInput push)
    {
        var evaluated = push.Param.GetValueOrDefault("protobufBase64") is string { Length: > 0 } text
            ? mediaRepository.EvaluateMediaProtobufFromNative(Base64.IsValid(text) ? Convert.FromBase64String(text) : [], mediaId)
            : mediaRepository.EvaluateMediaJsonFromNative(push.Param.GetValueOrDefault("json") as string, mediaId);
        if (evaluated is not { } response)
            return;
        _hostHasPushed |= response.Ok;
        Handle(response);
    }

    private void Handle(APIResponse<LiveStatus> response)
    {
        _ticksSinceAnswer = 0;
        if (response.Ok)
        {
            _receivedStatuses++;
            onStatus(response.Result);
        }
        else
            onError?.Invoke(response.Error);
    }
}
