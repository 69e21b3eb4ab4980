namespace Engine;

/// <summary>Places the pages of a <see cref="Pager"/> side by side, each as long as the scroll view's window.</summary>
internal sealed class PageLayout : LayoutGroup
{
    private int _axis;
    private float _pitch;

    /// <summary>For an endless pager, the slot where the row of pages begins. The pages rotate through the row as it scrolls.</summary>
    private int? _first;

    public int Count => CountChildren();

    public static PageLayout GetOrAdd(SceneObject content)
    {
        if (content.Get<PageLayout>() is { } known)
            return known;
        if (content.Get<LayoutGroup>() is { } other)
            other.DestroyNow();
        return content.Add<PageLayout>();
    }

    /// <summary>Marks the pages to be laid out again if need be. Returns true when their size has changed.</summary>
    public bool Update(int axis, float pitch, float? pagePosition)
    {
        // In an endless pager, half of the other pages are placed before the visible one, and half after it.
        int? first = pagePosition is { } position ? (int)MathF.Floor(position - (Count - 1) / 2f) : null;
        var resized = pitch != _pitch;
        if (!resized && axis == _axis && first == _first)
            return false;
        _axis = axis;
        _pitch = pitch;
        _first = first;
        Owner.Rect.SetSizeAlong(axis, ContentSize(axis));
        App.Ui.Layout.Invalidate(Owner);
        return resized;
    }

    internal override float ContentSize(int axis) => axis == _axis ? Count * _pitch : Owner.Rect.Area.Size[axis];

    private protected override void PlaceChildren(int axis, float inner)
    {
        if (axis != _axis)
            return;
        var index = 0;
        foreach (var child in Owner.Children)
            if (Includes(child))
                PlaceChild(child, axis, SlotOf(index++) * _pitch, _pitch);
    }

    private int SlotOf(int index)
    {
        if (_first is not { } first)
            return index;
        var count = Count;
        return first + ((index - first) % count + count) % count;
    }
}
