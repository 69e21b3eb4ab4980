using System.Text.Json.Nodes;
using System.Text.Json.Serialization;

namespace Tesmira.Fishing;

/// <summary>An event that every player's game plays in order. The server sends it again until it is acknowledged.</summary>
public sealed class GameEvent(int eventId, GameEventType eventType) : DGSSchema<GameEvent>
{
    public int EventId { get; set; } = eventId;
    public GameEventType EventType { get; set; } = eventType;

    /// <summary>A <see cref="FishCatch"/>, a <see cref="ProgressEventMissionDictionary"/> or the results of a team battle.</summary>
    public JsonNode? Payload { get; set; }

    /// <summary>Whether this device has played it and told the server so, even if that was lost with the connection.</summary>
    [JsonIgnore]
    public bool IsAcknowledged { get; set; }

    /// <summary>The result of a fight; null for every other event.</summary>
    [JsonIgnore]
    public FishCatch? Catch => field ??= EventType == GameEventType.FishCatch ? FishCatch.GetResponse(Payload) : null;
}

public enum GameEventType
{
    None,
    FirstHalfChangeStart,
    FirstHalfChangeEnd,
    FirstHalfPhaseStart,
    SecondHalfChangeStart,
    SecondHalfChangeEnd,
    SecondHalfPhaseStart,
    BossPhaseChangeStart,
    BossPhaseChangeEnd,
    BossPhaseStart,
    IsekaiPhaseChangeStart,
    IsekaiPhaseChangeEnd,
    IsekaiPhaseStart,
    MissionStart,
    MissionEnd,
    RouletteStart,
    FishCatch,
    TransactionStart,
    TransactionEnd,
    TeamBattleResultStart,
    TeamBattleResultEnd,
}
