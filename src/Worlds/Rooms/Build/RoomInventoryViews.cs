/*
 * Draws the furniture panel: category tabs, and a list of rows with five pieces each.
 * `RoomFurnitureScroller` is given a category's items and serves its `CellList` with the row
 * count, the row height and the rows; `CellFor` fills a row's item views, which pass the image
 * URLs on to their `RoomIcon`. Clicks and presses come back through the scroller's two
 * observables, with the item that the view holds at that moment. Rows are reused, so `SetData` has
 * to set all that a view shows.
 */
namespace Tesmira.Worlds;

/// <summary>An image from the server. It is fetched only when it is shown, and released when the URL changes.</summary>
public sealed class RoomIcon : Component
{
    [Inject]
    private readonly NetworkImageFileCacheService _imageCache;

    /// <summary>
    /// Stays set after the image has arrived, until the URL changes or the icon is destroyed.
    /// `OnEnable` relies on this to fetch an image only once, however often the icon is hidden and
    /// shown.
    /// </summary>
    private CancellationTokenSource? _loading;

    public string Url
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            Unload();
            // An icon that isn't running starts its load when it is next enabled.
            if (Running)
                OnEnable();
        }
    } = "";

    private TextureImage Image => Owner.Require<TextureImage>();

    protected override void OnEnable()
    {
        if (_loading is null && Url != "")
            LoadAsync(CancellationTokenSourceHelper.Recreate(ref _loading)).Forget();
    }

    protected override void OnDestroy() => CancellationTokenSourceHelper.SafeRelease(ref _loading);

    private void Unload()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _loading);
        Image.Texture = null;
        Image.Enabled = false;
    }

    private async Task LoadAsync(CancellationToken cancel)
    {
        var texture = await _imageCache.WaitForTextureAsync(Url, cancel);
        Image.Texture = texture;
        Image.Enabled = true;
        // The token outlives the load: cancelling it in `Unload` or `OnDestroy` destroys the
        // texture, so nothing else may keep using it.
        cancel.Register(() => texture.Destroy());
    }
}

/// <summary>A tab of the furniture panel.</summary>
public sealed class RoomFurnitureCategory : Component
{
    [Authored]
    private readonly RoomIcon _icon;

    [Authored]
    private readonly SceneObject _badge;

    [Authored]
    private readonly SceneObject _light;

    /// <summary>
    /// Null until `Initialize` has run, so `Group` can't be read before that.
    /// </summary>
    public RoomFurnitureCategoryModel Model { get; private set; } = null!;
    public RoomFurnitureCategoryGroup Group => Model.CategoryGroup;
    public IReadOnlyList<RoomFurnitureInventoryItemModel> Items { get; private set; } = [];
    public Observable<Unit> Clicked => Owner.Require<Button>().Clicked;

    public void Initialize(RoomFurnitureCategoryModel model, IReadOnlyList<RoomFurnitureInventoryItemModel> items)
    {
        Model = model;
        Items = items;
        Owner.Name = $"Category{model.CategoryId}";
        _icon.Url = model.IconUrl;
    }

    public void Show(bool isSelected, bool isNew)
    {
        _icon.Owner.Require<Graphic>().Alpha = isSelected ? 1 : 0.5f;
        _light.Active = isSelected;
        _badge.Active = isNew;
    }
}

/// <summary>One kind of furniture in the panel, and how many pieces of it are left to place.</summary>
public sealed class RoomFurnitureItemView : Component
{
    [Authored]
    private readonly RoomIcon _icon;

    [Authored]
    private readonly SceneObject _newBadge;

    [Authored]
    private readonly TextGraphic _footer;

    [Authored]
    private readonly SceneObject _check;

    public RoomFurnitureInventoryItemModel? Item { get; private set; }
    public Button Button => Owner.Require<Button>();

    /// <summary>Null hides it.</summary>
    public void SetData(RoomFurnitureInventoryItemModel? item, RoomTriedOnSaveService triedOn)
    {
        Item = item;
        Owner.Active = item is not null;
        // Hiding a view clears the URL too, which releases the texture of the piece it showed
        // before.
        _icon.Url = item?.IconUrl ?? "";
        if (item is null)
            return;
        Owner.Name = $"Furniture{item.FurnitureId}";
        Button.Interactable = item.PlaceableCount > 0;
        _newBadge.Active = !triedOn.IsContainsTriedSet(item.FurnitureId);
        _check.Active = item.IsInSlot;
        // A piece that can be placed only once needs no count. If `Furniture` is null, the
        // comparison is false and the counts are shown.
        _footer.Text =
            item.Furniture?.PlacementLimit == 1
                ? ""
                : $"{Localizer.FormatBadge(item.PlaceableCount)} / {Localizer.FormatBadge(item.MaxPlaceableCount)}";
    }
}

public sealed class RoomFurnitureItemRowCell : Component
{
    /// <summary>
    /// Sets the number of authored views as well as the arithmetic in `Count` and `CellFor`, so the
    /// row in the scene has to match it.
    /// </summary>
    public const int CellsPerRow = 5;

    [Authored("ItemView", Count = CellsPerRow)]
    public List<RoomFurnitureItemView> ItemViews { get; private set; } = [];
}

/// <summary>The list of the selected category. Only the rows in view exist.</summary>
public sealed class RoomFurnitureScroller : Component, ICellSource
{
    private static readonly TimeSpan DoubleClickTime = TimeSpan.FromSeconds(0.4);

    private readonly Subject<RoomFurnitureInventoryItemModel> _onClickItem = new();
    private readonly Subject<RoomFurnitureDrag> _onPressItem = new();

    [Authored]
    private readonly RoomFurnitureItemRowCell _row;

    [Inject]
    private readonly Container _container;

    [Inject]
    private readonly RoomTriedOnSaveService _triedOn;

    private IReadOnlyList<RoomFurnitureInventoryItemModel> _items = [];
    private IReadOnlyList<RoomFurnitureInventoryItemModel>? _shownItems;
    /// <summary>
    /// Rows that have already been wired up. They stay in here when the list reuses them.
    /// </summary>
    private readonly HashSet<RoomFurnitureItemRowCell> _rows = [];

    /// <summary>Without the second click of a double click, which would place another piece.</summary>
    public Observable<RoomFurnitureInventoryItemModel> OnClickItem => _onClickItem;

    /// <summary>Emits what may become a drag.</summary>
    public Observable<RoomFurnitureDrag> OnPressItem => _onPressItem;
    /// <summary>
    /// Rounds up, so that a partly filled row counts: 11 items give 15 / 5 = 3 rows, and none give
    /// 4 / 5 = 0.
    /// </summary>
    public int Count => (_items.Count + RoomFurnitureItemRowCell.CellsPerRow - 1) / RoomFurnitureItemRowCell.CellsPerRow;

    public void SetData(IReadOnlyList<RoomFurnitureInventoryItemModel> itemModels)
    {
        _items = itemModels;
        if (Running)
            OnEnable();
    }

    /// <summary>
    /// Each view gets its own item again, which updates counts and badges without a reload, so the
    /// scroll position and the icons stay.
    /// </summary>
    public void RefreshAllFurnitureInfos()
    {
        foreach (var view in _rows.SelectMany(static row => row.ItemViews))
            view.SetData(view.Item, _triedOn);
    }

    public float SizeOf(int index) => _row.Owner.Rect.SizeDelta.Y;

    public Component CellFor(int index, CellList list)
    {
        var row = list.Take(_row);
        // True only the first time that a row is seen; subscribing again on reuse would emit each
        // click several times.
        if (_rows.Add(row))
            foreach (var view in row.ItemViews)
            {
                // Has to come before `SetData` below, which sets the URL and may start a load that
                // needs the image cache. The view may be inactive at this point, hence
                // `inactiveToo`.
                _container.Inject(view.Owner.GetBelow<RoomIcon>(inactiveToo: true)!);
                // The item is read at the click, not captured here, because a reused row shows
                // other items later. The throttle is separate for each view, so a quick click on a
                // neighbouring piece still counts.
                view.Button.Clicked.ThrottleFirst(DoubleClickTime).Select(_ => view.Item).WhereNotNull().Subscribe(_onClickItem.OnNext).AddTo(row);
                view.Owner.Watch(PointerAction.Press)
                    .Where(_ => view.Item is not null)
                    .Subscribe(press => _onPressItem.OnNext(new(view.Item!, press.Position)))
                    .AddTo(row);
            }
        // In the last row, the columns past the end get null and are hidden: with 11 items, row 2
        // asks for 10 to 14 and only 10 exists.
        foreach (var (column, view) in row.ItemViews.Index())
            view.SetData(_items.ElementAtOrDefault(index * RoomFurnitureItemRowCell.CellsPerRow + column), _triedOn);
        return row;
    }

    /// <summary>Keeps the scroll position if the list is the same: in a narrow window, the panel hides for each piece that the user places.</summary>
    protected override void OnEnable()
    {
        // Compares references, not contents: a list changed in place isn't reloaded, while a new
        // list with equal items is. `_shownItems` starts as null, so the first call gets past
        // this.
        if (_shownItems == _items)
            return;
        _shownItems = _items;
        var list = Owner.Require<CellList>();
        list.Source = this;
        list.Reload();
    }
}
