namespace Engine;

/// <summary>
/// The Layout stage. Rectangles and contents report what changed; only their branches are laid out, widths before heights,
/// and an interface at rest costs nothing.
/// </summary>
internal sealed class Layout(AppHost host)
{
    /// <summary>How often layout runs in one frame at most, if subscribers of <see cref="AnchoredRect.Changed"/> change sizes again.</summary>
    private const int MaxRounds = 4;

    /// <summary>When groups are nested and the inner ones are sized by anchors, each level needs a pass.</summary>
    private const int MaxPasses = 16;

    private List<SceneObject> _marked = [];
    private List<SceneObject> _markedNow = [];
    private List<AnchoredRect> _resized = [];
    private List<AnchoredRect> _resizedNow = [];
    private List<AnchoredRect> _changed = [];
    private List<AnchoredRect> _changedNow = [];

    private int _pass;

    /// <summary>The content of the element changed, so that it and the groups around it may need another size.</summary>
    public void Invalidate(SceneObject element) => _marked.Add(element);

    /// <summary>The rectangle may have another size, so that its contents need a new layout.</summary>
    public void NoteSize(AnchoredRect rect) => _resized.Add(rect);

    /// <summary>The rectangle may have moved. <see cref="AnchoredRect.Changed"/> reports it when layout is done.</summary>
    public void NoteChange(AnchoredRect rect) => _changed.Add(rect);

    /// <summary>Runs the Layout stage: computes sizes and positions, then notifies the subscribers of <see cref="AnchoredRect.Changed"/>.</summary>
    public void Run()
    {
        for (var round = 0; round < MaxRounds; round++)
        {
            ComputeRects();
            if (_changed.Count == 0)
                return;
            (_changed, _changedNow) = (_changedNow, _changed);
            foreach (var rect in _changedNow)
                rect.EmitChanged();
            _changedNow.Clear();
        }
    }

    /// <summary>Computes sizes and positions without notifying anybody, for code that measures in the middle of a call.</summary>
    public void ComputeRects()
    {
        foreach (var canvas in host.Scene.Running<Canvas>())
            new CanvasView(canvas).FitToTarget();
        for (var pass = 0; pass < MaxPasses && _marked.Count + _resized.Count > 0; pass++)
        {
            (_resized, _resizedNow) = (_resizedNow, _resized);
            foreach (var rect in _resizedNow)
                rect.UpdateContents();
            _resizedNow.Clear();

            (_marked, _markedNow) = (_markedNow, _marked);
            _pass++;
            foreach (var element in _markedNow)
                if (element.Alive)
                    element.Get<Element>()?.MarkStale();
            foreach (var element in _markedNow)
                Arrange(element);
            _markedNow.Clear();
        }
    }

    /// <summary>Lays out one axis of an element whose own size is settled.</summary>
    public static void ArrangeInside(SceneObject element, int axis)
    {
        if (element.Get<LayoutGroup>() is { Running: true } group)
            group.Place(axis);
        else if (axis == 1 && element.Get<Element>() is { } styled)
            FlowLayout.Arrange(styled, element.Rect.Area.Size);
    }

    private void Arrange(SceneObject marked)
    {
        if (!marked.Alive || !marked.ActiveInScene || !marked.HasRect)
            return;
        var styled = marked.Get<Element>()?.FlowRoot;
        var top = styled == null ? marked : styled.Owner;
        while (LayoutGroup.Includes(top) && top.Parent is { HasRect: true } parent && parent.Get<LayoutGroup>() is { Running: true })
            top = parent;
        if (styled != null && top == styled.Owner)
        {
            FlowLayout.Run(styled);
            return;
        }

        // Several children may have marked the same branch.
        if (top.Rect.LastLayoutPass == _pass)
            return;
        top.Rect.LastLayoutPass = _pass;
        for (var axis = 0; axis < 2; axis++)
        {
            if (top.Get<SizeToContent>() is { } fit && fit.Fits(axis))
                top.Rect.SetSizeAlong(axis, ContentSizes.Content(top, axis));
            ArrangeInside(top, axis);
        }
    }
}
