/*
 * Shows the items of a category as a scrolling list of rows, each holding several items. A new
 * list arrives through SetPartsSets, which either refreshes the marks on the existing rows or
 * rebuilds them, and may leave a changed list waiting in _items while the rows keep showing
 * _shown. The list asks this class, as its ICellSource, for the number, height and content of
 * rows, and those answers are computed from _shown, _scale and _isShowCellFooter. Init must run
 * first, because it connects the list to this source and prepares new rows.
 */
namespace Tesmira.Features;

/// <summary>The items of one category. Only the rows on screen exist.</summary>
public sealed class ClosetTableView : Component, ICellSource
{
    private const float RestingSpeed = 50;

    private readonly Subject<PartsSet> _onClickPartsSet = new();

    [Authored]
    private readonly CellList _grid;

    [Authored]
    private readonly ClosetCell _closetCellTemplate;

    [Authored]
    private readonly SelectColorView? _selectColorView;

    [Authored]
    private readonly SelectAvatarEmoteCircleView? _selectAvatarEmoteCircleView;

    [Inject]
    private readonly ClosetService _closetService;

    private IReadOnlyList<PartsSet> _items = [];

    /// <summary>The items that the rows show. While the page is off screen this may be older than <see cref="_items"/>.</summary>
    private IReadOnlyList<PartsSet> _shown = [];
    private bool _isShowCellFooter;
    private float _scale = 1;

    public PartsSetCategory Category { get; private set; }
    public SelectAvatarEmoteCircleView? SelectAvatarEmoteCircleView => _selectAvatarEmoteCircleView;
    public Observable<PartsSet> OnClickItemView => _onClickPartsSet;

    /// <summary>
    /// Rounds up so that a last, partly filled row counts: 7 items in 3 columns give (7 + 2) / 3 =
    /// 3 rows, and an empty list gives 0.
    /// </summary>
    int ICellSource.Count => (_shown.Count + Columns - 1) / Columns;

    public void Init(PartsSetCategory category, ClosetIconLoader closetIconLoader)
    {
        Category = category;
        _grid.Source = this;
        // Both numbers are vertical padding, which is why ScaleThatFits takes X and Y off the
        // height. The second leaves room for the colour circles where the page has them.
        _grid.Padding = new Vector2(6, (_closetService.IsTryingOn ? 8 : 34) + (_selectColorView != null ? SelectColorView.Height : 0));
        _grid.Made.Subscribe(cell => InitRow((ClosetCell)cell, closetIconLoader)).AddTo(this);
        // Only a change that leads to another scale causes a reload, and it is posted instead of
        // being run inside the notification.
        _grid.Owner.Rect.Changed.Where(_ => _scale != ScaleThatFits).Subscribe(_ => App.Frame.Post(FitItems)).AddTo(this);
        if (_selectAvatarEmoteCircleView != null)
        {
            _selectAvatarEmoteCircleView.Init(closetIconLoader);
            _selectAvatarEmoteCircleView.SelectedAvatarEmoteEmoteCircleButton.Subscribe(SelectOnly).AddTo(this);
        }

        // Hides the colours while the grid scrolls.
        var scroll = _grid.Owner.Require<ScrollView>();
        // Fires once, 0.1 seconds after the first frame in which no finger drags and the list is
        // slower than RestingSpeed. Each further drag movement makes Switch drop the running wait
        // and begin a new one, so the colours stay hidden until the list has settled.
        var rest = App
            .Frame.Each(Stage.Update)
            .Where(_ => !scroll.Dragging && Math.Abs(scroll.Velocity.Y) < RestingSpeed)
            .Take(1)
            .Delay(TimeSpan.FromSeconds(0.1));
        scroll
            .Moved.Where(_ => scroll.Dragging)
            .Do(_ => ShowColors(false))
            .Select(_ => rest)
            .Switch()
            .Subscribe(_ => ShowColors(HasSelected))
            .AddTo(this);
    }

    /// <summary>Sets the items of the page. Returns how many of them are not blank.</summary>
    /// <param name="reloadClosetCells">Without it, a changed list waits for <see cref="CreateClosetCellsIfNeeded"/>.</param>
    public int SetPartsSets(IReadOnlyList<PartsSet> partsSetListInCategory, bool isShowCellFooter, bool reloadClosetCells)
    {
        // Even when the ids and colour counts are the same, _shown takes the new objects, since
        // their Selected flags may differ. The scroll position is then kept, whereas a reload
        // jumps to the worn item.
        _items = partsSetListInCategory;
        _isShowCellFooter = isShowCellFooter;
        if (!IsListInCategoryChanged(_items))
        {
            _shown = _items;
            UpdateSelected();
        }
        else if (reloadClosetCells)
            ReloadClosetCells(_items);
        if (_selectColorView != null)
            _selectColorView.SetPartsSetListInCategory(_items);
        ShowColors(HasSelected);
        return _items.Count(static item => !item.IsBlank);
    }

    /// <summary>Updates which items are marked as worn, and in which colours.</summary>
    public void UpdateSelected()
    {
        foreach (var row in _grid.Rows.Children)
            if (row.Active)
                row.Require<ClosetCell>().UpdateSelected(_shown, _isShowCellFooter);
    }

    /// <summary>
    /// Compares order, ids and colour counts against what the rows show. A different Selected flag
    /// alone is no change and needs no reload.
    /// </summary>
    public bool IsListInCategoryChanged(IReadOnlyList<PartsSet> newListInCategory) =>
        !newListInCategory.Select(Identity).SequenceEqual(_shown.Select(Identity));

    /// <summary>Shows the list from the row of the worn item on.</summary>
    public void ReloadClosetCells(IReadOnlyList<PartsSet> allDataList)
    {
        _items = allDataList;
        _shown = allDataList;
        // Without a worn item the default entry has index 0, so the list starts at the top. A worn
        // item at index 7 in 3 columns starts it at row 2.
        ReloadFrom(_shown.Index().FirstOrDefault(static entry => entry.Item.Selected).Index);
    }

    public void CreateClosetCellsIfNeeded()
    {
        if (IsListInCategoryChanged(_items))
            ReloadClosetCells(_items);
    }

    float ICellSource.SizeOf(int index) => _scale * ClosetCell.GetCellHeight(_isShowCellFooter);

    Component ICellSource.CellFor(int index, CellList list)
    {
        var row = list.Take(_closetCellTemplate);
        row.SetData(_shown, index * Columns, _scale, _isShowCellFooter);
        return row;
    }

    /// <summary>
    /// Reads _items and not _shown, so the colours follow the newest list even while the rows wait
    /// for theirs.
    /// </summary>
    private bool HasSelected => _items.Any(static item => item.Selected);

    private int Columns => _closetCellTemplate.Columns;

    private float ScaleThatFits
    {
        get
        {
            var list = _grid.Owner.Rect.Area.Size;
            return ClosetCell.ScaleIn(list with { Y = list.Y - _grid.Padding.X - _grid.Padding.Y }, _isShowCellFooter);
        }
    }

    /// <summary>After a change of the window's width, the list still begins with the items that the user had scrolled to.</summary>
    private void FitItems()
    {
        // The posted call may come when the component no longer runs. The first visible row is
        // turned into an item index because ReloadFrom divides by Columns again.
        if (Running)
            ReloadFrom(Math.Max(0, _grid.Visible.First) * Columns);
    }

    private void ReloadFrom(int item)
    {
        // SizeOf and CellFor read _scale, so it has to be set before the reload, and the jump
        // comes last because it relies on the new rows.
        _scale = ScaleThatFits;
        _grid.Reload();
        _grid.JumpTo(item / Columns);
    }

    private static (int, int) Identity(PartsSet item) => (item.Id, item.AvailableColorsCount);

    private void InitRow(ClosetCell row, ClosetIconLoader closetIconLoader)
    {
        row.Init(closetIconLoader, _closetService.GetPicturedColor);
        row.OnClickItemView.Do(_ => ShowColors(true)).Subscribe(_onClickPartsSet.OnNext).AddTo(this);
    }

    private void SelectOnly(int partsSetId)
    {
        // Changes the flags on the shared item objects themselves. Since Identity ignores
        // Selected, SetPartsSets then normally just refreshes the marks, and the list does not
        // jump.
        foreach (var item in _items)
            item.Selected = item.Id == partsSetId;
        SetPartsSets(_items, _isShowCellFooter, reloadClosetCells: true);
    }

    private void ShowColors(bool isShown)
    {
        if (_selectColorView != null)
            _selectColorView.SetColorCirclesActive(isShown);
    }
}
