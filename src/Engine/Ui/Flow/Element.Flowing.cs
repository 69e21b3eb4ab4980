namespace Engine;

// The connection to the flow layout: what it stores on each element, and how the element reports changes.
public partial class Element
{
    private readonly List<Element> _parts = [];

    // The last measured sizes: when it could choose its width, and when the width was given.
    private (Vector2 Outer, float? Width, Vector2 Size)? _free;
    private (Vector2 Outer, float? Width, Vector2 Size)? _fixed;

    /// <summary>Rectangle in the parent after layout, from its upper left corner with y growing downwards.</summary>
    public Rect Place { get; private set; }

    /// <summary>The element in whose flow it stands; null for one that fills a plain rectangle.</summary>
    internal Element? FlowParent => Owner.Parent is var parent && parent != null ? parent.Get<Element>() : null;

    /// <summary>The element that holds the whole flow.</summary>
    internal Element FlowRoot
    {
        get
        {
            var root = this;
            while (root.FlowParent is { } above)
                root = above;
            return root;
        }
    }

    /// <summary>Whether it or an element below must be laid out again. If so, all elements above are stale too.</summary>
    internal bool Stale { get; private set; } = true;

    /// <summary>The size for which the elements below were placed.</summary>
    internal Vector2 ArrangedSize { get; private set; }

    internal override void EnableCore()
    {
        base.EnableCore();
        Restyle(below: false);
        FlowParent?.Reflow();
    }

    internal override void DisableCore()
    {
        base.DisableCore();
        FlowParent?.Reflow();
    }

    /// <summary>The elements below that are in the flow, or those that float.</summary>
    internal List<Element> PartsOf(bool floating)
    {
        _parts.Clear();
        foreach (var child in Owner.Children)
            if (child.Active && child.Get<Element>() is { Enabled: true, IsDisplayed: true } part && part.Resolved.Floating == floating)
                _parts.Add(part);
        return _parts;
    }

    /// <summary>Size of its own content, such as text, without padding. Null when its content is the elements below.</summary>
    internal virtual Vector2? MeasureContent(Vector2 inner) => null;

    /// <summary>Marks it and everything above.</summary>
    internal void MarkStale()
    {
        for (var element = this; element is not null && !element.Stale; element = element.FlowParent)
        {
            element.Stale = true;
            element._free = null;
            element._fixed = null;
        }
    }

    internal bool TryGetMeasured(Vector2 outer, float? width, out Vector2 size)
    {
        var known = width is null ? _free : _fixed;
        size = known?.Size ?? default;
        return known is { } measured && measured.Outer == outer && measured.Width == width;
    }

    internal void StoreMeasured(Vector2 outer, float? width, Vector2 size)
    {
        if (width is null)
            _free = (outer, width, size);
        else
            _fixed = (outer, width, size);
    }

    internal void MarkArranged(Vector2 size)
    {
        Stale = false;
        ArrangedSize = size;
    }

    /// <summary>Moves it to this rectangle, measured from the upper left corner of the element above.</summary>
    internal void SetPlace(Rect place, float outerHeight)
    {
        var rect = Owner.Rect;
        var move = Resolved.Translate ?? default;
        var scale = Resolved.Scale ?? Vector2.One;
        if (FlowParent is ScrollElement scroll)
            move -= scroll.Offset;
        if (place != Place)
        {
            Place = place;
            ResolveLengths();
        }
        rect.LayOut(0, place.X + move.X, place.Width);
        rect.LayOut(1, outerHeight - place.Y - move.Y - place.Height, place.Height);
        Owner.LocalScale = new Vector3(scale, 1);
    }

    /// <summary>The content or the style changed, so the element may need another rectangle.</summary>
    internal void Reflow()
    {
        if (!HasOwner)
            return;
        MarkStale();
        // While it wasn't displayed it has stayed stale, but those above it haven't.
        FlowParent?.MarkStale();
        if (Running)
            App.Ui.Layout.Invalidate(Owner);
    }
}
