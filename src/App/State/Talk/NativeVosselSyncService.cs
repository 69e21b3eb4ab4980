/*
 * Carries switches and loudness both ways over one socket. Outgoing values are serialised into one
 * waiting packet, which a timer started by StartSync sends and empties. Incoming frames are parsed
 * by ReceiveRawData and passed on through two observables. StopSync closes the socket and drops
 * the timer and the receiver, after which StartSync may be called again. A value set while nothing
 * runs waits in the packet for the first tick after the next start.
 */
using Google.Protobuf;
using Nobrin.Tesmira.Sarnet;

namespace Tesmira.Features;

/// <summary>Sends the user's switches and loudness to the other members of a talk, and receives theirs, on the audio channel of its socket.</summary>
public sealed class NativeVosselSyncService(WebSocketService webSocketService) : IDisposable
{
    public const string PacketVosselStateKey = "vosState";
    public const string PacketVosselLoudnessKey = "vosLoudness";
    /// <summary>
    /// However often the setters run, about ten packets leave per second at most: a loudness of 40
    /// and then 55 within one span goes out as 55 alone.
    /// </summary>
    public const int SendSpanMillisecond = 100;
    private readonly ReactiveProperty<bool> _vosselActive = new();
    private readonly Subject<NativeVosselChatterState> _stateReceived = new();
    private readonly Subject<NativeVosselChatterLoudness> _loudnessReceived = new();
    private readonly CompositeDisposable _running = [];

    /// <summary>The packet that is sent at the next tick.</summary>
    private readonly Packet _pending = new();

    public ReadOnlyReactiveProperty<bool> VosselActive => _vosselActive;
    public Observable<NativeVosselChatterState> OnVosselChatterStateReceived => _stateReceived;
    public Observable<NativeVosselChatterLoudness> OnVosselChatterLoudnessReceived => _loudnessReceived;

    /// <summary>Does nothing if it is already running.</summary>
    public void StartSync(string url)
    {
        // VosselEmulator calls this after every successful poll. Without the check, a repeated
        // call would connect again and add a second timer and receiver. A different url has no
        // effect until StopSync.
        if (_vosselActive.Value)
            return;
        _vosselActive.Value = true;
        webSocketService.Connect(url, WebSocketService.DataType.Binary, WebSocketService.CustomHeaderType.SarnetAudio);
        Observable.Interval(TimeSpan.FromMilliseconds(SendSpanMillisecond)).Subscribe(_ => SendData()).AddTo(_running);
        webSocketService.OnReceiveRaw.Subscribe(bytes => ReceiveRawData(bytes.Span)).AddTo(_running);
    }

    public bool StopSync()
    {
        webSocketService.Close();
        // Clear, unlike Dispose, leaves the collection usable, so the next StartSync can add to
        // it.
        _running.Clear();
        _vosselActive.Value = false;
        return true;
    }

    public void Dispose() => StopSync();

    /// <summary>Replaces a value that hasn't been sent yet.</summary>
    public void SetVosselChatterState(NativeVosselChatterState state) =>
        _pending.DataMap[PacketVosselStateKey] = new VosselStateData
        {
            PumloId = state.PumloId,
            IsMicMuted = state.IsMicMuted,
            IsVideoMuted = state.IsVideoMuted,
            IsMiniplayer = state.IsMiniplayer,
        }.ToByteString();

    /// <summary>Replaces a value that hasn't been sent yet.</summary>
    public void SetVosselChatterLoudness(NativeVosselChatterLoudness loudness) =>
        _pending.DataMap[PacketVosselLoudnessKey] = new VosselLoudnessData
        {
            PumloId = loudness.PumloId,
            Percentage = loudness.Percentage,
        }.ToByteString();

    /// <summary>Handles one frame of the websocket. An invalid packet is dropped.</summary>
    public void ReceiveRawData(ReadOnlySpan<byte> bytes)
    {
        try
        {
            // Entries are passed on as they are parsed, so those ahead of a malformed one have
            // already gone out when the exception ends the loop. Unknown keys are skipped.
            foreach (var (key, entry) in Packet.Parser.ParseFrom(bytes).DataMap)
                if (key == PacketVosselStateKey && VosselStateData.Parser.ParseFrom(entry) is var state)
                    _stateReceived.OnNext(new(state.PumloId, state.IsMicMuted, state.IsVideoMuted, state.IsMiniplayer));
                else if (key == PacketVosselLoudnessKey && VosselLoudnessData.Parser.ParseFrom(entry) is var loudness)
                    _loudnessReceived.OnNext(new(loudness.PumloId, (int)loudness.Percentage));
        }
        catch (InvalidProtocolBufferException) { }
    }

    private void SendData()
    {
        if (_pending.DataMap.Count == 0)
            return;
        webSocketService.SendMessage(_pending.ToByteArray());
        // Otherwise the same values would go out again at the next tick. The bytes sent are a
        // copy, so emptying the map doesn't touch them.
        _pending.DataMap.Clear();
    }
}
