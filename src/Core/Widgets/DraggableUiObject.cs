namespace Tesmira.Core;

/// <summary>Follows the finger that drags it. It is anchored to the middle of its canvas and stays within reach.</summary>
public sealed class DraggableUiObject : Component
{
    /// <summary>How near its pivot may come to the edges: left, top, right, bottom.</summary>
    [Authored]
    private readonly Vector4 _margins = new(15, 100, 15, 50);

    public bool Dragging { get; private set; }

    private Vector2 _start;

    protected override void OnCreate()
    {
        Owner.ShowPointer(PointerShape.Move);
        Owner
            .On(PointerAction.BeginDrag)
            .Subscribe(_ =>
            {
                Dragging = true;
                _start = Owner.Rect.Position;
            })
            .AddTo(this);
        Owner.On(PointerAction.Drag).Subscribe(pointer => Follow(pointer.Position - pointer.PressPosition)).AddTo(this);
        Owner.On(PointerAction.EndDrag).Subscribe(_ => Dragging = false).AddTo(this);
    }

    protected override void OnDisable() => Dragging = false;

    private void Follow(Vector2 pixels)
    {
        var canvas = Owner.GetAbove<Canvas>()!;
        var half = canvas.Owner.Rect.Area.Size / 2;
        var lowest = new Vector2(_margins.X, _margins.W) - half;
        var highest = half - new Vector2(_margins.Z, _margins.Y);
        Owner.Rect.Position = Vector2.Max(lowest, Vector2.Min(_start + pixels / canvas.ScaleFactor, highest));
    }
}
