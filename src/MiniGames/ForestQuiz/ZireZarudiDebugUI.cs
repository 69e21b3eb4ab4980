/*
 * Shows developers the pair of answers last passed to SetAnswerText. The pair is held statically,
 * outside the panel, so it can be set while no panel exists.
 */
namespace Tesmira.MiniGames.ZireZarudi;

/// <summary>For developers: the answers of the forest quiz's current question.</summary>
public sealed class ZireZarudiDebugUI : DebugPanel
{
    private static readonly AppLocal<ReactiveProperty<(string Correct, string Incorrect)>> Answers = new(static () => new(("", "")));

    public static void SetAnswerText(string correct, string incorrect) => Answers.Value.Value = (correct, incorrect);

    protected override void Build()
    {
        Title.Text = Text("show_quiz_forest_debug_window");
        var correct = Content.AddText("CorrectAnswerText");
        var incorrect = Content.AddText("IncorrectAnswerText");
        // A reactive property hands its current value to a new subscriber, so a panel built
        // mid-question is filled at once.
        Answers
            .Value.Subscribe(answers =>
            {
                correct.Text = Text("quiz_correct", answers.Correct);
                incorrect.Text = Text("quiz_incorrect", answers.Incorrect);
            })
            .AddTo(this);
    }
}
