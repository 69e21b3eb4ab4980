namespace Engine;

/// <summary>Children in a row or a column.</summary>
public sealed class LinearLayout : LayoutGroup
{
    [Authored]
    public bool Vertical
    {
        get;
        set => Set(ref field, value);
    }

    /// <summary>From this width on, a column is a row; 0 for never.</summary>
    [Authored]
    public float RowFrom
    {
        get;
        set => Set(ref field, value);
    }

    [Authored]
    public float Spacing
    {
        get;
        set => Set(ref field, value);
    }

    /// <summary>Gives children their preferred size along the line, and grows those that may grow.</summary>
    [Authored]
    public bool SizeChildren
    {
        get;
        set => Set(ref field, value);
    }

    /// <summary>Gives children the whole width of a column or the whole height of a row.</summary>
    [Authored]
    public bool StretchAcross
    {
        get;
        set => Set(ref field, value);
    }

    private int Along => Vertical && (RowFrom == 0 || Owner.Rect.Area.Width < RowFrom) ? 1 : 0;

    internal override float ContentSize(int axis)
    {
        var sum = 0f;
        var largest = 0f;
        foreach (var child in Owner.Children)
            if (Includes(child))
            {
                var size = WantedBy(child, axis);
                sum = sum + size + Spacing;
                largest = Math.Max(largest, size);
            }
        return PaddingAlong(axis) + (axis == Along ? Math.Max(0, sum - Spacing) : largest);
    }

    private protected override void PlaceChildren(int axis, float inner)
    {
        if (axis == Along)
            PlaceAlong(axis, inner);
        else
            PlaceAcross(axis, inner);
    }

    private void PlaceAcross(int axis, float inner)
    {
        foreach (var child in Owner.Children)
            if (Includes(child))
            {
                var size = StretchAcross ? inner : ContentSizes.OwnOrContent(child, axis);
                PlaceChild(child, axis, (inner - size) * ChildAlign[axis], size);
            }
    }

    private void PlaceAlong(int axis, float inner)
    {
        var line = Measure(axis, inner);
        var start = line.Grow > 0 ? 0 : line.Spare * ChildAlign[axis];
        foreach (var child in Owner.Children)
            if (Includes(child))
            {
                var size = line.SizeOf(child, WantedBy(child, axis));
                PlaceChild(child, axis, start, size);
                start += size + Spacing;
            }
    }

    private float WantedBy(SceneObject child, int axis) =>
        SizeChildren && axis == Along ? ContentSizes.Preferred(child, axis) : ContentSizes.OwnOrContent(child, axis);

    /// <summary>Adds up the sizes that the children want, and finds out how much room is left over or missing.</summary>
    private Line Measure(int axis, float inner)
    {
        var texts = 0f;
        var others = 0f;
        var grow = 0f;
        foreach (var child in Owner.Children)
            if (Includes(child))
            {
                var size = WantedBy(child, axis);
                if (ContentSizes.IsText(child))
                    texts += size;
                else
                    others += size;
                grow += GrowOf(child);
            }
        var spare = inner - texts - others - Spacing * Math.Max(0, CountChildren() - 1);
        if (!SizeChildren)
            return new(spare, 0, 1, 1);
        if (spare >= 0)
            return new(spare, grow, 1, 1);

        // Too little room: texts give way first, since they can wrap or shrink, then everything else.
        var fromTexts = Math.Min(texts, -spare);
        var fromOthers = Math.Min(others, -spare - fromTexts);
        return new(0, 0, texts > 0 ? 1 - fromTexts / texts : 1, others > 0 ? 1 - fromOthers / others : 1);
    }

    private static float GrowOf(SceneObject child) => child.Get<LayoutItem>() is { Running: true } item ? item.Grow : 0;

    private readonly record struct Line(float Spare, float Grow, float Texts, float Others)
    {
        public float SizeOf(SceneObject child, float wanted) =>
            wanted * (ContentSizes.IsText(child) ? Texts : Others) + (Grow > 0 ? Spare * GrowOf(child) / Grow : 0);
    }
}
