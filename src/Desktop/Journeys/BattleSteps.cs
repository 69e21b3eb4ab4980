using Tesmira.Fishing;

namespace Tesmira.Desktop;

/// <summary>Journey steps that fight in a team battle and compare the scores that the users see.</summary>
internal static class BattleSteps
{
    private static string Footer => $"{Score("TextMyTeamScore")} : {Score("TextOpponentTeamScore")}";

    /// <summary>Taps the sea until the fish on the line has taken a hit.</summary>
    [Step("attack")]
    public static async Task Attack(Journey journey, float x, float y)
    {
        await journey.UntilAsync(() => AppDriver.FindVisible("TapAnimator"));
        await AppDriver.TapAsync(Journey.PointAt(x, y));
        await journey.UntilAsync(() => AppDriver.FindVisible("DamageText"));
    }

    /// <summary>Waits until the footer shows the user's team ahead, and saves the score in the picture folder for the other users.</summary>
    [Step("leads")]
    public static async Task Leads(Journey journey)
    {
        var footer = await journey.UntilAsync(() =>
            FishingMenuSteps.Game().Resolve<VodoFooter>().GetScore().CurrentValue is { MyTeamAdvantage: > 0.5f } score
            && Footer == $"{score.MyTeamScore:N0} : {score.OpponentTeamScore:N0}"
                ? Footer
                : throw new InvalidOperationException($"The footer shows {Footer}.")
        );
        await File.WriteAllTextAsync(ScoreFile(journey), footer);
    }

    /// <summary>Waits until the footer shows the saved score, from the leaders' side or from their rivals'.</summary>
    [Step("same-score")]
    public static Task SameScore(Journey journey, string side)
    {
        var figures = File.ReadAllText(ScoreFile(journey)).Split(" : ");
        var expected = string.Join(" : ", side == "rival" ? figures.Reverse() : figures);
        return journey.UntilAsync(() =>
            Footer == expected ? true : throw new InvalidOperationException($"The footer shows {Footer}, not {expected}.")
        );
    }

    /// <summary>Waits until the cut scene of a win or of a loss is playing behind the result.</summary>
    [Step("verdict")]
    public static Task Verdict(Journey journey, string verdict)
    {
        var timelines = FishingMenuSteps.Game().Resolve<StageTimeLines>();
        var expected = verdict == "win" ? timelines.BattleWinTimeline : timelines.BattleLoseTimeline;
        return journey.UntilAsync(() => expected.IsPlaying ? true : throw new InvalidOperationException($"This is no {verdict}."));
    }

    private static string Score(string name) => AppDriver.FindVisible(name).Require<TextGraphic>().Text;

    private static string ScoreFile(Journey journey) => Path.Combine(journey.PictureFolder, "score.txt");
}
