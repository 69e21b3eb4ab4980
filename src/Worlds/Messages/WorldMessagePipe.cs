/*
 * Gives senders and receivers typed values in place of byte arrays. A pipe fixes the message type,
 * the recipients and a pair of conversion functions, and leaves transport to the message manager.
 * It can be bound to one member, and the extension methods create pipes for integers, Protobuf
 * messages and JSON records.
 */
using System.Buffers.Binary;

namespace Tesmira.Worlds;

/// <summary>A typed channel over one message type. A message that cannot be read is dropped; the pipe goes on.</summary>
public sealed class WorldMessagePipe<T>(
    WorldMessageManagerBase messageManager,
    WorldMessageSendType sendType,
    int messageType,
    Func<T, byte[]> serialize,
    Func<byte[], T> deserialize
)
{
    public void SendMessage(int senderId, T message) => messageManager.SendMessage(senderId, sendType, messageType, serialize(message));

    public Observable<(int SenderId, T Message)> OnReceiveMessage() => Read(messageManager.OnReceiveMessage(messageType));

    /// <summary>
    /// Filters by sender before converting, so other members' messages are neither parsed nor
    /// logged as unreadable here.
    /// </summary>
    public Observable<T> OnReceiveMessage(int senderId) =>
        Read(messageManager.OnReceiveMessage(messageType).Where(received => received.SenderId == senderId)).Select(static read => read.Message);

    public WorldMessageMemberPipe<T> Bind(int senderId) => new(this, senderId);

    /// <summary>
    /// Conversion runs separately for each subscription. An exception in it is logged and skips
    /// that one message, while the subscription stays alive.
    /// </summary>
    private Observable<(int SenderId, T Message)> Read(Observable<WorldMessageEventArgs> messages) =>
        messages
            .Select(received => (received.SenderId, deserialize(received.Message)))
            .IgnoreOnErrorResume(error => App.Log.Warning($"A world message of type {messageType} is unreadable: {error.Message}"));
}

/// <summary>Sends messages as one member, and receives only that member's.</summary>
public readonly struct WorldMessageMemberPipe<T>(WorldMessagePipe<T> pipe, int senderId)
{
    public void SendMessage(T message) => pipe.SendMessage(senderId, message);

    public Observable<T> OnReceiveMessage() => pipe.OnReceiveMessage(senderId);
}

public static class WorldMessageManagerExtensions
{
    extension(WorldMessageManagerBase manager)
    {
        // For messages whose type alone says enough; the payload is an empty array.
        public void SendMessage(int senderId, WorldMessageSendType sendType, int messageType) =>
            manager.SendMessage(senderId, sendType, messageType, []);

        // The number 258 arrives as the bytes 2, 1, 0, 0. Fewer than four bytes make the reader
        // throw, so the pipe drops such a message.
        public WorldMessagePipe<int> CreateIntPipe(WorldMessageSendType sendType, int messageType) =>
            new(manager, sendType, messageType, BitConverter.GetBytes, static bytes => BinaryPrimitives.ReadInt32LittleEndian(bytes));

        // An empty payload is valid Protobuf and yields a message with default values, not an
        // error.
        public WorldMessagePipe<T> CreateProtobufPipe<T>(WorldMessageSendType sendType, int messageType)
            where T : IMessage<T>, new() =>
            new(manager, sendType, messageType, static message => message.ToByteArray(), new MessageParser<T>(static () => new T()).ParseFrom);

        // A payload of JSON null throws in the conversion, so it is dropped and listeners don't
        // receive null.
        public WorldMessagePipe<T> CreateJsonPipe<T>(WorldMessageSendType sendType, int messageType) =>
            new(manager, sendType, messageType, WorldWire.ToJson, WorldWire.FromJson<T>);
    }
}
