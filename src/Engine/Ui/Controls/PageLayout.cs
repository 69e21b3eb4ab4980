namespace Engine;

/// <summary>Places the pages of a <see cref="Pager"/> side by side, each as long as the window.</summary>
internal sealed class PageLayout : LayoutGroup
{
    private int _axis;
    private float _pitch;

    /// <summary>The first page of an endless pager that stands where its round begins; pages before it follow the last one.</summary>
    private int? _first;

    public int Count => CountParts();

    public static PageLayout On(SceneObject content)
    {
        if (content.Get<PageLayout>() is { } known)
            return known;
        if (content.Get<LayoutGroup>() is { } other)
            other.DestroyNow();
        return content.Add<PageLayout>();
    }

    /// <summary>True when the pages have another size than before.</summary>
    public bool Show(int axis, float pitch, float? at)
    {
        // An endless pager needs its pages from half a round before the window to half a round behind it.
        int? first = at is { } place ? (int)MathF.Floor(place - (Count - 1) / 2f) : null;
        var resized = pitch != _pitch;
        if (!resized && axis == _axis && first == _first)
            return false;
        _axis = axis;
        _pitch = pitch;
        _first = first;
        Owner.Rect.SetOne(axis, ContentSize(axis));
        App.Ui.Layout.Mark(Owner);
        return resized;
    }

    internal override float ContentSize(int axis) => axis == _axis ? Count * _pitch : Owner.Rect.Area.Size[axis];

    private protected override void PlaceChildren(int axis, float inner)
    {
        if (axis != _axis)
            return;
        var index = 0;
        foreach (var child in Owner.Children)
            if (Takes(child))
                Put(child, axis, SlotOf(index++) * _pitch, _pitch);
    }

    private int SlotOf(int index)
    {
        if (_first is not { } first)
            return index;
        var count = Count;
        return first + ((index - first) % count + count) % count;
    }
}
