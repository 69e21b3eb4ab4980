namespace Engine;

/// <summary>Scrolls content that is larger than its window, in the Late stage with order 30. What must run earlier has a lower order.</summary>
public partial class ScrollView : Component
{
    private readonly Listeners<Vector2> _moved = new();
    private IDisposable? _layoutWatch;
    private Vector2 _emittedFraction;

    [Authored]
    public SceneObject Content
    {
        get;
        set
        {
            field = value;
            if (Running)
                EnableCore();
        }
    } = null!;

    [Authored]
    public bool Horizontal { get; set; }

    [Authored]
    public bool Vertical { get; set; } = true;

    [Authored]
    public ScrollEdge Edge { get; set; } = ScrollEdge.Elastic;

    /// <summary>Fraction of the speed that is left after a second; 0 stops at once.</summary>
    [Authored]
    public float Deceleration { get; set; } = 0.135f;

    [Authored]
    public ScrollBar? HorizontalBar
    {
        get;
        set
        {
            ConnectBar(field, null, vertical: false);
            field = value;
            if (Running)
                EnableCore();
        }
    }

    [Authored]
    public ScrollBar? VerticalBar
    {
        get;
        set
        {
            ConnectBar(field, null, vertical: true);
            field = value;
            if (Running)
                EnableCore();
        }
    }

    /// <summary>The scroll position as fractions: 0 is left and bottom, 1 is right and top.</summary>
    public Vector2 Fraction
    {
        get => Content == null ? Vector2.UnitY : new(FractionOf(0), FractionOf(1));
        set
        {
            if (Content == null)
                return;
            App.Ui.LayoutNow();
            for (var axis = 0; axis < 2; axis++)
                if (EndsOf(axis) is var ends && ends.Max > ends.Min)
                    SetPosition(axis, ends.Max - value[axis] * (ends.Max - ends.Min));
            StopScrolling();
            EmitMoved();
        }
    }

    /// <summary>In canvas units per second; zero stops it.</summary>
    public Vector2 Velocity
    {
        get => new(_inertiaX.Velocity, _inertiaY.Velocity);
        set
        {
            _inertiaX.Velocity = value.X;
            _inertiaY.Velocity = value.Y;
            _wheel = default;
            _slide = null;
            Motor.Start(this);
        }
    }

    public bool Dragging { get; private set; }

    /// <summary>Emits <see cref="Fraction"/> after every move.</summary>
    public Observable<Vector2> Moved => _moved;

    /// <summary>The window that the content moves behind.</summary>
    internal SceneObject Window => Content.Parent is { HasRect: true } parent ? parent : Owner;

    internal override void EnableCore()
    {
        // Code may add the view first and set its content later.
        if (Content == null)
            return;
        WatchLayout();
        ConnectBar(HorizontalBar, this, vertical: false);
        ConnectBar(VerticalBar, this, vertical: true);
        _emittedFraction = Fraction;
        UpdateBars();
    }

    internal override void DisableCore()
    {
        _layoutWatch?.Dispose();
        ConnectBar(HorizontalBar, null, vertical: false);
        ConnectBar(VerticalBar, null, vertical: true);
        Dragging = false;
        StopScrolling();
        _slide = null;
        if (Content != null && Edge != ScrollEdge.Free)
            ReturnInside();
    }

    internal void FollowBar(ScrollBar bar) => Fraction = bar.Vertical ? Fraction with { Y = bar.Value } : Fraction with { X = bar.Value };

    private static void ConnectBar(ScrollBar? bar, ScrollView? view, bool vertical)
    {
        if (bar != null)
        {
            bar.View = view;
            bar.Vertical = vertical;
        }
    }

    /// <summary>A finger may have held the content beyond its ends. It won't be seen to spring back.</summary>
    private void ReturnInside()
    {
        for (var axis = 0; axis < 2; axis++)
            if (IsBeyond(axis) && EndsOf(axis) is var (min, max))
                SetPosition(axis, Math.Clamp(Content.Rect.Position[axis], min, max));
    }

    /// <summary>When the content or the window changes its size, the content may lie beyond its ends, and the bars must be updated.</summary>
    private void WatchLayout()
    {
        _layoutWatch?.Dispose();
        _layoutWatch =
            Content == null ? null : Content.Rect.Changed.Merge(Window.Rect.Changed).Subscribe(this, static (_, view) => view.OnLayoutChanged());
    }

    private void OnLayoutChanged()
    {
        UpdateBars();
        if (!Dragging && Edge != ScrollEdge.Free && (IsBeyond(0) || IsBeyond(1)))
            Motor.Start(this);
    }

    private void EmitMoved()
    {
        var fraction = Fraction;
        if (fraction == _emittedFraction)
            return;
        _emittedFraction = fraction;
        UpdateBars();
        _moved.Emit(fraction);
    }

    private void UpdateBars()
    {
        var shown = Window.Rect.Area.Size / Vector2.Max(Vector2.One, Content.Rect.Area.Size);
        if (HorizontalBar != null)
            HorizontalBar.Show(FractionOf(0), shown.X);
        if (VerticalBar != null)
            VerticalBar.Show(FractionOf(1), shown.Y);
    }
}
