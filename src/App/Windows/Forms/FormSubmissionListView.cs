namespace Tesmira.Features;

/// <summary>Two pages side by side, under tabs whose highlight follows the swipe.</summary>
public sealed class FormSubmissionListView : Component
{
    private const int OpenPageIndex = 0;
    private const int ExpiredPageIndex = 1;
    private static readonly Color InactiveColor = new(128 / 255f, 128 / 255f, 128 / 255f, 1);

    [Authored]
    private readonly TopBar _header;

    [Authored]
    private readonly Button _openTabButton;

    [Authored]
    private readonly Button _expiredTabButton;

    [Authored]
    private readonly SceneObject _tabBar;

    [Authored]
    private readonly ScrollView _pages;

    [Authored]
    private readonly ScrollView _openList;

    [Authored]
    private readonly ScrollView _expiredList;

    /// <summary>The close button and the back key.</summary>
    public Observable<Unit> OnClickClose => _header.Back;

    public void AddItemView(bool isOpen, SceneObject item) => item.SetParent((isOpen ? _openList : _expiredList).Content, Keep.Local);

    protected override void OnStart()
    {
        var pager = _pages.Owner.Require<Pager>();
        _openTabButton.Clicked.Subscribe(_ => pager.GoTo(OpenPageIndex)).AddTo(this);
        _expiredTabButton.Clicked.Subscribe(_ => pager.GoTo(ExpiredPageIndex)).AddTo(this);
        _pages.Moved.Subscribe(_ => ShowTabs(Math.Clamp(_pages.Fraction.X, 0, 1))).AddTo(this);
        ShowTabs(OpenPageIndex);
    }

    private void ShowTabs(float page)
    {
        // Under the middle of a tab, each of which is half as wide as the window.
        _tabBar.Rect.AnchorMin = new Vector2(0.25f + page / 2, 0);
        _tabBar.Rect.AnchorMax = new Vector2(0.25f + page / 2, 0);
        _openTabButton.Owner.GetBelow<PlainText>()!.Color = page <= 0.5f ? ColorUtil.PellowLightBlue : InactiveColor;
        _expiredTabButton.Owner.GetBelow<PlainText>()!.Color = page <= 0.5f ? InactiveColor : ColorUtil.PellowLightBlue;
    }
}
