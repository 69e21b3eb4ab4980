using Google.Protobuf;
using Nobrin.Tesmira.Sarnet;

namespace Tesmira.Features;

/// <summary>The motion stream of a live: its owner sends it, and viewers see it with the same delay as the live's sound.</summary>
public sealed class SarnetMotionSyncService(WebSocketService webSocketService, AppDataHolder appDataHolder, NativeEventInputBroadcaster host)
    : SarnetSyncService(webSocketService, useCameraMap: false)
{
    private readonly ReactiveProperty<bool> _sarnetActive = new();
    private readonly Dictionary<string, IMessage> _sendPacketAdditionalDataMap = [];
    private readonly Subject<Unit> _onSendPacket = new();
    private readonly Subject<Unit> _receivedAdditionalData = new();
    private readonly Subject<(string Key, ByteString Bytes)> _onReceivePacketAdditionalData = new();
    private int _audioPlayerBufferMilliseconds;

    /// <summary>Whether a live's motion is sent or received, even while the connection is broken.</summary>
    public ReadOnlyReactiveProperty<bool> SarnetActive => _sarnetActive;

    /// <summary>Whether this program was opened to watch somebody's live.</summary>
    public bool IsViewer => ClientRenderingViewerLaunchOption.MatchType(appDataHolder.LaunchOption);

    public override int AudioPlayerBufferMilliseconds => _audioPlayerBufferMilliseconds;
    public int LastReceivedPacketVersion { get; set; }
    public Observable<Unit> OnSendPacket => _onSendPacket;

    /// <summary>Emits when the <see cref="AdditionalTrackConsumer"/> has the values of a new packet.</summary>
    public Observable<Unit> ReceivedAdditionalData => _receivedAdditionalData;

    /// <summary>The data of a packet other than its motion. It isn't delayed.</summary>
    public Observable<(string Key, ByteString Bytes)> OnReceivePacketAdditionalData => _onReceivePacketAdditionalData;

    /// <summary>Puts a message into the next packet, and into that one only.</summary>
    public void SetPacketAdditionalData(string key, IMessage message) => _sendPacketAdditionalDataMap[key] = message;

    /// <summary>Connects to the live's address for its owner, or for viewers. While a stream runs, this does nothing.</summary>
    public void StartSync(string url)
    {
        if (_sarnetActive.Value)
            return;
        _sarnetActive.Value = true;
        Connect(url, WebSocketService.CustomHeaderType.SarnetMotion, IsViewer ? FollowAudioBuffer() : StartSendData());
    }

    /// <returns>Whether a stream ran.</returns>
    public bool StopSync()
    {
        if (!_sarnetActive.Value)
            return false;
        _sarnetActive.Value = false;
        Disconnect();
        _sendPacketAdditionalDataMap.Clear();
        _audioPlayerBufferMilliseconds = 0;
        return true;
    }

    protected override bool HasDataToSend => base.HasDataToSend || _sendPacketAdditionalDataMap.Count > 0;

    protected override void Send(MotionData motionData)
    {
        SendPacket(SarnetUtil.CreateSendData(motionData, _sendPacketAdditionalDataMap));
        _sendPacketAdditionalDataMap.Clear();
        _onSendPacket.OnNext(Unit.Default);
    }

    protected override void Receive(Packet packet)
    {
        foreach (var (key, bytes) in packet.DataMap)
            if (SarnetUtil.IsMotionTrack(key))
                LastReceivedPacketVersion = packet.Version;
            else
                _onReceivePacketAdditionalData.OnNext((key, bytes));
    }

    protected override void TreatMotionData(MotionData motionData)
    {
        if (motionData.AdditionalTrack is not null)
            _receivedAdditionalData.OnNext(Unit.Default);
    }

    private IDisposable FollowAudioBuffer() =>
        host.NativeEventInputAudioPlayer.Subscribe(input =>
        {
            if (
                input.EventAction == NativeEventInput.Action.NotifyBuffer
                && input.Param.AsLong("milliseconds") is >= 0 and <= int.MaxValue and var delay
            )
                _audioPlayerBufferMilliseconds = (int)delay;
        });
}
