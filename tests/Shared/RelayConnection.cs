using System.Text;
using System.Text.Json;
using Tesmira.LocalServers;

namespace Tesmira.Features;

/// <summary>
/// Joins a device to the others of its game through the servers' real relay, on the stepped clock. Frames travel as text, and arrive a frame
/// later.
/// </summary>
internal sealed class RelayConnection(string user, Func<GameRelay> relay) : IMultiGameRepository
{
    private readonly Subject<MultiGameMessage> _received = new();
    private GamePeer? _peer;

    public Observable<Unit> OnCompleteConnect => Observable.Never<Unit>();
    public Observable<bool> OnCompleteClose => Observable.Never<bool>();
    public Observable<MultiGameMessage> ReceiveMessage => _received;
    public bool CanSend => _peer is not null;

    public void Connect(string url = "")
    {
        _peer = new GamePeer(user, frame => App.Frame.Post(() => Take(frame)));
        relay().Join(_peer);
    }

    public void SendMessage(object message)
    {
        if (_peer is not null)
            relay().Receive(_peer, Encoding.UTF8.GetBytes(JsonSerializer.Serialize(message, MultiGameUtil.Format)));
    }

    public void Close()
    {
        if (_peer is not null)
            relay().Leave(_peer);
        _peer = null;
    }

    private void Take(byte[] frame) => _received.OnNext(JsonSerializer.Deserialize<MultiGameMessage>(frame, MultiGameUtil.Format)!);
}
