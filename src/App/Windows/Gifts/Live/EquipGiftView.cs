namespace Tesmira.Features;

/// <summary>
/// A stack of the gifts that wait for a wearer; a tap on it shows the faces to choose from. Then a tap on an avatar chooses it, too, and one beside
/// them closes the choice.
/// </summary>
public sealed class EquipGiftView : Component
{
    private const double SecondsUntilNextClick = 0.4;

    private readonly ReactiveProperty<bool> _isChoosing = new();
    private readonly Subject<string> _onEquipItemTargetSelected = new();

    /// <summary>Takes the taps around the open menu.</summary>
    [Authored]
    private readonly SceneObject _besideMenu;

    [Authored]
    private readonly SceneObject _wearingItemRoot;

    [Authored]
    private readonly Button _wearingMenuButton;

    /// <summary>It belongs to the button, but moves away from faces.</summary>
    [Authored]
    private readonly SceneObject _hint;

    [Authored]
    private readonly SceneObject _wearingItemMenu;

    /// <summary>Belongs to the button. After a choice, whoever goes on in the same place opens the choice for the next gift.</summary>
    [Authored]
    private readonly SceneObject _placeOfMenu;

    [Authored]
    private readonly Button _wearingItemCloseButton;

    /// <summary>The icon on top of the stack comes first.</summary>
    [Authored]
    private readonly List<WebPicture> _giftIcons = [];

    [Authored]
    private readonly List<Button> _wearers = [];

    /// <summary>How many gifts wait.</summary>
    [Authored]
    private readonly PlainText _count;

    /// <summary>What the top one is, and who has sent it.</summary>
    [Authored]
    private readonly PlainText _giftAndSender;

    /// <summary>Around the stack and below the faces.</summary>
    [Authored]
    private readonly List<Image> _timeLeft = [];

    private IReadOnlyList<(string PumloId, string IconUrl)> _users = [];
    private Tween? _countdown;

    /// <summary>Whether a gift waits for its wearer.</summary>
    public bool HasGifts { get; private set; }

    /// <summary>Whether the faces are shown.</summary>
    public ReadOnlyReactiveProperty<bool> IsChoosing => _isChoosing;
    public Observable<Unit> OnMenuOpened => _wearingMenuButton.Clicked.AsUnitObservable();
    public Observable<string> OnEquipItemTargetSelected => _onEquipItemTargetSelected;

    public void UpdateUi(IReadOnlyList<GiftStatus> gifts)
    {
        HasGifts = gifts.Count > 0;
        if (!HasGifts)
            Withdraw();
        ShowMenu(_wearingItemMenu.Active);
        _count.Text = $"{gifts.Count}";
        _giftAndSender.Text = gifts is [var first, ..] ? $"{first.Gift.Name.Ja} · {first.UserName}" : "";
        foreach (var (index, icon) in _giftIcons.Index())
            Show(icon, gifts.ElementAtOrDefault(index)?.Gift.IconUrl);
    }

    public void UpdateUserIcon(IReadOnlyList<(string PumloId, string IconUrl)> users)
    {
        _users = users;
        foreach (var (index, wearer) in _wearers.Index())
            Show(wearer.Owner.Require<WebPicture>(), users.ElementAtOrDefault(index).IconUrl);
    }

    public void ShowTimeLeft(TimeSpan time)
    {
        _countdown?.Kill();
        _countdown = Tween.Value(1, 0, (float)time.TotalSeconds, ShowShareLeft).With(Ease.Linear).BoundTo(this);
    }

    /// <summary>The question goes by itself. A late click was meant for it, and would lead the user's avatar to the floor behind it.</summary>
    public void Withdraw()
    {
        if (_isChoosing.Value)
            App.Ui.GuardFirstMoment(awaitsPause: false);
        else if (_wearingItemRoot.Active)
            App.Ui.GuardFirstMoment(awaitsPause: false, over: _hint.Rect.OnScreen().Contains(App.Input.HoverPosition) ? _hint : _wearingItemRoot);
        ShowMenu(false);
    }

    protected override void OnCreate()
    {
        OnMenuOpened.Subscribe(_ => ShowMenu(true)).AddTo(this);
        _wearingItemCloseButton.ClickedOrBackKey().Subscribe(_ => ShowMenu(false)).AddTo(this);
        foreach (var (index, wearer) in _wearers.Index())
            wearer.Clicked.Subscribe(_ => Choose(_users[index].PumloId)).AddTo(this);
        _besideMenu.On(PointerAction.Click).Subscribe(click => Choose(FacesOnScreen.FindAvatarAt(click.Position)?.Controller.PumloId)).AddTo(this);
        // Whoever turns the view chooses nobody. If nothing took the drag, it would end as a click on whoever is there.
        _besideMenu.On(PointerAction.BeginDrag).Subscribe(_ => ShowMenu(false)).AddTo(this);
        _besideMenu.On(PointerAction.Press).Subscribe(press => App.Ui.PassOn(press, () => ShowMenu(false))).AddTo(this);
        _besideMenu.ShowPointer(PointerShape.Behind);
    }

    private void Choose(string? pumloId)
    {
        ShowMenu(false);
        if (pumloId == null || !_users.Any(user => user.PumloId == pumloId))
            return;
        // The second click of a hasty user would lead their avatar to the floor behind the menu.
        App.Ui.GuardFirstMoment(awaitsPause: false, SecondsUntilNextClick);
        _placeOfMenu.Active = true;
        _onEquipItemTargetSelected.OnNext(pumloId);
    }

    private void ShowShareLeft(float share)
    {
        foreach (var image in _timeLeft)
            image.FillAmount = share;
    }

    /// <summary>The open menu replaces the stack.</summary>
    private void ShowMenu(bool isOpen)
    {
        SetShown(_wearingItemMenu, isOpen && HasGifts);
        SetShown(_wearingItemRoot, !isOpen && HasGifts);
        _besideMenu.Active = _wearingItemMenu.Active;
        _placeOfMenu.Active &= _wearingItemRoot.Active;
        _isChoosing.Value = _wearingItemMenu.Active;
    }

    private static void SetShown(SceneObject part, bool isShown)
    {
        if (isShown && !part.Active)
            part.Require<CanvasGroup>().IgnoreDoubleClick();
        part.Active = isShown;
    }

    private static void Show(WebPicture picture, string? url)
    {
        picture.Owner.Active = url is not null;
        picture.Show(url ?? "");
    }
}
