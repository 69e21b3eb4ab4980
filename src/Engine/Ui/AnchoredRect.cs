namespace Engine;

/// <summary>
/// The place of a user interface element: a rectangle tied to its parent's. Anchors and pivot are fractions from the
/// lower left corner; y grows upwards.
/// </summary>
public sealed class AnchoredRect
{
    internal AnchoredRect() { }

    public Vector2 AnchorMin
    {
        get => throw null!;
        set => throw null!;
    }
    public Vector2 AnchorMax
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>The point that <see cref="Position"/> places. Changing it keeps position and size: the rectangle moves.</summary>
    public Vector2 Pivot
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>The pivot's place, seen from the anchors.</summary>
    public Vector2 Position
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>How much larger the rectangle is than the space between its anchors.</summary>
    public Vector2 SizeDelta
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>From the lower left anchor to the lower left corner.</summary>
    public Vector2 OffsetMin
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>From the upper right anchor to the upper right corner.</summary>
    public Vector2 OffsetMax
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>The computed rectangle, seen from the pivot.</summary>
    public Rect Area => throw null!;

    /// <summary>Emits after layout whenever <see cref="Area"/> or its place in the parent changed.</summary>
    public Observable<Unit> Changed => throw null!;

    /// <summary>Sets the size whatever the anchors are.</summary>
    public void SetSize(Vector2 size) => throw null!;

    /// <summary>Lower left, upper left, upper right, lower right.</summary>
    public void GetWorldCorners(Span<Vector3> corners) => throw null!;

    /// <summary>The box around the element in render pixels.</summary>
    public Rect OnScreen() => throw null!;

    /// <summary>A point on the screen as a point of this element, seen from the pivot.</summary>
    public Vector2 FromScreen(Vector2 screenPoint) => throw null!;

    /// <summary>The way back of <see cref="FromScreen"/>.</summary>
    public Vector2 ToScreen(Vector2 point) => throw null!;
}
