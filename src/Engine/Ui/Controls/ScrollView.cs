namespace Engine;

/// <summary>Moves a content that is larger than its window. It moves late, with order 30: what must come before it listens with a lower one.</summary>
public class ScrollView : Component
{
    [Authored]
    public SceneObject Content { get; set; } = null!;

    [Authored]
    public bool Horizontal { get; set; }

    [Authored]
    public bool Vertical { get; set; } = true;

    [Authored]
    public ScrollEdge Edge { get; set; } = ScrollEdge.Elastic;

    /// <summary>What is left of the speed after a second; 0 stops at once.</summary>
    [Authored]
    public float Deceleration { get; set; } = 0.135f;

    [Authored]
    public ScrollBar? HorizontalBar { get; set; }

    [Authored]
    public ScrollBar? VerticalBar { get; set; }

    /// <summary>Place as fractions: 0 is left and bottom, 1 is right and top.</summary>
    public Vector2 Fraction
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>In canvas units per second; zero stops it.</summary>
    public Vector2 Velocity { get; set; }

    public bool Dragging => throw null!;

    /// <summary>Emits <see cref="Fraction"/> after every move.</summary>
    public Observable<Vector2> Moved => throw null!;
}

public enum ScrollEdge
{
    Free,
    Elastic,
    Clamped,
}

/// <summary>Shows and sets where a scroll view is.</summary>
public sealed class ScrollBar : Control
{
    [Authored]
    public SceneObject Handle { get; set; } = null!;

    /// <summary>0 to 1, with 1 at the top.</summary>
    public float Value
    {
        get => throw null!;
        set => throw null!;
    }
}
