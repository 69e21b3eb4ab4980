/*
 * Carries the phase of a SynchronizeCommunicator through a persistent world message. An outgoing
 * phase becomes JSON text, is saved in the message and is announced by OnUpdated; incoming bytes
 * replace the saved text and reach the communicator through OnReceive. Both directions share that
 * one text, so ToBytes returns whatever was written last by either side.
 */
using System.Text;

namespace Tesmira.Worlds;

/// <summary>Sends the synchronized values of mini-game code as part of the world's own phase.</summary>
public sealed class WorldSynchronizedValuePortManager(
    WorldPersistentMessageManager persistentMessageManager,
    SynchronizeCommunicator communicator,
    WorldMatchManager matchManager
)
{
    public const int CommunicatorMessageType = 999;

    public async Task InitializeAsync(LiveGame liveGame, string hostPumloId, CancellationToken token)
    {
        var message = new SynchronizeCommunicatorWorldMessage();
        communicator.PhaseSendFuncForWorld = phase => message.FlushData(Encoding.UTF8.GetString(WorldWire.ToJson(phase)));
        communicator.IsMatchMemberFuncForWorld = pumloId => matchManager.Match.TryGetMemberByPumloId(pumloId, out _);
        await communicator.Initiallize(liveGame, hostPumloId, [], token, isWorldMode: true);
        // Subscribed before the message is registered, because the subject doesn't replay: a
        // Replace that came earlier would only change the saved text. Empty text, which the
        // message holds until its first flush, carries no phase and is dropped.
        message.OnReceive.Where(static json => json != "").Subscribe(communicator.UpdatePhaseExternally).RegisterTo(token);
        persistentMessageManager.Register(CommunicatorMessageType, message);
    }
}

/// <summary>The communicator's phase, as JSON text.</summary>
public sealed class SynchronizeCommunicatorWorldMessage : IWorldPersistentMessage
{
    private readonly Subject<Unit> _onUpdated = new();
    private readonly Subject<string> _onReceive = new();
    private string _savedData = "";

    public Observable<Unit> OnUpdated => _onUpdated;
    public Observable<string> OnReceive => _onReceive;

    public void FlushData(string json)
    {
        _savedData = json;
        _onUpdated.OnNext(default);
    }

    public byte[] ToBytes() => Encoding.UTF8.GetBytes(_savedData);

    public void Replace(byte[] bytes)
    {
        // Emits OnReceive but not OnUpdated, so a received phase isn't announced as a local
        // change.
        _savedData = Encoding.UTF8.GetString(bytes);
        _onReceive.OnNext(_savedData);
    }
}
