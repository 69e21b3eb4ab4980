using System.Text.Json.Serialization;

namespace Tesmira.MiniGames.KatakanaKinshirei;

public sealed record KatakanaKinshireiMember : TurnMember
{
    [JsonPropertyOrder(1)]
    public bool IsQuestioner
    {
        get => HasTurn;
        set => HasTurn = value;
    }
}

public sealed class KatakanaKinshireiStatus : TurnStatus<KatakanaKinshireiMember>
{
    public const int PhaseChangeQuestioner = 1;
    public const int PhaseInExplanation = 2;
    public const int PhaseSelectingCorrectAnswer = 3;
    public const int PhaseDisplayResult = 4;
    public const int PhaseDisplayWinner = 5;
    public const int TimerExplain = 300;
    public const int MaxRound = 4;

    /// <summary>The member who guessed right; null after a pass.</summary>
    [JsonPropertyOrder(1)]
    public KatakanaKinshireiMember? Respondent { get; set; }

    /// <summary>Set once the game is decided. In a tie it names only the first; <see cref="TurnStatus{TMember}.GetWinners"/> has them all.</summary>
    [JsonPropertyOrder(1)]
    public KatakanaKinshireiMember? Winner { get; set; }

    /// <summary>The questioner has written the theme, which ended the turn.</summary>
    [JsonPropertyOrder(1)]
    public bool HasSlipped { get; set; }

    public string? GetCurrentQuestionerPumloId() => GetCurrent()?.PumloId;

    /// <summary>If several have the most points, the first of them.</summary>
    public KatakanaKinshireiMember? GetHighestPointMember() => GetPlayers().MaxBy(static member => member.Point);
}
