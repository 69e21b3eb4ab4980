namespace Tesmira.Features;

public enum Phase
{
    Tap,
    Notice,
    Development,
    Result,
    Undo,
    Disappear,
}

/// <summary>A stage of the reveal. Its children are named after the <see cref="Pattern"/> that they show; others are always shown.</summary>
public sealed class GachaResultGiftPart : Component
{
    [Authored]
    public Phase Phase { get; private set; }

    /// <summary>It shows the result dialog and waits for an answer.</summary>
    [Authored]
    public bool WaitDialog { get; private set; }

    /// <summary>Seconds after which it ends by itself; 0 for never.</summary>
    [Authored]
    public float Timer { get; private set; }

    public Pattern[] Patterns => [.. Owner.Children.Select(PatternOf).OfType<Pattern>()];

    /// <param name="first">The item with which the reveal begins.</param>
    public bool Plays(int item, int first, int count) =>
        Phase switch
        {
            Phase.Tap => item == first,
            Phase.Undo => item < count - 1,
            Phase.Disappear => item == count - 1,
            _ => true,
        };

    public void Show(Pattern pattern)
    {
        foreach (var child in Owner.Children)
            child.Active = (PatternOf(child) ?? pattern) == pattern;
        Owner.Active = true;
    }

    private static Pattern? PatternOf(SceneObject child) => Enum.TryParse<Pattern>(child.Name, out var pattern) ? pattern : null;
}
