/*
 * Wraps what a game wants to say in the message envelope and hands it to the repository, whose
 * connection events and incoming messages it passes on unchanged. System messages use the typed
 * records, while game messages use anonymous objects whose property names must match the
 * envelope's JSON keys. It keeps no state, so whether a message leaves the device depends on the
 * repository's connection.
 */
namespace Tesmira.Features;

/// <summary>What a game calls to talk to the relay and to the other devices.</summary>
public sealed class MultiGameClientService(IMultiGameRepository repository)
{
    public Observable<Unit> OnCompleteConnect => repository.OnCompleteConnect;
    public Observable<bool> OnCompleteClose => repository.OnCompleteClose;
    public Observable<MultiGameMessage> OnReceiveMessage => repository.ReceiveMessage;
    public bool CanSend => repository.CanSend;

    public void Connect(string url) => repository.Connect(url);

    public void Close() => repository.Close();

    /// <summary>
    /// The type and the filled property of the system message have to agree, because a reader picks
    /// the property by the type.
    /// </summary>
    public void SendSystemMatchRequest(string ownerPumloId, IReadOnlyList<string> memberPumloIds) =>
        SendSystem(MultiGameMessageType.SystemMatchRequest, new(MatchRequest: new(ownerPumloId, memberPumloIds)));

    public void SendSystemMatchMemberUpdateRequest(string matchId, IReadOnlyList<string> memberPumloIds) =>
        SendSystem(MultiGameMessageType.SystemMatchMemberUpdateRequest, new(MatchMemberUpdateRequest: new(matchId, memberPumloIds)));

    public void SendSystemMatchEnd(string matchId) => SendSystem(MultiGameMessageType.SystemMatchEnd, new(MatchEnd: new(matchId)));

    /// <summary>
    /// The payload goes under the key of its type: a snack is sent as game.snack with type
    /// "gameSnack". A type outside these three sends nothing.
    /// </summary>
    public void SendGameMessage(GameMessageType type, object gameMessage)
    {
        if (type == GameMessageType.Phase)
            SendGame(MultiGameMessageType.GamePhase, new { phase = gameMessage });
        else if (type == GameMessageType.Command)
            SendGame(MultiGameMessageType.GameCommand, new { command = gameMessage });
        else if (type == GameMessageType.Snack)
            SendGame(MultiGameMessageType.GameSnack, new { snack = gameMessage });
    }

    private void SendSystem(string type, SystemMessage? system) =>
        repository.SendMessage(new MultiGameMessage(MultiGameMessage.PacketVersion, type, system));

    /// <summary>Game messages are frequent, so they leave out the keys that would be null.</summary>
    private void SendGame(string type, object game) =>
        repository.SendMessage(
            new
            {
                version = MultiGameMessage.PacketVersion,
                type,
                game,
            }
        );
}
