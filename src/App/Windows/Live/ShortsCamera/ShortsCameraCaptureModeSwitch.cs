/*
 * Turns drags, clicks and wheel steps into a capture mode, published through CaptureMode. The
 * strip stays put while its content moves, and an item is in the middle when the content's
 * position is the negative of the item's X. Activate highlights a mode and then slides to it; Drag
 * highlights the nearest item on the way and leaves the sliding to the end of the drag. The items
 * draw their own highlight and hold no choice of their own.
 */
namespace Tesmira.Features;

/// <summary>A strip of modes to drag or tap; the one in its middle is chosen.</summary>
public sealed class ShortsCameraCaptureModeSwitch : Component
{
    private const float SnapSeconds = 0.3f;

    private readonly ReactiveProperty<ShortsCameraCaptureMode> _captureMode = new();

    /// <summary>Holds the items. It is centred in the strip, and their positions are relative to its centre.</summary>
    [Authored]
    private readonly SceneObject _content;

    [Authored]
    private readonly List<ShortsCameraCaptureModeSwitchItem> _items = [];

    public ReadOnlyReactiveProperty<ShortsCameraCaptureMode> CaptureMode => _captureMode;

    /// <summary>
    /// Highlight goes first, because the snap finds its target through _captureMode.
    /// </summary>
    public void Activate(ShortsCameraCaptureMode mode, bool immediate)
    {
        Highlight(mode, immediate);
        SnapToCurrentCaptureMode(immediate);
    }

    public void SnapToCurrentCaptureMode(bool immediate)
    {
        // An item at X = 120 is in the middle when the content is at -120. First throws if no item
        // has the current mode, so the authored list must cover the modes in use.
        var target = new Vector2(-_items.First(item => item.CaptureMode == _captureMode.Value).X, 0);
        _content.KillTweens();
        if (immediate)
            _content.Rect.Position = target;
        else
            Tween
                .To(() => _content.Rect.Position, position => _content.Rect.Position = position, target, SnapSeconds)
                .With(Ease.OutQuad)
                .BoundTo(_content);
    }

    protected override void OnCreate()
    {
        // A slide still under way would otherwise fight the pointer over the content's position.
        Owner.On(PointerAction.BeginDrag).Subscribe(_ => _content.KillTweens()).AddTo(this);
        Owner.On(PointerAction.Drag).Subscribe(Drag).AddTo(this);
        Owner.On(PointerAction.EndDrag).Subscribe(_ => SnapToCurrentCaptureMode(immediate: false)).AddTo(this);
        Owner.On(PointerAction.Scroll).Subscribe(wheel => ActivateBeside(MathF.Sign(wheel.Delta.X - wheel.Delta.Y))).AddTo(this);
        foreach (var item in _items)
            item.Owner.On(PointerAction.Click).Subscribe(_ => Activate(item.CaptureMode, immediate: false)).AddTo(this);
    }

    /// <summary>
    /// Centres the chosen item at once when the strip appears, for instance after a recording,
    /// during which ShortsCameraPresenter hides it.
    /// </summary>
    protected override void OnEnable() => SnapToCurrentCaptureMode(immediate: true);

    /// <summary>
    /// Moves one item along, and stays on the first or last item when there is none beyond it.
    /// </summary>
    private void ActivateBeside(int step)
    {
        var current = _items.FindIndex(item => item.CaptureMode == _captureMode.Value);
        Activate(_items[Math.Clamp(current + step, 0, _items.Count - 1)].CaptureMode, immediate: false);
    }

    private void Drag(PointerEvent pointer)
    {
        // Converts two screen points and subtracts them, so that the distance is in the strip's
        // own units whatever its scale.
        var distance = Owner.Rect.FromScreen(pointer.Position).X - Owner.Rect.FromScreen(pointer.Position - pointer.Delta).X;
        // With the content at -100, a drag of 30 to the right gives a middle of 70. The clamp
        // keeps it between the end items, and needs _items ordered by rising X: Math.Clamp throws
        // when the lower bound is above the upper.
        var middle = Math.Clamp(-_content.Rect.Position.X - distance, _items[0].X, _items[^1].X);
        _content.Rect.Position = new Vector2(-middle, 0);
        var nearest = _items.MinBy(item => MathF.Abs(item.X - middle))!.CaptureMode;
        if (nearest != _captureMode.Value)
            Highlight(nearest, immediate: false);
    }

    private void Highlight(ShortsCameraCaptureMode mode, bool immediate)
    {
        foreach (var item in _items)
            item.SetActive(item.CaptureMode == mode, immediate);
        // Set after the items, so that subscribers to CaptureMode find the strip already
        // highlighted.
        _captureMode.Value = mode;
    }
}

public sealed class ShortsCameraCaptureModeSwitchItem : Component
{
    private const float FadeSeconds = 0.3f;
    private const float ShadowAlpha = 0.25f;

    [Authored]
    private readonly Image _background;

    [Authored]
    private readonly TextGraphic _text;

    [Authored]
    public ShortsCameraCaptureMode CaptureMode { get; private set; }

    /// <summary>Its distance from the middle of the strip's content.</summary>
    public float X => Owner.Rect.Position.X;

    public void SetActive(bool isActive, bool immediate)
    {
        var (alpha, ink) = isActive ? (1f, Color.Black) : (0f, Color.White);
        // Stops fades left from an earlier change, which would go on overwriting the new colours.
        _background.KillTweens();
        _text.KillTweens();
        _text.ShadowColor = _text.ShadowColor with { A = isActive ? 0 : ShadowAlpha };
        if (immediate)
        {
            _background.Alpha = alpha;
            _text.Color = ink;
            return;
        }
        _background.FadeTo(alpha, FadeSeconds);
        _text.ColorTo(ink, FadeSeconds);
    }
}
