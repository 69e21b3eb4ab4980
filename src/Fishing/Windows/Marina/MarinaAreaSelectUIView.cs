/*
 * Builds the row of area buttons and reports which area was clicked. Initialize creates the
 * buttons once and links the scroll position between the owner and the other devices. A click only
 * goes out through OnSelectAreaAsObservable; the focus moves when SelectAreaButton is called.
 */
namespace Tesmira.Fishing;

/// <summary>A button for each area, and locked ones up to a minimum number. On the other devices, the row scrolls with the owner's.</summary>
[Needs(typeof(ScrollView))]
public sealed class MarinaAreaSelectUIView : Component
{
    [Inject]
    private readonly Container _container;

    [Authored]
    private readonly MarinaAreaSelectButton _buttonTemplate;

    [Authored]
    private readonly int _buttonNumMin = 4;

    /// <summary>
    /// Holds real areas by id. The locked fillers are left out, so they can't be focused or
    /// selected.
    /// </summary>
    private readonly Dictionary<int, MarinaAreaSelectButton> _buttons = [];
    private readonly Subject<int> _selected = new();
    private bool _isBuilt;

    public Observable<int> OnSelectAreaAsObservable => _selected;

    /// <summary>Builds the buttons the first time only.</summary>
    public void Initialize(IReadOnlyList<MarinaAreaEntity> areas, int defaultSelectedId, bool isOwner)
    {
        if (_isBuilt)
            return;
        _isBuilt = true;
        var scroll = Owner.Require<ScrollView>();
        var content = scroll.Content.Rect;
        var position = Synchronized.Retained<float>("MarinaAreaSelectUIView_synchronizedScrollPositionX");
        scroll.Enabled = isOwner;
        // The owner writes the position and the others follow it. Skip(1) drops the first value
        // they receive, so their row stays put until the next one.
        if (isOwner)
            scroll.Moved.Subscribe(_ => position.SetValue(content.Position.X)).AddTo(this);
        else
            position.GetReactivePropertyOfHost().Skip(1).Subscribe(x => content.Position = content.Position with { X = x }).AddTo(this);
        // With two areas and a minimum of four, indexes 2 and 3 yield null and become locked
        // fillers.
        for (var i = 0; i < Math.Max(areas.Count, _buttonNumMin); i++)
            CreateButton(areas.ElementAtOrDefault(i), scroll.Content, isOwner);
        // An unknown default falls back to the first area. With no areas the id is 0, and there is
        // no button to focus.
        SelectAreaButton(_buttons.ContainsKey(defaultSelectedId) ? defaultSelectedId : _buttons.Keys.FirstOrDefault());
    }

    public void SelectAreaButton(int areaId)
    {
        foreach (var (id, button) in _buttons)
            button.SetFocus(id == areaId);
    }

    private void CreateButton(MarinaAreaEntity? area, SceneObject parent, bool isOwner)
    {
        var button = _container.Instantiate(_buttonTemplate, parent);
        button.Initialize(area?.AreaName ?? "", isLimited: area is null, isOwner);
        if (area is null)
            return;
        button.Owner.Name = $"Area{area.AreaId}";
        _buttons[area.AreaId] = button;
        button.OnClickAreaButton.Subscribe(_ => _selected.OnNext(area.AreaId)).AddTo(this);
    }
}

[Needs(typeof(GameButton))]
public sealed class MarinaAreaSelectButton : Component
{
    [Inject]
    private readonly SoundManager _soundManager;

    [Authored]
    private readonly TextGraphic _label;

    [Authored]
    private readonly SceneObject _iconLock;

    [Authored]
    private readonly SceneObject _focus;

    [Authored]
    private readonly Color _focusColor = Color.White;

    private Color _restColor;

    public Observable<Unit> OnClickAreaButton => Owner.Require<GameButton>().Clicked;

    public void Initialize(string locationName, bool isLimited, bool isOwner)
    {
        _label.Text = locationName;
        _iconLock.Active = isLimited;
        // Taken before any focus colours the label, so Initialize must run before SetFocus, which
        // restores this colour.
        _restColor = _label.Color;
        Owner.GetOrAdd<CanvasGroup>().Alpha = isLimited ? 0.5f : 1;
        // A filler has no name to fit, so its width is set to its height, which makes it square.
        if (isLimited)
            Owner.Rect.SizeDelta = new Vector2(Owner.Rect.SizeDelta.Y);
        Owner.Require<GameButton>().Taps(isOwner && !isLimited).Subscribe(_ => _soundManager.PlaySE(VodoSoundNames.SeButtonSelect02)).AddTo(this);
    }

    public void SetFocus(bool isFocus)
    {
        _focus.Active = isFocus;
        _label.Color = isFocus ? _focusColor : _restColor;
    }
}
