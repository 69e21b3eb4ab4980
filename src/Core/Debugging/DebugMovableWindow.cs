namespace Tesmira.Core;

/// <summary>The frame of a debug panel: a window that floats over the app, is dragged by its title bar, folds and closes.</summary>
public sealed class DebugMovableWindow : Component
{
    /// <summary>A drag follows the pointer only up to this distance from the screen's edges, so that the title bar stays within reach.</summary>
    private const float SafetyGuaranteeMovablePixel = 30;

    [Authored]
    private readonly SceneObject _titleBar;

    [Authored]
    private readonly Button _foldButton;

    [Authored]
    private readonly CanvasGroup _body;

    private Vector2 _dragOffset;
    private Vector2 _firstPosition;

    [Authored]
    public Button CloseButton { get; private set; }

    protected override void OnCreate()
    {
        Owner.Rect.SizeDelta = Vector2.Min(
            Owner.Rect.SizeDelta,
            Owner.Parent!.Rect.Area.Size is { Y: > 0 } available ? available : Owner.Rect.SizeDelta
        );
        _firstPosition = Owner.Rect.Position;
        _foldButton.Clicked.Subscribe(_ => ShowContent(!_body.TakesTouches)).AddTo(this);
        _titleBar.On(PointerAction.BeginDrag).Subscribe(pointer => _dragOffset = Owner.Rect.Position - PointOf(pointer.PressPosition)).AddTo(this);
        _titleBar.On(PointerAction.Drag).Subscribe(pointer => Owner.Rect.Position = _dragOffset + PointOf(pointer.Position)).AddTo(this);
    }

    protected override void OnEnable()
    {
        ShowContent(true);
        // The program's window may have become narrower since the panel was dragged.
        if (!Owner.Parent!.Rect.OnScreen().Contains(_titleBar.Rect.OnScreen().Center))
            Owner.Rect.Position = _firstPosition;
    }

    private void ShowContent(bool isVisible)
    {
        _body.Alpha = isVisible ? 1 : 0;
        _body.TakesTouches = isVisible;
    }

    private Vector2 PointOf(Vector2 screenPoint)
    {
        var area = Owner.Parent!.Rect.OnScreen();
        var margin = new Vector2(SafetyGuaranteeMovablePixel);
        return Owner.Parent.Rect.FromScreen(Vector2.Clamp(screenPoint, area.Min + margin, area.Max - margin));
    }
}
