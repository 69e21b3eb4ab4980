namespace Tesmira.MiniGames.ZireZarudi;

public sealed class ZireZarudiInitializer : MiniGameInitializer<GameManager>;

public sealed class ZireZarudiSanInitializer : MiniGameInitializer<SanGameManager>;

public class GameManager(MultiGameLeaderboardService leaderboard) : PartyManager<GameRules>
{
    public const string RankingKey = "score";

    protected override string StagePrefabPath => "Prefabs/ZireZarudiStage.prefab";

    /// <summary>
    /// A stage takes minutes. The owner is asked as soon as they have answered a question, and the game waits for that: whoever joins watches from the
    /// stage until the next game.
    /// </summary>
    public override bool MustWait(string pumloId) => Game?.AcceptsGuests != true && base.MustWait(pumloId);

    protected override async Task<GameRules> CreateGameAsync(Party party, Roster roster)
    {
        var file = await LoadListAsync<QuestionFile>("TextAssets/QuizQuestions.json");
        return new(
            party,
            new QuestionManager(file.Questions.Filled("questions")),
            RecordAsync,
            static () => App.Scene.Get<CollabRequestDialog>() != null
        );
    }

    private async Task<ZireZarudiRanking> RecordAsync(int score)
    {
        var game = LiveGame.GameId;
        var media = Media.MediaId;
        var registrants = await leaderboard.GetLeaderboardCount(game, media, RankingKey, Lifetime);
        if (registrants < 0 || await leaderboard.GetRankingInfo(game, media, RankingKey, Lifetime) is not { } before)
            return new(NewScore: score);
        var now = before.Score < score ? await leaderboard.UpdateScore(game, media, RankingKey, score, Lifetime) : before;
        // The registrants were counted before this score was recorded, so its rank may be one more than their number.
        return now is null ? new(NewScore: score) : new(before.Score, score, now.Rank, Math.Max(registrants, now.Rank));
    }

    private sealed record QuestionFile(QuizQuestion[]? Questions);
}

/// <summary>The second edition: the first one's questions with another stage prefab, another leaderboard, and gifts for each cleared stage.</summary>
public sealed class SanGameManager(MultiGameLeaderboardService leaderboard) : GameManager(leaderboard)
{
    protected override string StagePrefabPath => "Prefabs/ZireZarudiSanStage.prefab";
    protected override string FirstEdition => "forest_quiz";
}
