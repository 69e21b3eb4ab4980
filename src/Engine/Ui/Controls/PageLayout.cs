namespace Engine;

/// <summary>Places the pages of a <see cref="Pager"/> side by side, each as long as the scroll view's window.</summary>
internal sealed class PageLayout : LayoutGroup
{
    private int _axis;
    private float _pitch;

    /// <summary>For an endless pager, whose pages rotate through their row as it scrolls; null for others.</summary>
    private float? _pagePosition;

    public int Count => CountChildren();

    /// <summary>The slot where the row begins: half of the other pages are placed before the visible one, and half after it.</summary>
    private int First => _pagePosition is { } position ? (int)MathF.Floor(position - (Count - 1) / 2f) : 0;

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
        var first = First;
        _pagePosition = pagePosition;
        var resized = pitch != _pitch;
        if (!resized && axis == _axis && first == First)
            return false;
        _axis = axis;
        _pitch = pitch;
        Owner.Rect.SetSizeAlong(axis, ContentSize(axis));
        App.Ui.Layout.Invalidate(Owner);
        return resized;
    }

    internal override float ContentSize(int axis) => axis == _axis ? Count * _pitch : Owner.Rect.Area.Size[axis];

    private protected override void PlaceChildren(int axis, float inner)
    {
        if (axis != _axis)
            return;
        Owner.Rect.SetSizeAlong(axis, ContentSize(axis)); // pages may have been added
        var first = First;
        var count = Count;
        var index = 0;
        foreach (var child in Owner.Children)
            if (Includes(child))
            {
                var slot = first + ((index++ - first) % count + count) % count;
                PlaceChild(child, axis, slot * _pitch, _pitch);
            }
    }
}
