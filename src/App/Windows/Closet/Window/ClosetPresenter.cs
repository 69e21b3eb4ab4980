/*
 * Runs the closet window between its pages and ClosetService. OnStart sets up the tabs, then turns
 * the known items, the mode and the chosen original into a list of copies, which ShowList spreads
 * over the tables. A tap travels from a table through SelectPartsSetOnTable to the service, and
 * the changed textures come back as new marks on the displayed page. The subscriptions in OnStart
 * depend on their order: offers are tried on, the list is shown, the first page opens, and only
 * then does editing begin.
 */
namespace Tesmira.Features;

/// <summary>The closet's window: fills the pages with what the user may wear, and passes taps on to <see cref="ClosetService"/>.</summary>
public sealed class ClosetPresenter : AbstractPresenter
{
    public const int AvailableAvatarLookMaxCapacity = UserAvatarService.AvatarLookMaxForCloset;

    /// <summary>
    /// Shared with the icon loader and emptied in OnDestroy.
    /// </summary>
    private readonly AssetBundleMemoryUnLoader _unLoader = new();
    /// <summary>
    /// Holds just the tabs whose page has a ClosetTableView, so a lookup by category may find
    /// nothing.
    /// </summary>
    private readonly List<ClosetTableView> _tables = [];

    [Authored]
    private readonly ClosetView _closetView;

    [Authored]
    private readonly TabController _tabController;

    [Authored]
    private readonly List<ClosetTab> _tabs = [];

    [Inject]
    private readonly ClosetService _closetService;

    [Inject]
    private readonly ClosetStatus _closetStatus;

    [Inject]
    private readonly ClosetAdjusterService _closetAdjusterService;

    [Inject]
    private readonly LiveClosetStatus _liveClosetStatus;

    [Inject]
    private readonly PartsMasterService _partsMasterService;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly TutorialService _tutorialService;

    [Inject]
    private readonly AvatarService _avatarService;

    [Inject]
    private readonly NetworkImageFileCacheService _images;

    [Inject]
    private readonly IConfiguration _configuration;

    [Inject]
    private readonly AvatarEmoteTutorial _avatarEmoteTutorial;

    [Inject]
    private readonly AvatarEmoteTutorialLauncher _emoteTutorialLauncher;

    [Inject]
    private readonly FormSubmissionService _formSubmissionService;

    [Inject]
    private readonly IScreenService _screenService;

    [Inject]
    private readonly LoadingCover _loadingCover;

    [Inject]
    private readonly FaceAutoAdjustSetting _faceAutoAdjustSetting;

    [Inject]
    private readonly GachaService _gachaService;

    /// <summary>
    /// Stays null if no table brings an emote circle.
    /// </summary>
    private SelectAvatarEmoteCircleView? _emoteCircle;

    private ClosetTableView? DisplayedTable => _tables.Find(table => table.Category == _closetStatus.DisplayedCategory.Value);

    /// <summary>The items that the window may show, as copies with flags of their own; null while the offered items are not known.</summary>
    public static List<PartsSet>? CreateListByMode(IReadOnlyList<PartsSet>? partsSets, ClosetCustomMode mode, Original original)
    {
        // OnStart filters the null out, so the pages keep their former list while a mode is
        // loading.
        if (partsSets is null || mode.IsLoading)
            return null;
        // Offered returns null for items that are not to be shown, and OfType drops these.
        var offered = partsSets.Where(set => ClosetService.Fits(set, original)).Select(set => Offered(set, mode)).OfType<PartsSet>();
        // False sorts before true and the sort is stable, so blanks move to the front and the rest
        // keep their order: A, blank, B becomes blank, A, B.
        List<PartsSet> list = [.. offered.OrderBy(static set => !set.IsBlank)];
        if (mode.AvatarShopOne is { } shop)
            AvatarShopUtil.SortForCloset(list, shop);
        return list;
    }

    public void SelectPartsSetOnTable(PartsSet partsSet)
    {
        // An emote goes into the slot chosen in the circle. Whatever the answer, the item is also
        // passed on to the ordinary selection below.
        if (_emoteCircle != null && _closetService.SelectAvatarEmote(_emoteCircle.NowSelectedAvatarEmoteIndex, partsSet, withAnimation: true))
            _emoteCircle.SetAvatarEmoteCircleActive(true);
        // Has to be read before the selection, which may change the last selected item.
        var previousId = _closetService.LastSelectedPartsSet?.Id;
        _closetService.SelectPartsSetWithCheckRestoration(partsSet);
        // Hair that is already worn stays on.
        _closetStatus.IsPartsSetDirty.Value |= _closetService.HasEdits;
        // Logs an item once while it is tapped repeatedly, and not at all if the selection has
        // left nothing selected.
        if (_closetService.LastSelectedPartsSet is not null && previousId != partsSet.Id)
            _closetService.LogTriedOnByPartsSet(partsSet);
    }

    /// <summary>Tries these items on together; an emote among them plays when the avatar is wearing the rest.</summary>
    public void BatchingTryOn(IEnumerable<IPartsSetIdAndColor>? list)
    {
        // Waits for a single reload, so that later changes of clothes do not play the emote again.
        if (_closetService.SelectAutoTryOnPartsSetList(list) is { IsValid: true } emote)
            _avatarService.LocalAvatarReloaded.Take(1).Subscribe(_ => _closetService.PlaySelectedAvatarEmote(emote)).AddTo(this);
    }

    protected override void OnStart()
    {
        _closetService.IsWindowOpen = true;
        _closetService.PartsSets.Select(static all => all is null).HoldWhile(() => _loadingCover.Hold()).AddTo(this);
        // Must precede the subscriptions to the lists, as ShowList walks through the tables made
        // here.
        SetupTabs(new ClosetIconLoader(_unLoader, _images, _configuration).AddTo(this));
        // Checked anew with each change of mode, because the page for originals is hidden while
        // trying on.
        _closetService.CustomMode.Subscribe(_ => _tabController.SetVisibility(PartsSetCategory.Original, !_closetService.IsTryingOn)).AddTo(this);
        // Each subscription to this runs CreateListByMode for itself and so gets copies of its
        // own. Flags set on one list do not show in another.
        var lists = _closetService
            .PartsSets.CombineLatest(_closetService.CustomMode, _closetService.SelectedOriginal, CreateListByMode)
            .Where(static list => list is not null);

        // Offered items are tried on before the list is shown, so that they are marked as worn there.
        PartsSetCategory? offeredCategory = null;
        // The category is kept in a local variable, because the page can be opened only after
        // ShowList has decided which tabs are visible.
        lists.Take(1).Subscribe(_ => offeredCategory = TryOnOffer()).AddTo(this);
        lists.Subscribe(list => ShowList(list!)).AddTo(this);
        lists
            .Take(1)
            .Subscribe(_ =>
            {
                // A page left at an interruption wins over the category of an offer. If both are
                // null, OpenFirstPage falls back to the displayed category.
                OpenFirstPage(App.UnsavedWork.TakeUp<OpenPage>()?.Category ?? offeredCategory);
                App.UnsavedWork.ReportStep(() => new OpenPage(_closetStatus.DisplayedCategory.Value)).AddTo(this);
            })
            .AddTo(this);
        _closetStatus.DisplayedCategory.Subscribe(_ => ShowCategory()).AddTo(this);
        // While a colour is mixed, it changes with every move of a slider, and the editor covers the icons.
        _closetService
            .SelectedTextures.CombineLatest(_closetStatus.IsHsvUiDisplayed, static (_, isMixing) => isMixing)
            .Where(static isMixing => !isMixing)
            .Subscribe(_ => DisplayedTable?.UpdateSelected())
            .AddTo(this);
        if (_closetService.IsNewUser)
        {
            // Reads the photography phase before the next line ends it. In the other order that
            // phase would no longer set the flag.
            _closetStatus.IsPartsSetDirty.Value = _tutorialService.IsTutorialPhase1 || _tutorialService.IsPhasePhotography;
            _tutorialService.IsPhasePhotography = false;
            _faceAutoAdjustSetting.Enable.Value = true;
        }
        // Last, since edits that go on after a call are unsaved from the start.
        _closetService.PartsSets.Where(static all => all is not null).Take(1).Subscribe(_ => BeginEditing()).AddTo(this);
        StartAdjuster();

        // Not while the user dresses, and prizes whose colours are still to be chosen come first, with a dialog of their own.
        _gachaService
            .HasUndetermined.CombineLatest(
                _closetStatus.DisplayedCategory,
                static (hasUndetermined, category) => !hasUndetermined && category == PartsSetCategory.AvatarEmote
            )
            .DistinctUntilChanged()
            .Subscribe(TeachEmotes)
            .AddTo(this);
    }

    /// <summary>
    /// Undoes what outlives the window: the flags in shared services, the loaded icons, the
    /// adjuster and an emote tutorial that may still be open.
    /// </summary>
    protected override void OnDestroy()
    {
        _closetService.IsWindowOpen = false;
        _formSubmissionService.IsInCloset.Value = false;
        _unLoader.UnloadAll();
        _closetAdjusterService.DeInit();
        _emoteTutorialLauncher.Close();
    }

    /// <summary>
    /// Called only when the condition changes. Leaving the emote page, or a prize with undetermined
    /// colours, gives false and closes the tutorial.
    /// </summary>
    private void TeachEmotes(bool isTime)
    {
        if (!isTime)
            _emoteTutorialLauncher.Close();
        else if (_avatarEmoteTutorial.IsTutorialRequired(_appDataHolder.PumloId))
            _emoteTutorialLauncher.Launch(Owner, _screenService.CurrentScreenName);
    }

    /// <summary>The copy of an item that the window shows; null for one that it does not.</summary>
    private static PartsSet? Offered(PartsSet set, ClosetCustomMode mode) =>
        mode switch
        {
            { GachaOne: { } gacha } => gacha.UpdateAvailableForTryOn(set, out var prize) ? prize : null,
            { AvatarShopOne: { } shop } => shop.UpdateAvailableForTryOn(set, out var sold) ? sold : null,
            _ => set.Acquired ? set.Clone() : null,
        };

    /// <returns>The category to open with, if there is one.</returns>
    private PartsSetCategory? TryOnOffer()
    {
        // The list pattern fails for null and for an empty list alike, which then gives no
        // category. In the shop the first item decides: a list of shoes and a hat opens the shoes.
        // An unknown id gives null too.
        var items = Owner.Require<ClosetOffers>().AutoTryOnList;
        BatchingTryOn(items);
        return _closetService.IsModeAvatarShop && items is [var first, ..]
            ? _partsMasterService.FindPartsSetByIdUnsafe(first.PartsSetId)?.CategoryEnum
            : null;
    }

    private void SetupTabs(ClosetIconLoader icons)
    {
        foreach (var tab in _tabs)
        {
            // A tab without a table is still set up by InitTabItem, but gets no icons and no list.
            if (_tabController.InitTabItem(tab).Get<ClosetTableView>() is not { } table)
                continue;
            table.Init(tab.Category, icons);
            // Drops taps on a page that is merely visible at the side during a swipe.
            table.OnClickItemView.Where(_ => table.Category == _closetStatus.DisplayedCategory.Value).Subscribe(SelectPartsSetOnTable).AddTo(this);
            if (table.SelectAvatarEmoteCircleView != null)
                _emoteCircle = table.SelectAvatarEmoteCircleView;
            _tables.Add(table);
        }
        // Comes after the loop, when each tab has been through InitTabItem.
        _tabController.SetupTabItemsEvent();
        _tabController.SwipeBegan.Subscribe(_ => PrepareNeighbours()).AddTo(this);
    }

    /// <summary>A swipe shows the pages at both sides before one of them is chosen.</summary>
    private void PrepareNeighbours()
    {
        // From page 3 this prepares the pages 2 and 4. A neighbour without a table is passed over.
        var page = _tabController.GetScreenIndex(_closetStatus.DisplayedCategory.Value);
        foreach (var category in new[] { _tabController.GetScreenCategory(page - 1), _tabController.GetScreenCategory(page + 1) })
            _tables.Find(table => table.Category == category)?.CreateClosetCellsIfNeeded();
    }

    private void BeginEditing()
    {
        // The restore point is taken before edits are resumed. Otherwise the resumed edits would
        // be part of it, and going back to it would not remove them.
        _liveClosetStatus.SaveRestorePoint(_closetService);
        // While trying on, ResumeEdits is not called at all, so edits set aside are not mixed with
        // the offered items.
        if (!_closetService.IsTryingOn && _closetService.ResumeEdits())
            _closetStatus.IsPartsSetDirty.Value = true;
        _closetAdjusterService.Init();
    }

    private void OpenFirstPage(PartsSetCategory? preferred = null)
    {
        var category = preferred ?? _closetStatus.DisplayedCategory.Value;
        // Goes to the first page in two cases: while trying on without a preferred category, and
        // when the wanted category has no visible page, which shows as an index below 0.
        if ((_closetService.IsTryingOn && preferred is null) || _tabController.GetScreenIndex(category) < 0)
            category = _tabController.GetScreenCategory(0);
        _tabController.ChangePageImmediate(category);
        _tabController.FocusCategory(category);
    }

    private void ShowList(List<PartsSet> list)
    {
        var displayed = _closetStatus.DisplayedCategory.Value;
        // Marks the worn items before the tables receive them, so that new cells start with the
        // right outline.
        var items = _closetService.UpdateSelected(list);
        _closetService.CloneAvailableColors(items);
        // Read before the loop changes the visibility. If a tab further ahead disappears, the
        // displayed category may move from 4 to 3, and the comparison below notices it.
        var page = _tabController.GetScreenIndex(displayed);
        foreach (var table in _tables)
        {
            // The returned count decides about the tab: a category without items is hidden.
            var count = table.SetPartsSets(
                _closetService.ListInCategoryByMode(items, table.Category),
                _closetService.IsTryingOn,
                table.Category == displayed
            );
            _tabController.SetVisibility(table.Category, count > 0);
        }

        // Another body has other categories, which moves the pages.
        if (page != _tabController.GetScreenIndex(displayed))
            OpenFirstPage();
        // On other pages the circle is left alone.
        if (_emoteCircle != null && displayed == PartsSetCategory.AvatarEmote)
            _emoteCircle.UpdateTable();
        // Looks at the whole list, so a tab can carry a badge while its page is not displayed.
        _tabController.SetNewAcquiredBadges(items.Where(static item => item.NewAcquired).Select(static item => item.CategoryEnum).ToHashSet());
    }

    private void ShowCategory()
    {
        // Cells are made when a page is first needed, and they must exist before the selection can
        // be marked on them.
        DisplayedTable?.CreateClosetCellsIfNeeded();
        DisplayedTable?.UpdateSelected();
        // Lets the first tap on the new page count as a new try-on, even for the item tapped last.
        _closetService.ClearLastSelectedPartsSet();
    }

    /// <summary>
    /// Ties the adjuster to the current target: the button shows only while there is an item to
    /// adjust, and cannot be pressed while the adjuster is open.
    /// </summary>
    private void StartAdjuster()
    {
        var button = _closetView.MagicStickButton;
        var isOpen = _closetStatus.IsAdjusterUiDisplayed;
        var target = _closetAdjusterService.CurrentTargetPartsSet;
        target
            .Subscribe(item =>
            {
                button.Owner.Active = item is not null;
                // Can only close the adjuster, not open it. A change from one item to another
                // leaves it open, a change to none closes it.
                isOpen.Value = item is not null && isOpen.Value;
            })
            .AddTo(this);
        isOpen.Subscribe(open => button.Interactable = !open).AddTo(this);
        _closetView.OnClickMagickStick.Subscribe(_ => isOpen.Value = true).AddTo(this);
    }

    /// <summary>The page on which a call has interrupted the user.</summary>
    private sealed record OpenPage(PartsSetCategory Category);
}
