/*
 * Passes a fisherman's casts and reel-ups between devices as JSON. SendPlayerAction stamps an
 * action with the player's id, sends it under RelayKey and queues it, while ListenToActions,
 * started by Initialize, queues those that arrive for the same id. OnUpdate empties the queue in
 * order into Execute, which starts a flight or changes the state.
 */
using System.Text.Json;

namespace Tesmira.Fishing;

// A cast or a reel-up goes to the server and into the fisherman's own queue, so that every device runs the same code for it.
public sealed partial class FishermanBehaviour
{
    private const string RelayKey = "custom_property";
    /// <summary>
    /// Used for writing and reading alike, so the camel-case names match on both sides.
    /// </summary>
    private static readonly JsonSerializerOptions ActionFormat = JsonSerializerOptions.Web;

    private readonly Queue<DGSPlayerAction> _actions = [];
    private int _sendCount;

    [Inject]
    private readonly VodoDedicatedGameService _gameServer;

    /// <summary>
    /// The numbers travel as CommandId, so the order of the names must stay the same on all
    /// devices.
    /// </summary>
    public enum DGSCustomPropertyCommandEnum
    {
        Void,
        PlayerCast,
        PlayerReel,
    }

    public Subject<Unit> OnReelComplete { get; } = new();

    public void SendPlayerReelUpBuoy(bool isMiss, bool toReady) => SendPlayerAction(new() { IsMiss = isMiss, ToReady = toReady });

    public void SendPlayerAction(DGSPlayerAction action)
    {
        if (!_playerManager.IsPlayer)
            return;
        _sendCount++;
        // The third send of "abcdef" gets "abcd:3"; Math.Min keeps an id shorter than four
        // characters from throwing.
        action = action with { PumloId = _pumloId, SendIdForDebug = $"{_pumloId[..Math.Min(4, _pumloId.Length)]}:{_sendCount}" };
        var data = JsonSerializer.SerializeToNode(action, ActionFormat)!.AsObject();
        _gameServer.SendKeyValueParam(
            RelayKey,
            new DGSCustomProperty
            {
                UserId = _pumloId,
                CommandId = (int)action.Command,
                Data = data,
            }
        );
        AddQueue(action);
    }

    public void AddQueue(DGSPlayerAction action) => _actions.Enqueue(action);

    /// <summary>Skips the user's own actions: the server returns them for the viewers, and they have already run here.</summary>
    private void ListenToActions() =>
        _gameServer
            .Messages<DGSCustomProperty>(RelayKey)
            .Where(message => !_isOwn && message.UserId == _pumloId && message.Data is not null)
            .Subscribe(message =>
                AddQueue(message.Data.Deserialize<DGSPlayerAction>(ActionFormat)! with { Command = (DGSCustomPropertyCommandEnum)message.CommandId })
            )
            .AddTo(this);

    private void Execute(DGSPlayerAction action)
    {
        if (action.Command != DGSCustomPropertyCommandEnum.PlayerCast)
            return;
        if (action.IsCast)
        {
            CastingBuoyExec(action);
            return;
        }
        // Without ToReady the state stays, and only OnReelComplete fires. The change isn't forced,
        // so a phase lock can still refuse it.
        if (action.ToReady)
        {
            SetCastingCoolDownTime(Defines.CoolTimeCasting);
            ChangeState(action.IsMiss ? FishermanState.ReelupMiss : FishermanState.Reelup);
        }
        OnReelComplete.OnNext(default);
    }

    /// <summary>A cast to a position, or a reel-up.</summary>
    public sealed record DGSPlayerAction
    {
        public string PumloId { get; init; } = "";
        public DGSCustomPropertyCommandEnum Command { get; init; } = DGSCustomPropertyCommandEnum.PlayerCast;
        public string? SendIdForDebug { get; init; }
        public Place Position { get; init; }
        public bool IsCast { get; init; }
        public bool IsMiss { get; init; }
        public bool ToReady { get; init; }
    }

    public readonly record struct Place(float X, float Y, float Z);
}
