namespace Engine;

/// <summary>What the Layout stage writes, and how rectangles report to it.</summary>
public sealed partial class AnchoredRect
{
    private bool _sizeNoted;
    private bool _changeNoted;

    /// <summary>Null while the object is switched off: who listens again after that may have measured it before the next layout.</summary>
    private (Rect Area, Vector2 Position)? _emitted;

    /// <summary>The last pass of <see cref="Layout"/> that laid out the branch below it.</summary>
    internal int LastLayoutPass { get; set; }

    /// <summary>The size that was authored or set by code, not the one that a layout group has given it.</summary>
    internal Vector2 OwnSize { get; private set; }

    /// <summary>For layouts: sets where the near corner lies in the parent, and the size, along one axis. <see cref="OwnSize"/> stays.</summary>
    internal void LayOut(int axis, float corner, float size)
    {
        var outer = ParentSize[axis];
        var min = _anchorMin[axis];
        var max = _anchorMax[axis];
        var position = _position;
        var delta = _sizeDelta;
        delta[axis] = size - outer * (max - min);
        position[axis] = corner + size * _pivot[axis] - outer * (min + (max - min) * _pivot[axis]);
        Write(position, delta);
    }

    /// <summary>Sets the size along one axis and leaves the pivot where it is.</summary>
    internal void SetSizeAlong(int axis, float size)
    {
        var delta = _sizeDelta;
        delta[axis] = size - ParentSize[axis] * (_anchorMax[axis] - _anchorMin[axis]);
        Write(_position, delta);
    }

    /// <summary>Lets the components on the object follow its size.</summary>
    internal void UpdateContents()
    {
        _sizeNoted = false;
        if (!_owner.Alive || !_owner.ActiveInScene)
            return;
        foreach (var component in _owner.GetAll<Component>())
            if (component is KeepAspect aspect)
                aspect.Fit();
            else if (component is LayoutGroup { Running: true } group && group.ArrangedSize != Area.Size)
                App.Ui.Layout.Invalidate(_owner);
            else if (component is Element element && element.ArrangedSize != Area.Size)
                App.Ui.Layout.Invalidate(_owner);
        // A stale rectangle is taken for one that is noted already, so a later change of its parent would not reach its contents.
        UpdateRect();
    }

    /// <summary>Emits <see cref="Changed"/> if the rectangle has changed since it last did.</summary>
    internal void EmitChanged()
    {
        _changeNoted = false;
        if (!_owner.Alive || !_owner.ActiveInScene)
        {
            _emitted = null;
            return;
        }
        var present = (Area, LocalPosition);
        if (present == _emitted)
            return;
        _emitted = present;
        _changed.Emit(Unit.Default);
    }

    private void Write(Vector2 position, Vector2 delta)
    {
        var moved = position != _position;
        var resized = delta != _sizeDelta;
        _position = position;
        _sizeDelta = delta;
        if (resized)
            Resize();
        else if (moved)
            Move();
    }

    private void NoteChange()
    {
        if (_changeNoted)
            return;
        _changeNoted = true;
        App.Ui.Layout.NoteChange(this);
    }

    private void NoteSize()
    {
        NoteChange();
        if (_sizeNoted)
            return;
        _sizeNoted = true;
        App.Ui.Layout.NoteSize(this);
    }

    private void NoteAll()
    {
        NoteSize();
        foreach (var child in _owner.Children)
            if (child.HasRect)
                child.Rect.NoteAll();
    }
}
