using Tesmira.MiniGames;
using Tesmira.MiniGames.KatakanaKinshirei;
using Tesmira.MiniGames.OneNightWerewolf;
using Tesmira.MiniGames.ZireZarudi;
using Tesmira.MiniGames.ZoreDuzavuzade;

namespace Tesmira.Desktop;

/// <summary>Steps that play the party games, where chance decides what there is to tap.</summary>
internal static class PartySteps
{
    private const float PhaseTimeoutSeconds = 40;

    private static IPartyGame Game => App.Scene.Get<PartyFrame>()?.Game ?? throw new InvalidOperationException("No party game is on.");

    /// <summary>Waits for this phase or a later one, since most phases pass by themselves.</summary>
    [Step("phase")]
    public static Task Phase(Journey journey, int phase) => UntilAsync(journey, () => Game.Phase >= phase);

    /// <summary>Sets how fast this device's time runs. On the owner's it shortens the game's waits, or holds a short phase.</summary>
    [Step("pace")]
    public static Task Pace(float factor)
    {
        App.Time.Scale = factor;
        return Task.CompletedTask;
    }

    /// <summary>Presses the button next to a player's name.</summary>
    [Step("choose")]
    public static async Task Choose(Journey journey, string nickname)
    {
        var choice = await journey.UntilAsync(() =>
            Stage<PlayerChoice>()
                .First(choice =>
                    choice.Owner.GetAllBelow<TextGraphic>().Any(text => text.Text == nickname)
                    && Pick(choice) is { ActiveInScene: true } pick
                    && pick.Require<Button>().CanInteract
                )
        );
        await TapAsync(journey, Pick(choice));

        static SceneObject Pick(PlayerChoice choice) => choice.Owner.Find("Pick")!;
    }

    /// <summary>For the owner's program: gives the players these roles at nightfall, such as "Werewolf Prophet Bandit".</summary>
    [Step("deal")]
    public static async Task Deal(Journey journey, string roles)
    {
        await UntilAsync(journey, static () => Game.Phase == OneNightWerewolfStatus.PhaseNight);
        foreach (var (player, role) in ((OneNightWerewolfRules)Game).NowStatus.GetPlayers().Zip(roles.Split(' ')))
            player.Role = Enum.Parse<OneNightWerewolfRole>(role);
    }

    /// <summary>Types the word that this user explains.</summary>
    [Step("type-theme")]
    public static Task TypeTheme() => AppDriver.TypeAsync($"It's {((KatakanaKinshireiRules)Game).NowStatus.Theme.InOwnLanguage()}!");

    [Step("story-items")]
    public static async Task StoryItems(Journey journey)
    {
        foreach (var item in Stage<AnswerButton>().Take(((ZoreDuzavuzadeRules)Game).NowStatus.NeedItemCount))
            await TapAsync(journey, item.Owner);
    }

    /// <param name="kind">"right" or "wrong".</param>
    [Step("quiz-answer")]
    public static async Task QuizAnswer(Journey journey, string kind)
    {
        var quiz = (GameRules)Game;
        await UntilAsync(journey, () => quiz.Phase == GameStatus.PhaseInExplanation);
        var isFirstRight = quiz.Questions.IsCorrect(quiz.NowStatus.QuestionId, quiz.NowStatus.AnswerString![0]);
        await TapAsync(journey, Stage<QuizAnswer>().ElementAt(isFirstRight == (kind == "right") ? 0 : 1).Owner);
    }

    /// <summary>Answers correctly until the stage is clear, and hurries through the verdicts.</summary>
    [Step("quiz-stage")]
    public static async Task QuizStage(Journey journey)
    {
        var quiz = (GameRules)Game;
        // A guest's program may not know yet that the previous stage is over.
        await UntilAsync(journey, () => quiz.Phase != GameStatus.PhaseStageClear);
        using var hurry = quiz.Changed.Subscribe(_ => App.Time.Scale = quiz.Phase == GameStatus.PhaseConfirmAnswer ? 5 : 1);
        while (true)
        {
            await UntilAsync(
                journey,
                () => quiz is { Phase: GameStatus.PhaseStageClear } or { Phase: GameStatus.PhaseInExplanation, Me.SelectedAnswer: < 0 }
            );
            if (quiz.Phase == GameStatus.PhaseStageClear)
                return;
            await QuizAnswer(journey, "right");
        }
    }

    private static IEnumerable<T> Stage<T>()
        where T : Component => App.Scene.Roots.SelectMany(static root => root.GetAllBelow<T>());

    private static Task UntilAsync(Journey journey, Func<bool> holds) =>
        journey.UntilAsync(() => holds() ? true : throw new InvalidOperationException($"The game is in phase {Game.Phase}."), PhaseTimeoutSeconds);

    /// <summary>Renames the button for a moment, since several have the same name.</summary>
    private static async Task TapAsync(Journey journey, SceneObject button)
    {
        var name = button.Name;
        button.Name = "Chosen";
        await TouchSteps.Tap(journey, button.Name);
        button.Name = name;
    }
}
