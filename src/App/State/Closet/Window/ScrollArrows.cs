namespace Tesmira.Features;

/// <summary>An arrow at each end of a horizontal list, shown while there is more on that side. It scrolls on.</summary>
public sealed class ScrollArrows : Component
{
    /// <summary>The list counts as scrolled to its end when less than this part of the way is left.</summary>
    private const float Tolerance = 0.01f;

    [Authored]
    private readonly ScrollView _list;

    [Authored]
    private readonly Button _backArrow;

    [Authored]
    private readonly Button _forwardArrow;

    protected override void OnStart()
    {
        _backArrow.Clicked.Subscribe(_ => ScrollUtil.TurnHorizontal(_list, forward: false)).AddTo(this);
        _forwardArrow.Clicked.Subscribe(_ => ScrollUtil.TurnHorizontal(_list, forward: true)).AddTo(this);
        _list.Moved.Subscribe(_ => Update()).AddTo(this);
        _list.Owner.Rect.Changed.Merge(_list.Content.Rect.Changed).Subscribe(_ => Update()).AddTo(this);
        Update();
    }

    private void Update()
    {
        var hidesMore = _list.Content.Rect.Area.Width > _list.Owner.Rect.Area.Width;
        _backArrow.Owner.Active = hidesMore && _list.Fraction.X > Tolerance;
        _forwardArrow.Owner.Active = hidesMore && _list.Fraction.X < 1 - Tolerance;
    }
}
