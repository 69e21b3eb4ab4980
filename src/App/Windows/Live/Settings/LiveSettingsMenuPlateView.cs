namespace Tesmira.Features;

/// <summary>The plate that slides up over a window and shows one of its menus at a time. A short menu leaves more of the stage free.</summary>
public sealed class LiveSettingsMenuPlateView : Component
{
    private const float OpenTargetPositionY = 406;
    private const float HeaderAndFooterHeight = 74;
    private const float Seconds = 0.24f;

    /// <summary>The least height, so that the plate covers what the window has at its lower edge.</summary>
    [Authored]
    private readonly float _lowest = 200;

    [Authored]
    private readonly SceneObject _plate;

    [Authored]
    private readonly TextGraphic _plateTitle;

    [Authored]
    private readonly Button _plateBackground;

    [Authored]
    private readonly Button _plateCloseButton;

    [Authored]
    private readonly Button _plateBackButton;

    [Authored]
    private readonly SceneObject _content;

    [Inject]
    private readonly Preference _preference;

    private readonly Subject<Unit> _onPlateClosed = new();

    /// <summary>Where the user has scrolled each menu to since the plate was opened.</summary>
    private readonly Dictionary<LiveSettingsCategory, Vector2> _places = [];
    private float _heightRatio;
    private float _height = OpenTargetPositionY;

    /// <summary>In the order of the template.</summary>
    public IReadOnlyList<LiveSettingsMenu> Menus { get; private set; } = [];
    public LiveSettingsCategory CurrentCategory { get; private set; }

    /// <summary>True from the start of the opening animation until the start of the closing one.</summary>
    public bool IsOpen { get; private set; }

    /// <summary>The back key counts as the back button while that shows, else as the close button.</summary>
    public Observable<Unit> OnClickClose =>
        Observable.Merge(_plateBackground.Clicked, _plateCloseButton.Clicked, BackKey.Where(static isBack => !isBack).AsUnitObservable());
    public Observable<Unit> OnClickBack => _plateBackButton.Clicked.Merge(BackKey.Where(static isBack => isBack).AsUnitObservable());

    /// <summary>Emits when the plate has slid out of sight.</summary>
    public Observable<Unit> OnPlateClosed => _onPlateClosed;

    private Observable<bool> BackKey =>
        field ??= BackKeyHelper.PressesFor(_plateCloseButton, () => IsOpen).Select(_ => _plateBackButton.Owner.Active).Share();

    public T Get<T>() => Menus.OfType<T>().Single();

    public void Init()
    {
        Menus = [.. Owner.GetAllBelow<LiveSettingsMenu>(inactiveToo: true)];
        foreach (var menu in Menus)
            menu.Init();
        ShowMenu(LiveSettingsCategory.Invalid);
        Owner.Active = false;
    }

    public void SetTitle(string title) => _plateTitle.Text = title;

    public void ShowMenu(LiveSettingsCategory category, bool hasBack = false)
    {
        _places[CurrentCategory] = _content.Rect.Position;
        CurrentCategory = category;
        _plateBackButton.Owner.Active = hasBack;
        _content.Rect.Position = _places.GetValueOrDefault(category);
        foreach (var menu in Menus.Where(menu => menu.Category != category))
            menu.Hide();
        if (Menus.FirstOrDefault(menu => menu.Category == category) is not { } shown)
            return;

        SetTitle(Localizer.GetString(shown.TitleId));
        shown.Show();
    }

    /// <summary>Also writes them to the disk, so that they survive a crash during the live.</summary>
    public void SaveSettings()
    {
        foreach (var menu in Menus)
            menu.SaveSettings();
        _preference.SyncSave();
    }

    /// <summary>False when it is open already.</summary>
    public bool AnimateOpen()
    {
        if (IsOpen)
            return false;

        Owner.Active = true;
        IsOpen = true;
        Slide(1).With(Ease.OutCubic);
        return true;
    }

    /// <summary>False when it is closed already.</summary>
    public bool AnimateClose()
    {
        if (!IsOpen)
            return false;

        IsOpen = false;
        App.Ui.Focus = null;
        Slide(0)
            .With(Ease.InCubic)
            .Then(() =>
            {
                ShowMenu(LiveSettingsCategory.Invalid);
                _places.Clear();
                Owner.Active = false;
                _onPlateClosed.OnNext(default);
            });
        return true;
    }

    protected override void OnLate()
    {
        var targetHeight = Math.Clamp(_content.Rect.Area.Height + HeaderAndFooterHeight, _lowest, OpenTargetPositionY);
        var step = OpenTargetPositionY / Seconds * App.Time.UnscaledDelta;
        _height += Math.Clamp(targetHeight - _height, -step, step);
        _plate.Rect.Position = new Vector2(0, _heightRatio * _height);
    }

    private Tween Slide(float heightRatio)
    {
        this.KillTweens();
        return Tween.Value(_heightRatio, heightRatio, Seconds, ratio => _heightRatio = ratio).Follow(Clock.Unscaled).BoundTo(this);
    }
}
