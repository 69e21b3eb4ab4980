/*
 * Shows one entry per room and folds the list down to the selected one. SetSlotInfo supplies the
 * entries, the selected index and the maximum, and SetOpened derives from these what is visible.
 * Taps and the confirmed deletion only emit requests; the selection and the entries stay as they
 * are until SetSlotInfo is called again.
 */
namespace Tesmira.Worlds;

/// <summary>In build mode: the name of the shown room, which opens into the list of the user's rooms.</summary>
public sealed class RoomSlotSelectView : Component
{
    private readonly Subject<int> _onChange = new();
    private readonly Subject<Unit> _onDelete = new();

    [Authored]
    private readonly CanvasGroup _rooms;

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
        // SetOpened touches every entry in this list, so the destroyed ones must leave it.
        _entries.Clear();
        _roomSlotItemContainer.DestroyChildren();
        foreach (var index in Enumerable.Range(0, currentNum))
        {
            var entry = _slotItemTemplate.Create(_roomSlotItemContainer);
            // Indices count from 0, names and labels from 1: index 0 becomes RoomSlot1.
            entry.Name = $"RoomSlot{index + 1}";
            entry.Find("SlotWire")!.Active = index == selected;
            entry.GetBelow<TextGraphic>(inactiveToo: true)!.Text = Localizer.GetFormattedString(Label.RoomDecorationPlacements, index + 1);
            entry.Require<Button>().Clicked.Subscribe(_ => OnEntryTapped(index)).RegisterTo(entry.Lifetime);
            _entries.Add(entry);
        }
        // Runs after the loop, because it hides the new entries other than the selected one.
        SetOpened(false);
    }

    protected override void OnCreate()
    {
        _roomSlotTouchBlocker.ClickedOrBackKey().Subscribe(_ => SetOpened(false)).AddTo(this);
        _roomSlotDelete.Clicked.Subscribe(_ => ConfirmDeleteAsync().Forget()).AddTo(this);
    }

    protected override void OnDisable() => SetOpened(false);

    private void OnEntryTapped(int index)
    {
        _rooms.IgnoreDoubleClick();
        // With room 1 selected, a tap on 1 opens or closes the list, while a tap on 2 emits 2 and
        // leaves the list open.
        if (index == _selectedNum)
            SetOpened(!_isOpened);
        else
            _onChange.OnNext(index);
    }

    private void SetOpened(bool isOpened)
    {
        _isOpened = isOpened;
        _roomSlotTouchBlocker.Owner.Active = isOpened;
        // With a maximum of 5, the button appears at 4 rooms and is hidden at 5.
        _roomSlotAdd.Owner.Active = isOpened && _entries.Count < _maxNum;
        // The last remaining room cannot be deleted.
        _roomSlotDelete.Owner.Active = isOpened && _entries.Count > 1;
        foreach (var (index, entry) in _entries.Index())
            entry.Active = isOpened || index == _selectedNum;
    }

    /// <summary>Asks for confirmation. The dialog closes when the room does.</summary>
    private async Task ConfirmDeleteAsync()
    {
        var question = Localizer.GetFormattedString(Label.RoomDecorationDialogTitleDeleteRoom, _selectedNum + 1);
        // The event carries no index, so the subscriber must know which room is selected.
        if (await _dialogFactory.ConfirmAsync(question, Label.CommonDelete, Label.CommonCancel, Lifetime))
            _onDelete.OnNext(default);
    }
}
