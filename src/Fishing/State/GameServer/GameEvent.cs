using System.Text.Json.Nodes;

namespace Tesmira.Fishing;

/// <summary>An event that every player's game plays in order. The server sends it again until it is acknowledged.</summary>
public sealed class GameEvent(int eventId, GameEventType eventType) : DGSSchema<GameEvent>
{
    public int EventId { get; set; } = eventId;
    public GameEventType EventType { get; set; } = eventType;

    /// <summary>A <see cref="FishCatch"/>, a <see cref="ProgressEventMissionDictionary"/> or the results of a team battle.</summary>
    public JsonNode? Payload { get; set; }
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
