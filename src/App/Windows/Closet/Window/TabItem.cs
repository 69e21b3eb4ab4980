namespace Tesmira.Features;

/// <summary>One category of the closet, as listed in the window's template.</summary>
public sealed class ClosetTab
{
    [Authored]
    public PartsSetCategory Category { get; private set; }

    [Authored]
    public Sprite? Icon { get; private set; }

    /// <summary>The key of its name.</summary>
    [Authored]
    public string Label { get; private set; } = "";
}

/// <summary>A category's icon in the strip, which stands for its page.</summary>
public sealed class TabItem : Component
{
    private const float InactiveAlpha = 0.3f;

    [Authored]
    private readonly Image _icon;

    [Authored]
    private readonly TextGraphic _label;

    [Authored]
    private readonly SceneObject _light;

    [Authored]
    private readonly SceneObject _dot;

    private SceneObject _page = null!;
    private SelectColorView? _colors;
    private SelectAvatarEmoteCircleView? _emotes;

    public PartsSetCategory Category { get; private set; }
    public Observable<PartsSetCategory> OnClick => Owner.Require<Button>().Clicked.Select(_ => Category);

    public bool HasNew => _dot.ActiveInScene;

    /// <summary>Where on the screen its badge is, from the left.</summary>
    public float DotX => _dot.Rect.OnScreen().Center.X;

    public void Init(ClosetTab tab, SceneObject page)
    {
        Category = tab.Category;
        _icon.Sprite = tab.Icon;
        _label.Text = Localizer.GetString(tab.Label);
        _page = page;
        _colors = page.Get<SelectColorView>();
        _emotes = page.Get<SelectAvatarEmoteCircleView>();
        if (_colors != null)
            _colors.Init(tab);
    }

    /// <summary>Highlights the icon or not. Either way its page goes back to its initial state.</summary>
    public void SetActive(bool active)
    {
        if (_colors != null)
            _colors.SetColorAndTableActive(true);
        if (_emotes != null)
            _emotes.SetAvatarEmoteCircleActive(true);
        _icon.Color = _icon.Color with { A = active ? 1 : InactiveAlpha };
        _light.Active = active;
    }

    public void SetActiveView(bool active)
    {
        _page.Active = active;
        Owner.Active = active;
    }

    public void SetActiveNewAcquiredBadge(bool isActive) => _dot.Active = isActive;
}
