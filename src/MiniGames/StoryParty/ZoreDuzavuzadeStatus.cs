using System.Text.Json.Serialization;

namespace Tesmira.MiniGames.ZoreDuzavuzade;

public sealed record ZoreDuzavuzadeMember : TurnMember
{
    [JsonPropertyOrder(1)]
    public bool IsAnswer
    {
        get => HasTurn;
        set => HasTurn = value;
    }
}

/// <param name="UseItems">The whole selection.</param>
public sealed record ZoreDuzavuzadeInput(int InputType, string? PumloId, int[]? UseItems, bool VoteResult = false)
{
    public const int InputUseItem = 1;
    public const int InputEndAnswer = 2;
    public const int InputVote = 3;
}

public sealed class ZoreDuzavuzadeStatus : TurnStatus<ZoreDuzavuzadeMember>
{
    public const int PhaseGameStart = 1;
    public const int PhaseChangeAnswer = 2;
    public const int PhaseAnswer = 3;
    public const int PhaseVote = 4;
    public const int PhaseDisplayResult = 5;
    public const int PhaseDisplayWinner = 6;
    public const int TimerAnswer = 180;
    public const int TimerVote = 10;
    public const int MaxRound = 3;
    public const int MaxItem = 3;

    private static readonly string[] PhaseNames =
    [
        "開始前メンバー募集中",
        "ゲーム開始演出",
        "出題者変更演出",
        "回答中",
        "投票中",
        "結果表示＆得点計算",
        "ゲーム勝者表示",
    ];

    public int NeedItemCount { get; set; }
    public bool VoteResult { get; set; }
    public int GoodVoteCount { get; set; }
    public int BadVoteCount { get; set; }

    /// <summary>Three, and a fourth when a gift has brought one.</summary>
    public string[]? Items { get; set; }

    /// <summary>Indexes into <see cref="Items"/>.</summary>
    public int[]? UseItem { get; set; }
    public ZoreDuzavuzadeInput? InputCommand { get; set; }

    /// <summary>The users who have voted in this turn. Sent along, so that an owner who returns knows them too.</summary>
    public List<string> Voters { get; set; } = [];

    [JsonPropertyName("MaxQuestionCount")]
    public int MaxQuestionCount => GetMemberCount() * MaxRound;

    [JsonPropertyName("CurrentQuestionCount")]
    public int CurrentQuestionCount => GetTurnNumber();

    [JsonPropertyName("IsEndAllRound")]
    public bool IsEndAllRound => Round > MaxRound;

    /// <summary>The turn of an absent player has ended without a story, so there was nothing to vote on.</summary>
    internal bool IsSkipped => Phase == PhaseDisplayResult && TimerSecond > 0 && UseItem is [] && GoodVoteCount + BadVoteCount == 0;

    public string? GetCurrentAnswerPumloId() => GetCurrent()?.PumloId;

    /// <summary>A tie counts as good, unless nobody has voted.</summary>
    public bool GetVoteResult() => GoodVoteCount > 0 && GoodVoteCount >= BadVoteCount;

    /// <summary>For the developers' tools.</summary>
    public string GetPhaseStatus() => PhaseNames.ElementAtOrDefault(Phase) ?? "不明";
}
