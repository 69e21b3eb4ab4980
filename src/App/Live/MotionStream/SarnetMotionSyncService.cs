using Google.Protobuf;
using Nobrin.Tesmira.Sarnet;

namespace Tesmira.Features;

/// <summary>
/// The motion stream of a live. Who is on air sends what the builder gathers; who watches gets it in the consumer, as late as the
/// live's sound is played.
/// </summary>
public sealed class SarnetMotionSyncService : IDisposable
{
    private const string PacketMotionKey = "motion";
    private const int PacketVersion = 3;
    private static readonly TimeSpan SendSpan = TimeSpan.FromMilliseconds(100);

    /// <summary>Who has nothing to tell still gives a sign of life after so many seconds.</summary>
    private const double ResendThreshold = 3;

    /// <summary>Some of those signs may be late.</summary>
    private static readonly TimeSpan Silence = TimeSpan.FromSeconds(3 * ResendThreshold);

    private readonly WebSocketService _webSocketService;
    private readonly AppDataHolder _appDataHolder;
    private readonly NativeEventInputBroadcaster _nativeEventInputBroadcaster;
    private readonly ReactiveProperty<bool> _sarnetActive = new();
    private readonly Queue<(MotionData Data, double Arrival)> _received = [];
    private IDisposable? _running;
    private double _lastSend = double.NegativeInfinity;
    private double _audioPlayerBuffer;

    public SarnetMotionSyncService(
        WebSocketService webSocketService,
        AppDataHolder appDataHolder,
        NativeEventInputBroadcaster nativeEventInputBroadcaster
    ) => (_webSocketService, _appDataHolder, _nativeEventInputBroadcaster) = (webSocketService, appDataHolder, nativeEventInputBroadcaster);

    /// <summary>Whether a live's motion is sent or received, even while the connection is broken.</summary>
    public ReadOnlyReactiveProperty<bool> SarnetActive => _sarnetActive;
    public ReadOnlyReactiveProperty<bool> WebSocketConnected => _webSocketService.Connected;

    /// <summary>Whether this program was opened to watch somebody's live.</summary>
    public bool IsViewer => ClientRenderingViewerLaunchOption.MatchType(_appDataHolder.LaunchOption);

    /// <summary>For who watches: no more sign of life comes, although the own connection stands. Told once each time.</summary>
    public Observable<Unit> OnSilence =>
        WebSocketConnected
            .AsUnitObservable()
            .Merge(_webSocketService.OnReceiveRaw.AsUnitObservable())
            .Debounce(Silence)
            .Where(_ => WebSocketConnected.CurrentValue);

    public MotionDataBuilder MotionDataBuilder { get; } = new();
    public MotionDataConsumer MotionDataConsumer { get; } = new();

    /// <summary>Connects to the live's address for those who send, or for those who watch. While a stream runs, this does nothing.</summary>
    public void StartSync(string url)
    {
        if (_sarnetActive.Value)
            return;
        _sarnetActive.Value = true;
        _running = IsViewer ? Receive() : Observable.Interval(SendSpan).Subscribe(_ => SendData());
        _webSocketService.Connect(url, WebSocketService.DataType.Binary, WebSocketService.CustomHeaderType.SarnetMotion);
    }

    public void StopSync()
    {
        if (!_sarnetActive.Value)
            return;
        _webSocketService.Close();
        _running?.Dispose();
        _received.Clear();
        MotionDataBuilder.Clear();
        MotionDataConsumer.Clear();
        _audioPlayerBuffer = 0;
        _sarnetActive.Value = false;
    }

    public void Dispose() => StopSync();

    private void SendData()
    {
        var now = App.Time.UnscaledNow;
        if (!_webSocketService.CanSendMessage || (!MotionDataBuilder.IsDirty && now - _lastSend < ResendThreshold))
            return;
        var packet = new Packet { Version = PacketVersion, DataMap = { [PacketMotionKey] = MotionDataBuilder.Build() } };
        _webSocketService.SendMessage(packet.ToByteArray());
        _lastSend = now;
    }

    private IDisposable Receive() =>
        Disposable.Combine(
            _webSocketService.OnReceiveRaw.Subscribe(ReceiveRawData),
            _nativeEventInputBroadcaster
                .NativeEventInputAudioPlayer.Where(static input => input.EventAction == NativeEventInput.Action.NotifyBuffer)
                .Subscribe(input =>
                    _audioPlayerBuffer = input.Param.AsLong("milliseconds") is >= 0 and var delay ? delay / 1000.0 : _audioPlayerBuffer
                ),
            App.Frame.Each(Stage.Update).Subscribe(_ => TreatReceiveDataQueue())
        );

    private void ReceiveRawData(ReadOnlyMemory<byte> bytes)
    {
        try
        {
            if (Packet.Parser.ParseFrom(bytes.Span).DataMap.TryGetValue(PacketMotionKey, out var motion))
                _received.Enqueue((MotionData.Parser.ParseFrom(motion), App.Time.UnscaledNow));
        }
        catch (InvalidProtocolBufferException)
        {
            // Whatever that was, the next packet tells everything anew.
        }
    }

    private void TreatReceiveDataQueue()
    {
        while (_received.TryPeek(out var next) && App.Time.UnscaledNow - next.Arrival >= _audioPlayerBuffer)
            MotionDataConsumer.Enqueue(_received.Dequeue().Data);
    }
}
