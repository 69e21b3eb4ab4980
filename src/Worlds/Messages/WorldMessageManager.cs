namespace Tesmira.Worlds;

/// <summary>Sends world messages over the game's relay: as a game command to the owner, as a game "snack" to all.</summary>
public sealed class WorldMessageManager(MultiGameClientService client) : WorldMessageManagerBase(client)
{
    protected override IDisposable StartReceiving() =>
        GameMessages.Subscribe(message =>
        {
            var envelope = WorldWire.FromText(Protobuf.WorldMessage.Parser, message.Game?.Command ?? message.Game?.Snack);
            if (envelope is not null && (IsOwner || IsForAll(envelope)))
                NotifySelf(envelope);
        });

    protected override void Send(Protobuf.WorldMessage envelope)
    {
        var isForOwner = envelope.SendType == (int)WorldMessageSendType.Owner;
        if (!isForOwner || !IsOwner)
            SendAsGameMessage(isForOwner ? GameMessageType.Command : GameMessageType.Snack, envelope);
        if (!isForOwner || IsOwner)
            NotifySelf(envelope);
    }
}
