/*
 * Common ground for the message routes: wraps outgoing messages in an envelope and hands incoming
 * ones to listeners. Setup must come first, as it fixes the device's role and starts the
 * subclass's subscription; the subclass then passes each envelope it accepts to the notification
 * method.
 */
namespace Tesmira.Worlds;

/// <summary>
/// Short messages between the devices of a world, by whichever route they come. They are neither numbered nor repeated: what must last is sent as a
/// persistent message.
/// </summary>
public abstract class WorldMessageManagerBase(MultiGameClientService client) : IDisposable
{
    private readonly Subject<WorldMessageEventArgs> _onReceiveAnyMessage = new();
    private readonly Dictionary<int, Subject<WorldMessageEventArgs>> _byType = [];
    /// <summary>
    /// Disposes the previous subscription when a new one is assigned, so a repeated Setup doesn't
    /// deliver messages twice.
    /// </summary>
    private readonly SerialDisposable _receiving = new();

    public Observable<WorldMessageEventArgs> OnReceiveAnyMessage => _onReceiveAnyMessage;

    /// <summary>False while this device is disconnected and receives nothing.</summary>
    public bool IsConnected => client.CanSend;

    protected bool IsOwner { get; private set; }

    protected Observable<MultiGameMessage> GameMessages => client.OnReceiveMessage;

    public void Setup(bool isOwner)
    {
        // Set before receiving starts, because a subclass may choose its subscription by the role.
        IsOwner = isOwner;
        _receiving.Disposable = StartReceiving();
    }

    public void SendMessage(int senderId, WorldMessageSendType sendType, int messageType, byte[] message) =>
        Send(
            new()
            {
                SenderId = senderId,
                SendType = (int)sendType,
                MessageType = messageType,
                Message = ByteString.CopyFrom(message),
            }
        );

    /// <summary>
    /// Creates the type's stream on first request and returns the same one afterwards.
    /// </summary>
    public Observable<WorldMessageEventArgs> OnReceiveMessage(int messageType) =>
        _byType.TryGetValue(messageType, out var stream) ? stream : _byType[messageType] = new();

    public void Dispose()
    {
        // Streams handed out earlier get nothing more, even after another Setup; listeners must
        // request them again.
        _byType.Clear();
        IsOwner = false;
        _receiving.Disposable = null;
    }

    protected static bool IsForAll(Protobuf.WorldMessage envelope) => envelope.SendType == (int)WorldMessageSendType.All;

    protected abstract IDisposable StartReceiving();

    protected abstract void Send(Protobuf.WorldMessage envelope);

    protected void SendAsGameMessage(GameMessageType type, Protobuf.WorldMessage envelope) =>
        client.SendGameMessage(type, WorldWire.ToText(envelope));

    protected void NotifySelf(Protobuf.WorldMessage envelope)
    {
        // All listeners share this one byte array, so none may modify it.
        var message = new WorldMessageEventArgs(envelope.SenderId, envelope.Message.ToByteArray());
        _onReceiveAnyMessage.OnNext(message);
        _byType.GetValueOrDefault(envelope.MessageType)?.OnNext(message);
    }
}
