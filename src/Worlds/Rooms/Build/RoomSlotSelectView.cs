namespace Tesmira.Worlds;

/// <summary>In build mode: the name of the room on show, which opens into the list of the user's rooms.</summary>
public sealed class RoomSlotSelectView : Component
{
    private readonly Subject<int> _onChange = new();
    private readonly Subject<Unit> _onDelete = new();

    [Authored]
    private readonly SceneObject _roomSlotItemContainer;

    [Authored]
    private readonly ObjectTemplate _slotItemTemplate;

    [Authored]
    private readonly Button _roomSlotAdd;

    [Authored]
    private readonly Button _roomSlotDelete;

    [Authored]
    private readonly Button _roomSlotTouchBlocker;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    [Inject]
    private readonly RoomService _roomService;

    private readonly List<SceneObject> _entries = [];
    private int _selectedNum;
    private int _maxNum;
    private bool _isOpened;

    public Observable<int> OnChangeSlotRequested => _onChange;
    public Observable<Unit> OnCreateSlotRequested => _roomSlotAdd.Clicked;
    public Observable<Unit> OnDeleteSlotRequested => _onDelete;

    public void SetSlotInfo(int currentNum, int selected, int max)
    {
        _selectedNum = selected;
        _maxNum = max;
        _entries.Clear();
        _roomSlotItemContainer.DestroyChildren();
        foreach (var index in Enumerable.Range(0, currentNum))
        {
            var entry = _slotItemTemplate.Create(_roomSlotItemContainer);
            entry.Name = $"RoomSlot{index + 1}";
            entry.Find("SlotWire")!.Active = index == selected;
            entry.GetBelow<TextGraphic>(inactiveToo: true)!.Text = Localizer.GetFormattedString(Label.RoomDecorationPlacements, index + 1);
            entry.Require<Button>().Clicked.Subscribe(_ => OnEntryTapped(index)).RegisterTo(entry.Lifetime);
            _entries.Add(entry);
        }
        SetOpened(false);
    }

    protected override void OnCreate()
    {
        _roomSlotTouchBlocker.ClickedOrBackKey().Subscribe(_ => SetOpened(false)).AddTo(this);
        _roomSlotDelete.Clicked.Subscribe(_ => ShowDeleteSlotDialog()).AddTo(this);
    }

    protected override void OnDisable() => SetOpened(false);

    private void OnEntryTapped(int index)
    {
        if (index == _selectedNum)
            SetOpened(!_isOpened);
        else
            _onChange.OnNext(index);
    }

    private void SetOpened(bool isOpened)
    {
        if (isOpened != _isOpened && _roomService.GetDocumentRootVisualElement() is { Alive: true } overlay)
            MakeWay(overlay, isOpened);
        _isOpened = isOpened;
        _roomSlotTouchBlocker.Owner.Active = isOpened;
        _roomSlotAdd.Owner.Active = isOpened && _entries.Count < _maxNum;
        _roomSlotDelete.Owner.Active = isOpened && _entries.Count > 1;
        foreach (var (index, entry) in _entries.Index())
            entry.Active = isOpened || index == _selectedNum;
    }

    /// <summary>On air, comments and the owner's rank stand where the list opens.</summary>
    private static void MakeWay(SceneObject overlay, bool isOpened)
    {
        if (overlay.GetBelow<ChatUiToolKitLayerView>(inactiveToo: true) is { } comments)
            comments.Owner.GetOrAdd<CanvasGroup>().Alpha = isOpened ? 0 : 1;
        if (overlay.Find("InfoPanels") is { } panels)
            panels.Active = !isOpened;
    }

    private void ShowDeleteSlotDialog()
    {
        var dialog = _dialogFactory.MakeConfirmDialog();
        dialog.SetupButton(Localizer.GetString(Label.CommonDelete), Localizer.GetString(Label.CommonCancel), ButtonHighlight.Left);
        dialog.ShowDialog(Localizer.GetFormattedString(Label.RoomDecorationDialogTitleDeleteRoom, _selectedNum + 1), () => _onDelete.OnNext(default));
    }
}
