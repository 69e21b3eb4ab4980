namespace Tesmira.Worlds;

/// <summary>The furniture panel, with a tab for each category, and the arrows that lead from surface to surface.</summary>
public sealed class RoomUIPresenter : Component
{
    private readonly List<RoomFurnitureCategory> _tabs = [];
    private readonly ReactiveProperty<bool> _isShownUi = new();
    private readonly Subject<RoomFurnitureCategoryGroup> _onCategoryTapped = new();
    private readonly Subject<RoomFurnitureDrag> _onDragOut = new();

    [Authored]
    private readonly SceneObject _arrowButtons;

    [Authored]
    private readonly Button _upButton;

    [Authored]
    private readonly Button _downButton;

    [Authored]
    private readonly Button _prevButton;

    [Authored]
    private readonly Button _nextButton;

    [Authored]
    private readonly Button _touchArea;

    [Authored]
    private readonly SceneObject _furniturePanel;

    /// <summary>Lies where the panel was. After a choice of wallpaper or the like, whoever taps on there opens the panel again, to compare another.</summary>
    [Authored]
    private readonly SceneObject _placeOfPanel;

    [Authored]
    private readonly ScrollView _categories;

    [Authored]
    private readonly ObjectTemplate _furnitureCategoryPrefab;

    [Authored]
    private readonly RoomFurnitureScroller _itemList;

    [Inject]
    private readonly Container _container;

    [Inject]
    private readonly RoomPlacedFurnitureEntity _placed;

    [Inject]
    private readonly RoomTriedOnSaveService _triedOn;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    [Inject]
    private readonly WorldCameraManager _cameras;

    private RoomFurnitureInventory? _inventory;
    private RoomFurnitureCategory? _selected;
    private bool _isDraggedOut;

    /// <summary>Whether a wide window has space for both the room and the panel.</summary>
    private bool IsBesideRoom => _arrowButtons.Rect.Area.Width + _furniturePanel.Rect.Area.Width <= Owner.Rect.Area.Width;

    public ReadOnlyReactiveProperty<bool> IsShownUi => _isShownUi;

    /// <summary>Without the click that ends a drag on the piece where it began.</summary>
    public Observable<RoomFurnitureInventoryItemModel> OnSelectFurniture => _itemList.OnClickItem.Where(_ => !_isDraggedOut);

    /// <summary>The mouse has left the panel with a piece.</summary>
    public Observable<RoomFurnitureDrag> OnDragOut => _onDragOut;
    public Observable<RoomFurnitureCategoryGroup> OnCategoryTapped => _onCategoryTapped;

    /// <summary>The direction of an arrow that was tapped.</summary>
    public Observable<Vector2> OnArrow =>
        Observable.Merge(
            _upButton.Clicked.Select(static _ => Vector2.UnitY),
            _downButton.Clicked.Select(static _ => -Vector2.UnitY),
            _nextButton.Clicked.Select(static _ => Vector2.UnitX),
            _prevButton.Clicked.Select(static _ => -Vector2.UnitX)
        );

    /// <summary>Does nothing if the inventory has the same content as the last one.</summary>
    public void SetupInventory(RoomFurnitureInventory inventory, IEnumerable<RoomFurnitureCategoryModel> categories)
    {
        if (RoomFurnitureInventory.IsInventoryItemSequentialEqual(inventory, _inventory))
            return;
        var items = inventory.InventoryItemList.ToLookup(static item => item.CategoryId);
        var selectedId = _selected != null ? _selected.Model.CategoryId : 0;
        _inventory = inventory;
        _tabs.Clear();
        _categories.Content.DestroyChildren();
        // Leaves out categories that contain only the default furniture, and so offer no choice.
        foreach (
            var category in categories.Where(category =>
                items[category.CategoryId].Any(static item => !RoomSettings.DefaultFurnitureIdSet.Contains(item.FurnitureId))
            )
        )
        {
            var tab = _container.Instantiate(_furnitureCategoryPrefab, _categories.Content).Require<RoomFurnitureCategory>();
            tab.Initialize(category, [.. items[category.CategoryId]]);
            tab.Clicked.Do(_ => ScrollUtil.RevealHorizontal(tab.Owner, _categories))
                .Where(_ => tab != _selected)
                .Do(_ => Select(tab))
                .Subscribe(_ => _onCategoryTapped.OnNext(category.CategoryGroup))
                .AddTo(tab);
            _tabs.Add(tab);
        }
        Select(_tabs.Find(tab => tab.Model.CategoryId == selectedId) ?? _tabs.FirstOrDefault());
    }

    public long GetPlacementLimit(long furnitureId) =>
        _inventory?.InventoryItemList.FirstOrDefault(item => item.FurnitureId == furnitureId)?.MaxPlaceableCount ?? 0;

    /// <summary>Brings counts, checks and badges in line with the room.</summary>
    public void RefreshAllInventoryItemView()
    {
        foreach (var tab in _tabs)
        {
            foreach (var item in tab.Items)
            {
                item.PlacedCount = _placed.GetPlacedCountByFurnitureId(item.FurnitureId);
                item.IsInSlot = _placed.IsInSlot(item.FurnitureId);
            }
            tab.Show(tab == _selected, isNew: tab.Items.Any(item => !_triedOn.IsContainsTriedSet(item.FurnitureId)));
        }
        _itemList.RefreshAllFurnitureInfos();
    }

    /// <summary>Selects a tab whose pieces can go onto that surface, unless the selected one's can.</summary>
    public void FilterCategory(RoomFurnitureCategoryGroup targetGroup)
    {
        if (_selected != null && (_selected.Group == targetGroup || _selected.Group == RoomFurnitureCategoryGroup.Other))
            return;
        if ((_tabs.Find(tab => tab.Group == targetGroup) ?? _tabs.Find(static tab => tab.Group == RoomFurnitureCategoryGroup.Other)) is { } fitting)
        {
            Select(fitting);
            ScrollUtil.FocusHorizontal(fitting.Owner, _categories);
        }
    }

    /// <summary>Null hides the arrows.</summary>
    public void UpdateArrowButtons(RoomCameraMode? mode)
    {
        _arrowButtons.Active = mode is not null;
        _upButton.Owner.Active = mode is RoomCameraMode.Floor or RoomCameraMode.BackWall;
        _downButton.Owner.Active = !_upButton.Owner.Active;
        _prevButton.Owner.Active = mode != RoomCameraMode.LeftWall;
        _nextButton.Owner.Active = mode != RoomCameraMode.RightWall;
    }

    /// <summary>Shows or hides all of the room's own interface.</summary>
    public void SetVisible(bool isVisible)
    {
        var group = Owner.Require<CanvasGroup>();
        group.Alpha = isVisible ? 1 : 0;
        group.TakesTouches = isVisible;
    }

    public void Show()
    {
        _placeOfPanel.Active = false;
        _touchArea.Owner.Active = true;
        _furniturePanel.Active = true;
        _isShownUi.Value = true;
        RefreshAllInventoryItemView();
        if (_selected != null)
            ScrollUtil.FocusHorizontal(_selected.Owner, _categories);
        _furniturePanel.KillTweens();
        _furniturePanel.Rect.MoveTo(Vector2.Zero, 0.2f).BoundTo(_furniturePanel);
    }

    /// <summary>Hides the panel if it covers some of the room.</summary>
    /// <param name="isForSlot">Whether the user has chosen wallpaper or the like, which leaves nothing to take hold of.</param>
    public void GiveWay(bool isForSlot)
    {
        if (IsBesideRoom)
            return;
        Hide();
        _placeOfPanel.Active = isForSlot;
        App.Ui.GuardFirstMoment(awaitsPause: false, Ui.DoublePressSeconds, _placeOfPanel);
    }

    public void Hide()
    {
        _placeOfPanel.Active = false;
        if (!_isShownUi.Value)
            return;
        _touchArea.Owner.Active = false;
        _isShownUi.Value = false;
        _furniturePanel.KillTweens();
        _furniturePanel
            .Rect.MoveTo(new(0, -_furniturePanel.Rect.SizeDelta.Y), 0.1f)
            .BoundTo(_furniturePanel)
            .Then(() => _furniturePanel.Active = false);
    }

    public void ShowFurnitureFullDialog() => ShowNotice(Label.RoomFurnitureInventoryFullDialogMessage);

    public void ShowNotice(string label) => _dialogFactory.MakeNoticeDialog().ShowDialog(Localizer.GetString(label));

    protected override void OnStart()
    {
        _touchArea.ClickedOrBackKey().Subscribe(_ => Hide()).AddTo(this);
        _touchArea.Owner.Require<BackKeyTarget>().FindPlace = () => _furniturePanel;
        _placeOfPanel.On(PointerAction.Click).Subscribe(_ => Show()).AddTo(this);
        _itemList.OnPressItem.Subscribe(drag => FollowAsync(drag).Forget()).AddTo(this);
    }

    protected override void OnLate()
    {
        // Beside the panel, the room and its buttons can be used.
        _touchArea.Owner.Require<HitArea>().Enabled = !IsBesideRoom;
        _placeOfPanel.Active &= Interruption.IsPressing;
        // The arrows stay around the room when it makes way for a sheet, as far as the window has space.
        var space = (Owner.Rect.Area.Width - _arrowButtons.Rect.Area.Width) / 2;
        var shift = _cameras.Camera.LensShift.X * Owner.Rect.Area.Width / 2;
        _arrowButtons.Rect.Position = new(Math.Max(shift, -space), 0);
    }

    private async Task FollowAsync(RoomFurnitureDrag drag)
    {
        var pressedAt = drag.Position;
        var canScroll = _itemList.Owner.Require<ScrollView>().HidesContent;
        _isDraggedOut = false;
        do
        {
            await App.Frame.Next(Lifetime);
            drag.Follow(_cameras.Camera);
            if (!_isDraggedOut && !_furniturePanel.Rect.OnScreen().Contains(drag.Position))
            {
                var way = Vector2.Abs(drag.Position - pressedAt);
                // It was for the list.
                if (canScroll && way.Y >= way.X)
                    return;
                _isDraggedOut = true;
                _onDragOut.OnNext(drag);
            }
        } while (drag.IsHeld);
        _isDraggedOut = false;
    }

    private void Select(RoomFurnitureCategory? tab)
    {
        _selected = tab;
        _itemList.SetData(tab != null ? tab.Items : []);
        RefreshAllInventoryItemView();
    }
}
