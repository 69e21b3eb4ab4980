/*
 * Feeds VosselService, by way of the broadcaster, the events that it would otherwise get from the
 * host. Start sets several sources going side by side: timers that publish the user's own state
 * and loudness, the relay's messages from other members, and a loop that polls the talk's status
 * and opens the relay once it has an endpoint. What the user publishes goes two ways, to the local
 * app and to the relay. Stop ends all this and is also the first step of Start.
 */
namespace Tesmira.Features;

/// <summary>For developers: plays the host's part in a talk, without sound. The user's loudness is drawn at random.</summary>
public sealed class VosselEmulator(
    VosselRepository repository,
    NativeVosselSyncService relay,
    AppGatewayServer server,
    AppDataHolder appDataHolder,
    ErrorHandler errorHandler,
    NativeEventInputBroadcaster broadcaster
) : IDisposable
{
    private const float PollSeconds = 5;
    private static readonly TimeSpan ChatterStateSendSpan = TimeSpan.FromSeconds(5);
    private readonly SeededRandom _random = new(Environment.TickCount);
    private readonly CompositeDisposable _running = [];
    private CancellationTokenSource? _polling;
    private VosselChatterState _state;

    public void Start(string vosselId)
    {
        Stop();
        // Repeats the state even if nothing has changed, so a member who joins later learns it
        // within about five seconds.
        Observable.Interval(ChatterStateSendSpan).Subscribe(_ => Publish(_state)).AddTo(_running);
        Observable.Interval(TimeSpan.FromSeconds(1)).Subscribe(_ => PublishLoudness(_random.Range(0, 101))).AddTo(_running);
        relay.OnVosselChatterStateReceived.Subscribe(Post).AddTo(_running);
        relay.OnVosselChatterLoudnessReceived.Subscribe(Post).AddTo(_running);
        PollingLoopAsync(vosselId, CancellationTokenSourceHelper.Recreate(ref _polling)).Forget();
    }

    public void Stop()
    {
        _running.Clear();
        CancellationTokenSourceHelper.SafeRelease(ref _polling);
        relay.StopSync();
        _state = default;
    }

    public void Dispose() => Stop();

    /// <summary>
    /// The other two switches stay as they are: mic, video and miniplayer at (false, true, false)
    /// become (true, true, false).
    /// </summary>
    public void ToggleIsMicMuted() => Publish(_state with { IsMicMuted = !_state.IsMicMuted });

    public void ToggleIsVideoMuted() => Publish(_state with { IsVideoMuted = !_state.IsVideoMuted });

    public void ToggleIsMiniplayer() => Publish(_state with { IsMiniplayer = !_state.IsMiniplayer });

    private void Publish(VosselChatterState state)
    {
        _state = state;
        var message = new NativeVosselChatterState(appDataHolder.PumloId, state.IsMicMuted, state.IsVideoMuted, state.IsMiniplayer);
        // The relay just packs the value for the other members and raises no event for it, so the
        // user's own state has to be posted here too.
        Post(message);
        relay.SetVosselChatterState(message);
    }

    private void PublishLoudness(int percentage)
    {
        var message = new NativeVosselChatterLoudness(appDataHolder.PumloId, percentage);
        Post(message);
        relay.SetVosselChatterLoudness(message);
    }

    private async Task PollingLoopAsync(string vosselId, CancellationToken cancel)
    {
        while (true)
        {
            var response = await repository.FetchVosselAsync(vosselId, cancel);
            // The reply may arrive after Stop. Going on would reopen the relay that Stop has just
            // closed.
            cancel.ThrowIfCancellationRequested();
            if (response.Ok)
            {
                // Takes effect at the first success, as the relay ignores further starts while it
                // runs. ToVosselResponse fills in payload and endpoint, so neither is null.
                relay.StartSync(response.Result.Payload!.Wss.EndpointUrl!);
                if (server.TryConvertToResponseJsonForDebug(response, out var json))
                    Post(NativeEventInput.Action.NotifyStatus, json);
            }
            else if (await errorHandler.ThrowError(response.Error).WaitAsync(cancel) != ErrorHandleResult.CanRecover)
                return;
            // Also reached after an error that can be recovered from, so the retry waits just as
            // long as the next regular poll.
            await App.Frame.Delay(PollSeconds, cancel);
        }
    }

    private void Post(NativeVosselChatterState state) => Post(NativeEventInput.Action.NotifyChatter, ServerJson.Write(state));

    private void Post(NativeVosselChatterLoudness loudness) => Post(NativeEventInput.Action.NotifyChatterLoudness, ServerJson.Write(loudness));

    private void Post(NativeEventInput.Action action, string json) =>
        broadcaster.ReceiveEventInput(
            new NativeEventInput
            {
                EventName = NativeEventInput.Name.Vossel,
                EventAction = action,
                Param = new Dictionary<string, object?> { ["json"] = json },
            }
        );
}
