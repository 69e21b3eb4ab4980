using System.Text.Json.Serialization;

namespace Tesmira.MiniGames.ZireZarudi;

/// <param name="Difficulty">From 1 to 6.</param>
public sealed record QuizQuestion(
    int Id,
    string Question,
    [property: JsonPropertyName("correct_answer")] string CorrectAnswer,
    [property: JsonPropertyName("dummy_answer")] string DummyAnswer,
    int Difficulty,
    string Genre = ""
);

/// <summary>Draws questions that get harder from stage to stage, none twice in a game.</summary>
public sealed class QuestionManager(IReadOnlyList<QuizQuestion> questions)
{
    /// <summary>For each stage, the weights of the difficulties from 1 on.</summary>
    private static readonly int[][] DifficultyTables =
    [
        [50, 30, 10, 5, 4, 1],
        [40, 40, 10, 5, 4, 1],
        [10, 10, 40, 20, 10, 10],
        [0, 0, 40, 30, 20, 10],
        [0, 0, 0, 30, 40, 30],
    ];

    private readonly HashSet<int> _asked = [];

    /// <param name="draw">A random number from 0 to 100, which picks a difficulty by weight, beginning with the heaviest.</param>
    public static int Lotto(int stage, float draw)
    {
        var weights = DifficultyTables[stage].Index().Where(static entry => entry.Item > 0).OrderByDescending(static entry => entry.Item).ToList();
        foreach (var (index, weight) in weights)
        {
            draw -= weight;
            if (draw < 0)
                return index + 1;
        }

        return weights[^1].Index + 1;
    }

    public QuizQuestion? GetQuestionById(int id) => questions.FirstOrDefault(question => question.Id == id);

    public string? GetCorrectAnswerString(int id) => GetQuestionById(id)?.CorrectAnswer;

    public bool IsCorrect(int id, string answer) => id >= 0 && GetCorrectAnswerString(id) == answer;

    public void ClearAlreadyAnsweredQuestions() => _asked.Clear();

    /// <summary>When a difficulty is used up, the nearest one steps in.</summary>
    public QuizQuestion GetRandomQuestionByDifficulty(int difficulty)
    {
        if (questions.All(question => _asked.Contains(question.Id)))
            _asked.Clear();
        var nearest = questions
            .Where(question => !_asked.Contains(question.Id))
            .GroupBy(question => Math.Abs(question.Difficulty - difficulty))
            .MinBy(static group => group.Key)!;
        var drawn = nearest.ToList().Draw();
        _asked.Add(drawn.Id);
        return drawn;
    }
}
