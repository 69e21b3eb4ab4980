/*
 * Builds a sheet of game cells on the middle canvas, slides it up, and passes the chosen game to
 * the caller's action. The view creates a touch block and a dialog, fills the dialog with cells,
 * and only then opens it. A tap on the block, the dialog's own buttons and Hide all lead to the
 * dialog's Close, whose ClosedCallback destroys both objects after the slide. Choosing a cell only
 * runs the action; the caller closes the list with Hide.
 */
namespace Tesmira.Features;

/// <summary>Opens the view's own list of games, for a host that has none.</summary>
public sealed class LiveGameListDialogView : Component
{
    /// <summary>
    /// Short lists are padded to this length: 3 games give 3 filled cells and 5 empty ones, while
    /// 10 games give 10 cells and no filler.
    /// </summary>
    private const int MinCellCount = 8;

    [Inject]
    private readonly LiveGameListDialog.Factory _dialogFactory;

    [Inject]
    private readonly LiveGameListCellComponent.Factory _cellFactory;

    [Inject]
    private readonly ScreenTouchBlock.Factory _touchBlockFactory;

    [Inject]
    private readonly UIManager _uiManager;

    private LiveGameListDialog? _dialog;

    /// <summary>True while no list is open.</summary>
    public bool IsEnable() => _dialog == null;

    /// <param name="memberCount">How many would play.</param>
    public void Show(IReadOnlyList<LiveGame> liveGameList, Action<LiveGame> action, int memberCount)
    {
        if (!IsEnable())
            return;
        var dialog = _dialogFactory.Create();
        _dialog = dialog;
        var block = _touchBlockFactory.Create();
        block.Owner.SetParent(_uiManager.MiddleCanvas, Keep.Local);
        dialog.Owner.SetParent(_uiManager.MiddleCanvas, Keep.Local);
        block.MakeClear();
        block.OnTap = dialog.Close;
        // Both objects are destroyed from the callback and not on the tap, so the block stays in
        // place while the sheet slides out.
        dialog.ClosedCallback = block.Destroy;
        dialog.ClosedCallback += () => dialog.Owner.Destroy();
        for (var index = 0; index < Math.Max(liveGameList.Count, MinCellCount); index++)
        {
            var cell = _cellFactory.Create();
            dialog.SetChild(cell.Owner);
            // Past the end of the list this yields null, so the cell is never initialised and
            // stays a filler. The variable is new in each pass, so each cell's action keeps its
            // own game.
            if (liveGameList.ElementAtOrDefault(index) is { } game)
                cell.Init(game, memberCount, () => action(game));
        }
        dialog.Open();
    }

    public void Hide()
    {
        if (_dialog != null)
            _dialog.Close();
    }

    protected override void OnDestroy() => Hide();
}

/// <summary>The sheet of games, which slides up from below.</summary>
public sealed class LiveGameListDialog : Component
{
    private const float SlideSeconds = 0.28f;

    [Authored]
    private readonly SceneObject _content;

    [Authored]
    private readonly SceneObject _dialogFront;

    [Authored]
    private readonly Button _closeButton;

    [Authored]
    private readonly Button _dialogLayer;

    /// <summary>
    /// Changes when a slide starts, not when it ends. A second Close during the slide out therefore
    /// returns early and can't run ClosedCallback twice.
    /// </summary>
    private bool _isOpen;

    /// <summary>Called when it has slid out.</summary>
    public Action? ClosedCallback { get; set; }

    public void SetChild(SceneObject child) => child.SetParent(_content, Keep.Local);

    public void Open()
    {
        if (_isOpen)
            return;
        _isOpen = true;
        // Puts the sheet below its resting place before the tween's first step, so it doesn't
        // appear there for a moment.
        Lift(0);
        TweenUtil.ValueTo(_dialogFront, SlideSeconds, 0, Ease.OutCubic, Lift, () => SetInteractable(true));
    }

    public void Close()
    {
        if (!_isOpen)
            return;
        _isOpen = false;
        SetInteractable(false);
        // Runs the same path backwards: part goes from 0 to 1, so Lift gets 1 down to 0.
        TweenUtil.ValueTo(_dialogFront, SlideSeconds, 0, Ease.InCubic, part => Lift(1 - part), () => ClosedCallback?.Invoke());
    }

    protected override void OnCreate() => _closeButton.ClickedOrBackKey().Merge(_dialogLayer.Clicked).Subscribe(_ => Close()).AddTo(this);

    private void SetInteractable(bool isInteractable)
    {
        _dialogLayer.Interactable = isInteractable;
        _closeButton.Interactable = isInteractable;
    }

    /// <summary>
    /// Part 0 is one full height below the resting place and part 1 is at rest. With a height of
    /// 600, part 0 gives y = -600, part 0.5 gives -300 and part 1 gives 0.
    /// </summary>
    private void Lift(float part) => _dialogFront.Rect.Position = new Vector2(0, (part - 1) * _dialogFront.Rect.SizeDelta.Y);

    public sealed class Factory : Factory<LiveGameListDialog>;
}

/// <summary>A cell of the list. Without a game it is an empty filler.</summary>
public sealed class LiveGameListCellComponent : Component
{
    [Authored]
    private readonly Color _disableColor = new(1, 1, 1, 0.5f);

    [Authored]
    private readonly TextGraphic _liveGameName;

    [Authored]
    private readonly TextGraphic _requiredMemberCount;

    [Authored]
    private readonly Image _memberIcon;

    [Authored]
    private readonly WebPicture _gameIcon;

    /// <summary>
    /// A game that doesn't suit the member count stays in the list, but its button is disabled and
    /// its texts and member icon are dimmed. Call it once per cell, because each call adds another
    /// click subscription.
    /// </summary>
    public void Init(LiveGame game, int memberCount, Action action)
    {
        _liveGameName.Text = game.Name;
        _requiredMemberCount.Text = game.MemberRange;
        _memberIcon.Owner.Active = true;
        _gameIcon.Show(game.IconUrl);
        var button = Owner.Require<Button>();
        button.Interactable = game.CanBePlayedBy(memberCount);
        button.Clicked.Subscribe(_ => action()).AddTo(this);
        if (button.Interactable)
            return;
        _liveGameName.Color = _disableColor;
        _requiredMemberCount.Color = _disableColor;
        _memberIcon.Color = _disableColor;
    }

    public sealed class Factory : Factory<LiveGameListCellComponent>;
}
