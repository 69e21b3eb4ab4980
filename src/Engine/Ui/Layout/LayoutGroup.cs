namespace Engine;

/// <summary>Base of the components that place the children of their object. Inactive children take no space.</summary>
public abstract class LayoutGroup : Component
{
    private protected LayoutGroup() { }

    /// <summary>Left, top, right, bottom.</summary>
    [Authored]
    public Vector4 Padding
    {
        get;
        set => Set(ref field, value);
    }

    /// <summary>Where children lie in space that is left over; fractions from the upper left.</summary>
    [Authored]
    public Vector2 ChildAlign
    {
        get;
        set => Set(ref field, value);
    }

    /// <summary>The size for which the children were placed last.</summary>
    internal Vector2 ArrangedSize { get; private set; }

    internal override void EnableCore() => InvalidateLayout();

    internal override void DisableCore() => InvalidateLayout();

    /// <summary>What the children need along one axis, padding included.</summary>
    internal abstract float ContentSize(int axis);

    /// <summary>Gives the children their size and position along one axis.</summary>
    internal void Place(int axis)
    {
        var size = Owner.Rect.Area.Size;
        ArrangedSize = size;
        PlaceChildren(axis, size[axis] - PaddingAlong(axis));
    }

    private protected abstract void PlaceChildren(int axis, float inner);

    private protected float PaddingAlong(int axis) => axis == 0 ? Padding.X + Padding.Z : Padding.Y + Padding.W;

    /// <summary>Sets the position and size of one child, from the left or the top inside the padding, and lays out what is in it.</summary>
    private protected void PlaceChild(SceneObject child, int axis, float start, float size)
    {
        var min = axis == 0 ? Padding.X + start : ArrangedSize.Y - Padding.Y - start - size;
        child.Rect.LayOut(axis, min, size);
        Layout.ArrangeInside(child, axis);
    }

    /// <summary>True for children that take part in the layout.</summary>
    internal static bool Includes(SceneObject child) =>
        child.Active && child.HasRect && child.Get<LayoutItem>() is not { Running: true, Ignore: true };

    private protected int CountChildren()
    {
        var count = 0;
        foreach (var child in Owner.Children)
            if (Includes(child))
                count++;
        return count;
    }

    private protected void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        InvalidateLayout();
    }

    private void InvalidateLayout()
    {
        if (Running)
            App.Ui.Layout.Invalidate(Owner);
    }
}
