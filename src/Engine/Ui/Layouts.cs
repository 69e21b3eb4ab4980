namespace Engine;

/// <summary>Base of the components that place the children of their object. Inactive children take no space.</summary>
public abstract class LayoutGroup : Component
{
    private protected LayoutGroup() { }

    /// <summary>Left, top, right, bottom.</summary>
    [Authored]
    public Vector4 Padding
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Where children lie in space that is left over; fractions from the upper left.</summary>
    [Authored]
    public Vector2 ChildAlign
    {
        get => throw null!;
        set => throw null!;
    }
}

/// <summary>Children in a row or a column.</summary>
public sealed class LinearLayout : LayoutGroup
{
    [Authored]
    public bool Vertical
    {
        get => throw null!;
        set => throw null!;
    }

    [Authored]
    public float Spacing
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Gives children their preferred size along the line, and grows those that may grow.</summary>
    [Authored]
    public bool SizeChildren
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Gives children the whole width of a column or the whole height of a row.</summary>
    [Authored]
    public bool StretchAcross
    {
        get => throw null!;
        set => throw null!;
    }
}

/// <summary>Children in cells of one size.</summary>
public sealed class GridLayout : LayoutGroup
{
    [Authored]
    public Vector2 CellSize
    {
        get => throw null!;
        set => throw null!;
    }

    [Authored]
    public Vector2 Spacing
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Cells in a row; 0 takes as many as fit.</summary>
    [Authored]
    public int Columns
    {
        get => throw null!;
        set => throw null!;
    }
}

/// <summary>What an element asks of the group above it. A negative size leaves the answer to its content.</summary>
public sealed class LayoutItem : Component
{
    [Authored]
    public float PreferredWidth
    {
        get => throw null!;
        set => throw null!;
    }

    [Authored]
    public float PreferredHeight
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Share of the space that is left over.</summary>
    [Authored]
    public float Grow
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Stays out of the group.</summary>
    [Authored]
    public bool Ignore
    {
        get => throw null!;
        set => throw null!;
    }
}

/// <summary>Makes the element as large as its content.</summary>
public sealed class SizeToContent : Component
{
    [Authored]
    public bool Width
    {
        get => throw null!;
        set => throw null!;
    }

    [Authored]
    public bool Height
    {
        get => throw null!;
        set => throw null!;
    }
}

/// <summary>Keeps width divided by height.</summary>
public sealed class KeepAspect : Component
{
    [Authored]
    public float Ratio
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Covers the parent instead of fitting into it.</summary>
    [Authored]
    public bool Cover
    {
        get => throw null!;
        set => throw null!;
    }
}
