/*
 * Builds an icon and a page for each category and keeps the two matched while the user taps icons
 * or swipes pages. InitTabItem has to be called for all categories before SetupTabItemsEvent,
 * which only listens to the icons that exist by then. Both ways of navigating end in
 * FocusCategory, which highlights the icon, resets the pages and publishes the category in
 * ClosetStatus. Page numbers count visible tabs only, so they are looked up anew each time.
 */
namespace Tesmira.Features;

/// <summary>Keeps the strip of categories and the pages below it in step.</summary>
public sealed class TabController : Component, IArrowList
{
    /// <summary>
    /// In the order of the InitTabItem calls, which is also the order of the pages. Hidden tabs
    /// stay in the list.
    /// </summary>
    private readonly List<TabItem> _tabItems = [];

    [Authored]
    private readonly ScrollView _categories;

    /// <summary>On the strip's arrows: something is new in a category to which they lead.</summary>
    [Authored]
    private readonly SceneObject _newBefore;

    [Authored]
    private readonly SceneObject _newBeyond;

    [Authored]
    private readonly Pager _pages;

    [Authored]
    private readonly ObjectTemplate _standardTab;

    [Authored]
    private readonly ObjectTemplate _originalTab;

    [Authored]
    private readonly ObjectTemplate _gestureEmoteTab;

    [Authored]
    private readonly ObjectTemplate _categoryIcon;

    [Inject]
    private readonly Container _container;

    [Inject]
    private readonly ClosetStatus _closetStatus;

    [Inject]
    private readonly Preference _preference;

    SceneObject? IArrowList.ArrowList => _pages.Owner;

    /// <summary>Emits when a finger begins to turn the pages.</summary>
    public Observable<bool> SwipeBegan
    {
        get
        {
            // Moved emits many times during a drag, so only the change from not dragging to
            // dragging is let through. The states false, true, true, false, true emit twice.
            var scroll = _pages.Owner.Require<ScrollView>();
            return scroll.Moved.Select(scroll, static (_, scroll) => scroll.Dragging).DistinctUntilChanged().Where(static dragging => dragging);
        }
    }

    /// <summary>Makes a category's icon and its page, and returns the page.</summary>
    public SceneObject InitTabItem(ClosetTab tab)
    {
        var template = tab.Category switch
        {
            PartsSetCategory.Original => _originalTab,
            PartsSetCategory.AvatarEmote => _gestureEmoteTab,
            _ => _standardTab,
        };
        var page = _container.Instantiate(template, _pages.Owner.Require<ScrollView>().Content);
        var item = _categoryIcon.Create(_categories.Content).Require<TabItem>();
        page.Name = $"{tab.Category}Tab";
        item.Owner.Name = $"{tab.Category}Icon";
        // The item receives the page too, because it hides, shows and resets it together with the
        // icon.
        item.Init(tab, page);
        _tabItems.Add(item);
        return page;
    }

    public void SetupTabItemsEvent()
    {
        FocusCategory(LoadLastSelectedCategory());
        _tabItems.Select(static item => item.OnClick).Merge().Subscribe(Open).AddTo(this);
        // Skipped while the colour sliders are open, since FocusCategory would put the pages back
        // into their initial state and so close them.
        _pages.Changed.Where(_ => !_closetStatus.IsHsvUiDisplayed.Value).Subscribe(page => FocusCategory(GetScreenCategory(page))).AddTo(this);

        // While the sliders or the emote table are open, a swipe must not turn the pages.
        var scroll = _pages.Owner.Require<ScrollView>();
        // When the emote slot is fixed, the table is open all the time, so it must not block
        // swiping there. An open table with a slot that is not fixed does block it, and the
        // sliders do in either case.
        _closetStatus
            .IsHsvUiDisplayed.CombineLatest(
                _closetStatus.IsSelectAvatarEmoteTableDisplayed,
                _closetStatus.IsAvatarEmoteIndexFixed,
                static (hsv, table, isFixed) => !hsv && (!table || isFixed)
            )
            .Subscribe(pages => scroll.Enabled = pages)
            .AddTo(this);
    }

    /// <summary>
    /// A stored text that cannot be read as a category leads to Original.
    /// </summary>
    public PartsSetCategory LoadLastSelectedCategory() =>
        Enum.TryParse<PartsSetCategory>(_preference.GetString(PreferenceKey.LastSelectedCategory), out var category)
            ? category
            : PartsSetCategory.Original;

    public void SaveLastSelectedCategory(PartsSetCategory category) => _preference.SetString(PreferenceKey.LastSelectedCategory, category.ToString());

    /// <summary>
    /// Does not turn the pages; callers do that. For a category without a tab, such as None, all
    /// icons are dimmed, and the category is still published.
    /// </summary>
    public void FocusCategory(PartsSetCategory category)
    {
        _tabItems.ForEach(item => item.SetActive(item.Category == category));
        ScrollUtil.FocusHorizontal(_tabItems.Find(item => item.Category == category)?.Owner, _categories);
        _closetStatus.DisplayedCategory.Value = category;
    }

    /// <summary>
    /// The layout is brought up to date first, because tabs may just have been shown or hidden and
    /// GoTo depends on where the pages lie.
    /// </summary>
    public void ChangePageImmediate(PartsSetCategory category)
    {
        App.Ui.LayoutNow();
        _pages.GoTo(GetScreenIndex(category), animated: false);
    }

    /// <summary>
    /// Hiding a tab moves the ones after it: with three visible tabs, hiding the second turns the
    /// third's page number from 2 into 1.
    /// </summary>
    public void SetVisibility(PartsSetCategory category, bool isVisible) =>
        _tabItems.Find(item => item.Category == category)?.SetActiveView(isVisible);

    public List<TabItem> GetActiveTabItemList() => _tabItems.FindAll(static item => item.Owner.Active);

    /// <summary>-1 for a category that is hidden.</summary>
    public int GetScreenIndex(PartsSetCategory category) => GetActiveTabItemList().FindIndex(item => item.Category == category);

    /// <summary>
    /// A page number outside the visible tabs gives None.
    /// </summary>
    public PartsSetCategory GetScreenCategory(int page) => GetActiveTabItemList().ElementAtOrDefault(page)?.Category ?? PartsSetCategory.None;

    /// <summary>Lights the badges of these categories, and no others.</summary>
    public void SetNewAcquiredBadges(IReadOnlySet<PartsSetCategory> categories) =>
        _tabItems.ForEach(item => item.SetActiveNewAcquiredBadge(categories.Contains(item.Category)));

    protected override void OnLate()
    {
        // From their middle on, the arrows cover the strip.
        _newBefore.Active = _tabItems.Any(item => item.HasNew && item.DotX < _newBefore.Parent!.Rect.OnScreen().Center.X);
        // Compares with the centre of the arrow, the badge's parent. With the arrow's centre at
        // 300, a dot at 320 lights it and one at 300 or less does not. Hidden dots do not count,
        // and the check is repeated because scrolling moves the dots.
        _newBeyond.Active = _tabItems.Any(item => item.HasNew && item.DotX > _newBeyond.Parent!.Rect.OnScreen().Center.X);
    }

    protected override void OnDestroy()
    {
        // The status object is injected and used by other closet classes, so its values are put
        // back here instead of lasting beyond the window.
        _closetStatus.DisplayedCategory.Value = PartsSetCategory.None;
        _closetStatus.IsAdjusterUiDisplayed.Value = false;
        _closetStatus.IsHsvUiDisplayed.Value = false;
        _closetStatus.IsPartsSetDirty.Value = false;
        _closetStatus.IsAvatarEmoteIndexFixed.Value = false;
        _closetStatus.IsSelectAvatarEmoteTableDisplayed.Value = false;
    }

    private void Open(PartsSetCategory category)
    {
        // Focusing first makes the icon and the status respond to the tap at once, without waiting
        // for the pages to turn.
        FocusCategory(category);
        _pages.GoTo(GetScreenIndex(category));
    }
}
