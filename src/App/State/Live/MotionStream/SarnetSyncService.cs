using Nobrin.Tesmira.Sarnet;

namespace Tesmira.Features;

/// <summary>A socket for motion: it sends what its builder gathers, and passes received data to its consumer.</summary>
public abstract class SarnetSyncService(WebSocketService webSocketService, bool useCameraMap) : IMotionSyncReceiver, IMotionSyncSender, IDisposable
{
    public const int DefaultSendSpanMilliseconds = 100;

    /// <summary>Without new data, a packet is still sent this often as a keep-alive.</summary>
    public const long ResendThresholdMilliSeconds = 3000;

    private readonly SarnetReceiveMotionQueue<MotionData> _received = new();
    private readonly CompositeDisposable _running = [];
    private long _lastSendTimestamp;

    public MotionDataBuilder MotionDataBuilder { get; } = new(useCameraMap);
    public MotionDataConsumer MotionDataConsumer { get; } = new(useCameraMap);
    public ReadOnlyReactiveProperty<bool> WebSocketConnected => webSocketService.Connected;

    /// <inheritdoc cref="WebSocketService.OnClose"/>
    public Observable<bool> OnClosedWebSocket => webSocketService.OnClose;

    /// <summary>How long received motion is held back.</summary>
    public abstract int AudioPlayerBufferMilliseconds { get; }

    /// <summary>In milliseconds since the program began.</summary>
    public static long Now => (long)(App.Time.UnscaledNow * 1000);

    public AvatarMotionTrackBuilder? GetAvatarMotionTrackBuilder(string pumloId) => MotionDataBuilder.GetOrCreateAvatarMotionTrackBuilder(pumloId);

    /// <summary>Handles one frame of the websocket. An invalid packet is dropped.</summary>
    public void ReceiveRawData(ReadOnlySpan<byte> bytes)
    {
        if (!SarnetUtil.TryParsePacket(bytes, out var packet, out var motionData))
            return;
        if (motionData is not null)
            _received.Enqueue(motionData, Now);
        Receive(packet);
    }

    public void Dispose()
    {
        Disconnect();
        GC.SuppressFinalize(this);
    }

    /// <param name="disposeOnClose">Disposed when the connection is closed.</param>
    protected void Connect(string url, WebSocketService.CustomHeaderType headerType, IDisposable disposeOnClose)
    {
        _running.Add(disposeOnClose);
        webSocketService.OnReceiveRaw.Subscribe(bytes => ReceiveRawData(bytes.Span)).AddTo(_running);
        App.Frame.Each(Stage.Update).Subscribe(_ => TreatReceiveDataQueue()).AddTo(_running);
        webSocketService.Connect(url, WebSocketService.DataType.Binary, headerType);
    }

    /// <summary>Closes the socket, and forgets all that was sent or received, so that nothing of it reaches the next connection.</summary>
    protected void Disconnect()
    {
        _running.Clear();
        webSocketService.Close();
        _received.Clear();
        MotionDataBuilder.Clear();
        MotionDataConsumer.Clear();
    }

    protected IDisposable StartSendData() => Observable.Interval(TimeSpan.FromMilliseconds(DefaultSendSpanMilliseconds)).Subscribe(_ => SendData());

    protected virtual bool HasDataToSend => MotionDataBuilder.IsDirty;

    protected abstract void Send(MotionData motionData);

    protected void SendPacket(byte[] packet) => webSocketService.SendMessage(packet);

    /// <summary>Called for each packet that arrives. Its motion, if any, is still held back.</summary>
    protected virtual void Receive(Packet packet) { }

    /// <summary>Called when motion has been passed to the consumer.</summary>
    protected abstract void TreatMotionData(MotionData motionData);

    private void SendData()
    {
        // On a slow connection, the newest motion waits in the builder; packets in a queue would arrive later and later.
        if (
            !webSocketService.CanSendMessage
            || webSocketService.IsSending
            || (!HasDataToSend && Now - _lastSendTimestamp < ResendThresholdMilliSeconds)
        )
            return;
        _lastSendTimestamp = Now;
        Send(MotionDataBuilder.Build());
    }

    private void TreatReceiveDataQueue()
    {
        while (_received.TryDequeue(Now, AudioPlayerBufferMilliseconds, out var motionData))
        {
            MotionDataConsumer.Enqueue(motionData);
            TreatMotionData(motionData);
        }
    }
}
