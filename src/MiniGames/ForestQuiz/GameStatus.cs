using System.Text.Json.Serialization;

namespace Tesmira.MiniGames.ZireZarudi;

public sealed record ZireZarudiMember : PartyMember
{
    /// <summary>0 or 1; -1 for none.</summary>
    public int SelectedAnswer { get; set; } = -1;
}

/// <summary>A player's standing; -1 for values that the leaderboard hasn't returned.</summary>
/// <param name="HighScore">The best before this game.</param>
public sealed record ZireZarudiRanking(int HighScore = -1, int NewScore = -1, int Rank = -1, int Registrants = 0)
{
    public bool IsNewRecord => HighScore >= 0 && HighScore < NewScore;
}

public sealed class GameStatus : PartyStatus<ZireZarudiMember>
{
    public const int PhaseGuide = 1;
    public const int PhaseStageStart = 2;
    public const int PhaseSelectAnswer = 3;
    public const int PhaseInExplanation = 4;
    public const int PhaseConfirmAnswer = 5;
    public const int PhaseStageClear = 6;
    public const int PhaseMapAnimation = 7;
    public const int PhaseGameClear = 8;
    public const int PhaseDisplayScore = 9;
    public const int PhaseGameFinish = 10;
    public const int PhaseGameFailure = 11;
    public const int TimerExplain = 30;
    public const int LifeMax = 4;
    public const int StageMax = 5;
    public const int QuestionCountMax = 10;

    public int QuestionId { get; set; }

    /// <summary>The two answers, as they stand on the screen.</summary>
    public string[]? AnswerString { get; set; }

    /// <summary>The judged answer; -1 after a time-out.</summary>
    public int SelectedAnswerIndex { get; set; }

    /// <summary>From 0; 5 is the goal.</summary>
    public int StageCount { get; set; }
    public int LifeCount { get; set; } = LifeMax;
    public bool IsCorrect { get; set; }

    /// <summary>In this stage.</summary>
    public int CorrectAnswerCount { get; set; }

    /// <summary>In this stage, with the wrong ones and the time-outs.</summary>
    public int NumberOfAnswers { get; set; }
    public int Score { get; set; } = -1;

    [JsonPropertyOrder(1)]
    public string? SenderPumloId { get; set; }

    [JsonPropertyOrder(1)]
    public bool IsNewRecordOwner { get; set; }

    public bool IsPerfect() => NumberOfAnswers == QuestionCountMax;

    public bool HasMember(string? pumloId) => GetMemberByPumloId(pumloId) is not null;

    public int CountCorrectAnswers() => CorrectAnswerCount + QuestionCountMax * Math.Min(StageCount, StageMax - 1);

    public void CalculateScore() => Score = Score < 0 ? LifeCount + CountCorrectAnswers() : Score;
}
