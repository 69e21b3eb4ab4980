namespace Engine;

/// <summary>
/// The size and position, computed when they are read. All ancestors of an up-to-date rectangle are up to date, so everything
/// below a stale one is stale already, and marking stops there.
/// </summary>
public sealed partial class AnchoredRect
{
    private readonly Listeners<Unit> _changed = new();
    private bool _stale = true;
    private Vector2 _size;
    private Vector2 _localPosition;

    /// <summary>The computed rectangle, seen from the pivot.</summary>
    public Rect Area
    {
        get
        {
            UpdateRect();
            var corner = -_size * _pivot;
            return new Rect(corner.X, corner.Y, _size.X, _size.Y);
        }
    }

    /// <summary>Emits after layout whenever <see cref="Area"/> or its position in the parent changed.</summary>
    public Observable<Unit> Changed => _changed;

    /// <summary>The box around the element in render pixels.</summary>
    public Rect OnScreen()
    {
        var area = Area;
        Span<Vector2> corners = [ToScreen(area.Min), ToScreen(new(area.X, area.Max.Y)), ToScreen(area.Max), ToScreen(new(area.Max.X, area.Y))];
        var min = corners[0];
        var max = corners[0];
        foreach (var corner in corners)
        {
            min = Vector2.Min(min, corner);
            max = Vector2.Max(max, corner);
        }
        return new Rect(min.X, min.Y, max.X - min.X, max.Y - min.Y);
    }

    /// <summary>A point on the screen as a point of this element, seen from the pivot.</summary>
    public Vector2 FromScreen(Vector2 screenPoint) => CanvasView.Of(_owner).RayThrough(screenPoint).IntersectPlaneOf(_owner);

    /// <summary>A box on the screen as a box of this element.</summary>
    public Rect BoxFromScreen(Rect box)
    {
        var min = FromScreen(box.Min);
        var size = FromScreen(box.Max) - min;
        return new Rect(min.X, min.Y, size.X, size.Y);
    }

    /// <summary>The inverse of <see cref="FromScreen"/>.</summary>
    public Vector2 ToScreen(Vector2 point) => CanvasView.Of(_owner).ToScreen(Vector3.Transform(new Vector3(point, 0), _owner.LocalToWorld));

    // What the scene reads and writes

    /// <summary>
    /// The pivot, seen from the parent's pivot: x and y of the owner's <see cref="SceneObject.LocalPosition"/>, which
    /// reads and writes them here.
    /// </summary>
    internal Vector2 LocalPosition
    {
        get
        {
            UpdateRect();
            return _localPosition;
        }
        set => Position += value - LocalPosition;
    }

    /// <summary>
    /// The scene calls it when the object has another parent or sibling index, and when it is switched on or off; for the
    /// parent that it left, the scene calls <see cref="ContentChanged"/>.
    /// </summary>
    internal void OnHierarchyChanged()
    {
        Resize();
        NoteAll();
        _owner.Get<Element>()?.Restyle(below: true);
        ContentChanged();
        if (Parent is { } parent)
            parent.ContentChanged();
    }

    /// <summary>Reports that the element may need another size, because its text or its children have changed.</summary>
    internal void ContentChanged() => App.Ui.Layout.Invalidate(_owner);

    /// <summary>Copies everything authored from another rectangle.</summary>
    internal void CopyFrom(AnchoredRect other)
    {
        _anchorMin = other._anchorMin;
        _anchorMax = other._anchorMax;
        _pivot = other._pivot;
        _position = other._position;
        _sizeDelta = other._sizeDelta;
        OwnSize = other.OwnSize;
        MaxWidth = other.MaxWidth;
        Column = other.Column;
        Resize();
    }

    private AnchoredRect? Parent => _owner.Parent is var parent && parent != null && parent.HasRect ? parent.Rect : null;

    private Vector2 ParentSize => Parent is { } parent ? parent.Area.Size : Vector2.Zero;

    private void UpdateRect()
    {
        if (!_stale)
            return;
        var outer = Parent?.Area ?? default;
        _stale = false;
        _size = outer.Size * (_anchorMax - _anchorMin) + _sizeDelta;
        _size.X = _pivot.X is 0 or 1 ? Fill(_size.X, MaxWidth) : Math.Min(_size.X, MaxWidth);
        _localPosition = LocalPositionIn(outer);
    }

    private Vector2 LocalPositionIn(Rect outer)
    {
        var place = outer.Min + outer.Size * (_anchorMin + (_anchorMax - _anchorMin) * _pivot) + _position;
        if (_anchorMin.X == 1)
            place.X -= Fill(outer.Size.X, Column) / 2;
        return place;
    }

    /// <summary>Returns the limit, or the whole width if only a strip would be left beside it.</summary>
    private static float Fill(float width, float limit) => width > limit * MaxStretch ? limit : width;

    private void Move()
    {
        if (!_stale)
            _localPosition = LocalPositionIn(Parent?.Area ?? default);
        _owner.MarkMoved();
        NoteChange();
    }

    private void Resize()
    {
        if (_stale)
            return;
        _stale = true;
        foreach (var child in _owner.Children)
            if (child.HasRect)
                child.Rect.Resize();
        _owner.MarkMoved();
        NoteSize();
    }
}
