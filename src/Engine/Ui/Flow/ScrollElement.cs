namespace Engine;

/// <summary>An element whose children scroll.</summary>
public sealed class ScrollElement : Element
{
    private ScrollView? _view;

    /// <summary>Holds the children; it has the class "content".</summary>
    public Element Content => FindContent() ?? MakeContent();

    /// <summary>How far the content is scrolled, from its upper left corner.</summary>
    public Vector2 Offset
    {
        get => _view == null ? Vector2.Zero : _view.Offset;
        set
        {
            if (_view != null)
                _view.Offset = value;
        }
    }

    /// <summary>The largest <see cref="Offset"/>.</summary>
    public Vector2 Range => Vector2.Max(Vector2.Zero, Content.Owner.Rect.Area.Size - Owner.Rect.Area.Size);

    [Authored]
    public ScrollEdge Edge
    {
        get;
        set
        {
            field = value;
            Adjust();
        }
    } = ScrollEdge.Elastic;

    [Authored]
    public float Deceleration
    {
        get;
        set
        {
            field = value;
            Adjust();
        }
    } = 0.135f;

    internal override void EnableCore()
    {
        base.EnableCore();
        var content = Content.Owner;
        _view = Owner.Get<ScrollView>() ?? Owner.Add<ScrollView>();
        _view.Content = content;
        Adjust();
    }

    private Element? FindContent()
    {
        foreach (var child in Owner.Children)
            if (child.Get<Element>() is { } element && element.HasClass("content"))
                return element;
        return null;
    }

    /// <summary>Creates the content, and moves the children that were authored directly below into it.</summary>
    private Element MakeContent()
    {
        SceneObject[] children = [.. Owner.Children];
        var content = new SceneObject("Content", Owner).Add<Element>();
        // Anchored by its upper left corner, it keeps its scroll position when the window changes its size.
        var rect = content.Owner.Rect;
        rect.AnchorMin = Vector2.UnitY;
        rect.AnchorMax = Vector2.UnitY;
        rect.Pivot = Vector2.UnitY;
        content.SetClass("content", true);
        foreach (var child in children)
            child.SetParent(content.Owner, Keep.Local);
        return content;
    }

    private void Adjust()
    {
        if (_view != null)
        {
            _view.Edge = Edge;
            _view.Deceleration = Deceleration;
            _view.Horizontal = Resolved.Row == true;
            _view.Vertical = Resolved.Row != true;
        }
    }
}
