namespace Tesmira.MiniGames.ZireZarudi;

/// <summary>One of the two answers, with the players who choose it.</summary>
public sealed class QuizAnswer : Component
{
    [Authored]
    private readonly TextGraphic _answerText;

    [Authored]
    private readonly SceneObject _right;

    [Authored]
    private readonly SceneObject _wrong;

    [Authored("Chooser")]
    private readonly List<PlayerIcon> _choosers = [];

    private Vector2? _home;

    public Button Button => Owner.Require<Button>();

    /// <param name="choosers">In the order of the players; null for those who haven't chosen this answer.</param>
    public void Show(string text, bool canChoose, IReadOnlyList<Person?> choosers)
    {
        _answerText.Text = text;
        Owner.Require<CanvasGroup>().TakesTouches = canChoose;
        foreach (var (index, icon) in _choosers.Index())
            icon.Show(choosers.ElementAtOrDefault(index));
    }

    public void Reset()
    {
        // A reveal moves the answer to the middle.
        _home ??= Owner.Rect.Position;
        Owner.Rect.Position = _home.Value;
        Owner.Require<CanvasGroup>().Alpha = 1;
        _right.Active = false;
        _wrong.Active = false;
    }

    public Tween Mark(bool isRight)
    {
        var mark = isRight ? _right : _wrong;
        mark.Active = true;
        return mark.Punch(0.3f, 0.2f, swings: 1);
    }
}
