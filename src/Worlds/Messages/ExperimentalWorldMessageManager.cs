/*
 * Routes world messages through the owner's device. A member's message travels to the owner as a
 * game command; the owner handles it and, if it is meant for all, adds it to a batch that leaves
 * with the next motion packet. Members unpack that batch and notify their own listeners.
 */
namespace Tesmira.Worlds;

/// <summary>World messages that pass through the owner: members send commands, and messages for all go out in the owner's motion stream.</summary>
public sealed class ExperimentalWorldMessageManager(MultiGameClientService client, SarnetMotionSyncService stream) : WorldMessageManagerBase(client)
{
    public const string WorldAdditionalDataKey = "world";

    /// <summary>
    /// Filled only on the owner, with the messages for all since the last packet: two sent between
    /// packets go out together.
    /// </summary>
    private readonly Protobuf.WorldMessageListData _batch = new();

    protected override IDisposable StartReceiving() =>
        IsOwner
            ? Disposable.Combine(
                // The packet that was sent contained the batch.
                stream.OnSendPacket.Subscribe(_ => _batch.List.Clear()),
                GameMessages
                    .Where(static message => MultiGameUtil.IsGameCommand(message))
                    .Select(static message => WorldWire.FromText(Protobuf.WorldMessage.Parser, message.Game?.Command))
                    .WhereNotNull()
                    .Subscribe(Send),
                Disposable.Create(_batch.List.Clear)
            )
            : stream.OnReceivePacketAdditionalData.Where(static data => data.Key == WorldAdditionalDataKey).Subscribe(data => Receive(data.Bytes));

    protected override void Send(Protobuf.WorldMessage envelope)
    {
        // A member doesn't notify itself here. Its own message for all comes back to it in the
        // owner's stream.
        if (!IsOwner)
        {
            SendAsGameMessage(GameMessageType.Command, envelope);
            return;
        }
        if (IsForAll(envelope))
        {
            _batch.List.Add(envelope);
            stream.SetPacketAdditionalData(WorldAdditionalDataKey, _batch);
        }
        // Reached only on the owner, which handles messages of both kinds, its own and those that
        // members sent.
        NotifySelf(envelope);
    }

    /// <summary>
    /// Bytes that can't be parsed count as an empty list, so a damaged packet notifies nobody.
    /// </summary>
    private void Receive(ByteString bytes)
    {
        foreach (var envelope in WorldWire.TryParse(Protobuf.WorldMessageListData.Parser, bytes.Span)?.List ?? [])
            if (IsForAll(envelope))
                NotifySelf(envelope);
    }
}
