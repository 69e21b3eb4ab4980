namespace Engine;

/// <summary>An element whose children scroll.</summary>
public sealed class ScrollElement : Element
{
    /// <summary>Holds the children; it has the class "content".</summary>
    public Element Content => throw null!;

    /// <summary>How far the content is scrolled, from its upper left corner.</summary>
    public Vector2 Offset
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>The largest <see cref="Offset"/>.</summary>
    public Vector2 Range => throw null!;

    [Authored]
    public ScrollEdge Edge { get; set; }

    [Authored]
    public float Deceleration { get; set; } = 0.135f;

    public Observable<Vector2> Moved => throw null!;
}
