namespace Engine;

/// <summary>What the Layout stage looks through: rectangles note themselves when something about them changes.</summary>
public sealed partial class AnchoredRect
{
    private bool _noted;
    private Rect _toldArea;
    private Vector2 _toldPlace;

    /// <summary>Compares with what was told last; called once for each time the rectangle noted itself.</summary>
    internal RectChange TakeChange()
    {
        _noted = false;
        if (!_owner.ActiveInScene)
            return RectChange.None;
        var (area, place) = (Area, Place);
        var change =
            area.Size != _toldArea.Size ? RectChange.Size
            : area != _toldArea || place != _toldPlace ? RectChange.Place
            : RectChange.None;
        (_toldArea, _toldPlace) = (area, place);
        return change;
    }

    internal void TellChange() => _changed.Emit(Unit.Default);

    private void Note()
    {
        if (_noted)
            return;
        _noted = true;
        App.Ui.Layout.Note(_owner);
    }

    private void NoteAll()
    {
        Note();
        foreach (var child in _owner.Children)
            if (child.HasRect)
                child.Rect.NoteAll();
    }
}

internal enum RectChange
{
    None,
    Place,
    Size,
}
