namespace Tesmira.Features;

/// <summary>The emote circle in the closet: a tap on a slot opens the table from which its emote is chosen.</summary>
public sealed class SelectAvatarEmoteCircleView : Component
{
    /// <summary>This and the next are the inner and outer radius of the ring, as fractions of the screen's height.</summary>
    private const float MinThreshold = 0.03f;
    private const float MaxThreshold = 0.12f;

    private readonly Subject<int> _slotChosen = new();

    [Authored]
    private readonly AvatarEmoteCircleItemContainer _itemContainer;

    [Authored]
    private readonly SceneObject _circleArea;

    [Authored]
    private readonly SceneObject _tableArea;

    [Authored]
    private readonly Button _emoteCloseButton;

    [Inject]
    private readonly ClosetService _closetService;

    [Inject]
    private readonly ClosetStatus _closetStatus;

    [Inject]
    private readonly PartsMasterService _partsMasterService;

    /// <summary>The slot whose emote is being chosen; -1 before the first.</summary>
    public int NowSelectedAvatarEmoteIndex { get; set; } = -1;

    /// <summary>Emits the id of the item in that slot when the table has to mark it.</summary>
    public Observable<int> SelectedAvatarEmoteEmoteCircleButton => _slotChosen;

    public void Init(ClosetIconLoader closetIconLoader)
    {
        foreach (var slot in Enumerable.Range(0, SelectedAvatarEmote.Max))
        {
            var icon = new ClosetIconHold(closetIconLoader, sprite => _itemContainer.SetClosetIconBySlotIndex(slot, sprite)).AddTo(this);
            _closetService
                .SelectedAvatarEmotes.Subscribe(emotes => icon.Set(_partsMasterService.FindPartsSetById(emotes[slot].PartsSetId)))
                .AddTo(this);
        }
        _circleArea.On(PointerAction.Click).Subscribe(Tap).AddTo(this);
        _emoteCloseButton.ClickedOrBackKey().Subscribe(_ => SetAvatarEmoteCircleActive(true)).AddTo(this);
    }

    /// <summary>While trying on there is no circle: the table stays open for the first slot.</summary>
    public void SetAvatarEmoteCircleActive(bool isActive)
    {
        var isFixed = _closetService.IsTryingOn;
        var showsTable = isFixed || !isActive;
        _circleArea.Active = !showsTable;
        _tableArea.Active = showsTable;
        _emoteCloseButton.Owner.Active = !isFixed;
        _closetStatus.IsAvatarEmoteIndexFixed.Value = isFixed;
        _closetStatus.IsSelectAvatarEmoteTableDisplayed.Value = showsTable;
        if (isFixed)
            NowSelectedAvatarEmoteIndex = 0;
    }

    public void UpdateTable()
    {
        if (NowSelectedAvatarEmoteIndex >= 0)
            _slotChosen.OnNext(_closetService.SelectedAvatarEmotes.CurrentValue[NowSelectedAvatarEmoteIndex].PartsSetId);
    }

    private void Tap(PointerEvent tap)
    {
        var offset = _itemContainer.Owner.Rect.FromScreen(tap.Position);
        var distance = Vector2.Distance(tap.Position, _itemContainer.Owner.Rect.ToScreen(Vector2.Zero)) / App.Screen.Height;
        var index = _itemContainer.GetSelectIndexByAngle(AvatarEmoteController.GetAngle(Vector2.Zero, offset));
        if (distance is <= MinThreshold or >= MaxThreshold || !_itemContainer.ShouldExecuteEmote(index))
            return;
        NowSelectedAvatarEmoteIndex = _itemContainer.GetSlotIndexBySelectIndex(index);
        SetAvatarEmoteCircleActive(false);
        UpdateTable();
    }
}
