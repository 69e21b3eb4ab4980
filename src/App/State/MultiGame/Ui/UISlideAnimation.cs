namespace Tesmira.Features;

/// <summary>The side by which a panel leaves; in the last two it moves along a curve.</summary>
public enum SlidePattern
{
    Right,
    Left,
    Down,
    Up,
    RightDown,
    LeftDown,
}

/// <summary>Slides a panel with a canvas group out of the screen, and back to its position.</summary>
public sealed class UISlideAnimation : Component
{
    [Authored]
    private readonly SlidePattern _slideOutPattern;

    [Authored]
    private readonly float _inDuration = 0.3f;

    [Authored]
    private readonly float _outDuration = 0.3f;

    [Authored]
    private readonly bool _isAppearHide;

    /// <summary>The panel that moves; null when it is this object.</summary>
    [Authored]
    private readonly SceneObject? _rectTransform;

    private float _defaultAlpha = 1;
    private Vector2 _appearPosition;
    private bool _isSetUp;
    private int _slides;

    public bool IsInitialized => Group != null;
    public bool IsUseBezierCurve => _slideOutPattern is SlidePattern.RightDown or SlidePattern.LeftDown;
    public float Right => Rect.SizeDelta.X + Rect.Area.Width;
    public float Left => Rect.SizeDelta.X - 2 * Rect.Area.Width;
    public float Down => Rect.SizeDelta.Y - Rect.Area.Height;
    public float Up => Rect.SizeDelta.Y + Rect.Area.Height;

    private SceneObject Panel => _rectTransform != null ? _rectTransform : Owner;
    private AnchoredRect Rect => Panel.Rect;
    private CanvasGroup? Group => Owner.Get<CanvasGroup>();

    public void SetAppearPosition(Vector2 appearPosition) => _appearPosition = appearPosition;

    public void SetAppearPositionByCurrent() => _appearPosition = Rect.Position;

    public Task Show() => Show(_inDuration);

    public async Task Show(float duration)
    {
        if (Owner.Get<CanvasGroup>() is not { } group)
            return;
        SetUp();
        group.Alpha = _defaultAlpha;
        if (!await SlideAsync(() => Rect.MoveTo(_appearPosition, duration)))
            return;
        group.Interactable = true;
        group.TakesTouches = true;
    }

    public Task Hide(Vector2? targetPos = null) => Hide(_outDuration, targetPos);

    /// <summary>A panel that leaves along a curve ignores the duration and the target.</summary>
    public async Task Hide(float duration, Vector2? targetPos = null)
    {
        if (Owner.Get<CanvasGroup>() is not { } group)
            return;
        SetUp();
        group.TakesTouches = false;
        if (await SlideAsync(() => IsUseBezierCurve ? AlongCurve() : Rect.MoveTo(targetPos ?? GetHidePosition(), duration)))
            group.Alpha = 0;
    }

    public Vector2 GetHidePosition() =>
        _slideOutPattern switch
        {
            _ when !IsInitialized => default,
            SlidePattern.Right => Rect.Position with { X = Right },
            SlidePattern.Left => Rect.Position with { X = Left },
            SlidePattern.Down => Rect.Position with { Y = Down },
            SlidePattern.Up => Rect.Position with { Y = Up },
            _ => Rect.Position,
        };

    protected override void OnCreate() => SetUp();

    protected override void OnStart()
    {
        if (_isAppearHide && _slides == 0)
            Hide(0).Forget();
    }

    /// <summary>Stores the panel's position. Also called by the first slide, which comes before OnCreate if the panel is inactive.</summary>
    private void SetUp()
    {
        if (_isSetUp)
            return;
        _isSetUp = true;
        SetAppearPositionByCurrent();
        if (Owner.Get<CanvasGroup>() is not { } group)
            return;
        _defaultAlpha = group.Alpha;
        if (_isAppearHide)
        {
            group.TakesTouches = false;
            group.Alpha = 0;
        }
    }

    /// <summary>False if a later slide has replaced this one. The later one then decides the final state.</summary>
    private async Task<bool> SlideAsync(Func<Tween> slide)
    {
        var number = ++_slides;
        this.KillTweens();
        await slide().BoundTo(this).Finished(Lifetime);
        return number == _slides;
    }

    private Tween AlongCurve()
    {
        var start = Rect.Position;
        var isRight = _slideOutPattern == SlidePattern.RightDown;
        var bend = start + new Vector2((isRight ? -start.X : start.X) / 3, Rect.Area.Height / 5);
        var end = new Vector2(isRight ? Right : Left, Down);
        return Tween
            .Value(0, 1, _outDuration, time => Rect.Position = Vector2.Lerp(Vector2.Lerp(start, bend, time), Vector2.Lerp(bend, end, time), time))
            .With(Ease.Linear);
    }
}
