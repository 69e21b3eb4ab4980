/*
 * Keeps a row of colour circles in step with the item worn on one closet page. Init builds one
 * circle per palette colour; after that, a change of the displayed category or of the page's list
 * leads to UpdateSelectedItem, which picks the item and refits the circles to it. A click goes to
 * ClosetService through Choose, and the change of SelectedTextures comes back to Mark, which sets
 * the rings and feeds the editor. The skin page follows SelectedSkinColor instead.
 */
namespace Tesmira.Features;

/// <summary>The colours of the worn item on a page, and a button to the editor where they can be mixed.</summary>
public sealed class SelectColorView : Component
{
    public const float Height = 52;

    /// <summary>
    /// In palette order: a circle's position is the colour index that UpdateColorBar passes to the
    /// item, so the list must not be sorted or thinned out. Unavailable colours are hidden, not
    /// removed.
    /// </summary>
    private readonly List<ColorSelectionCircleView> _circles = [];

    [Authored]
    private readonly SceneObject _colorBar;

    [Authored]
    private readonly ScrollView _colorViewScroll;

    [Authored]
    private readonly Button _rainbow;

    [Authored]
    private readonly SceneObject _rainbowRing;

    [Authored]
    private readonly ObjectTemplate _circleTemplate;

    [Authored]
    private readonly ObjectTemplate? _hsvTemplate;

    [Inject]
    private readonly Container _container;

    [Inject]
    private readonly ClosetService _closetService;

    [Inject]
    private readonly ClosetStatus _closetStatus;

    private PartsSetCategory _category;
    /// <summary>
    /// Created when first opened, then kept and only shown or hidden.
    /// </summary>
    private HsvSlider? _editor;
    private IReadOnlyList<PartsSet> _items = [];
    private PartsSet? _selected;

    private bool IsDisplayed => _closetStatus.DisplayedCategory.Value == _category;
    private bool IsSkin => _category == PartsSetCategory.Original;
    /// <summary>
    /// Null if no item is selected or the service finds no texture for it.
    /// </summary>
    private SelectedTexture? Current => _selected is null ? null : _closetService.FindTextureOf(_selected);

    /// <summary>Mixed colours are told apart by their values, all others by their index in the palette.</summary>
    public static bool IsSameSelectedTexture(SelectedTexture selectedTexture, SelectColor target) =>
        ClosetCategoryUtil.IsAvailableHsvSlider(selectedTexture.Category)
            ? selectedTexture.Texture.IsSameHexColors(target)
            : selectedTexture.Texture.TextureName == target.TextureName;

    public void Init(ClosetTab tab)
    {
        _category = tab.Category;
        foreach (var color in ColorUtil.FetchColors(_category))
        {
            var circle = _circleTemplate.Create(_colorViewScroll.Content).Require<ColorSelectionCircleView>();
            _circles.Add(circle);
            circle.Owner.Name = $"color{_circles.Count}";
            circle.Setup(color);
            // Clicks count only while this page is the displayed one.
            circle.OnClick.Where(_ => IsDisplayed).Subscribe(Choose).AddTo(this);
        }
        _rainbow.Owner.Active = ClosetCategoryUtil.IsAvailableHsvSlider(_category);
        _rainbow.Clicked.Subscribe(_ => SetColorAndTableActive(false)).AddTo(this);
        // Pulls the right edge of the scroll area in by the button's width, so that the circles
        // don't run beneath it.
        if (_rainbow.Owner.Active)
            _colorViewScroll.Owner.Rect.OffsetMax = new Vector2(-_rainbow.Owner.Rect.SizeDelta.X, 0);

        // Skin is not tied to an item, so the subscriptions below, which look for one, are left
        // out.
        if (IsSkin)
        {
            _closetService.SelectedSkinColor.Subscribe(MarkSkin).AddTo(this);
            return;
        }
        _closetService.SelectedTextures.Where(_ => IsDisplayed).Subscribe(_ => Mark()).AddTo(this);
        // Changes are ignored while another page is displayed; this catches up when the page comes
        // into view.
        _closetStatus.DisplayedCategory.Subscribe(_ => UpdateSelectedItem()).AddTo(this);
    }

    /// <summary>Sets the page's items. Called after every change of what is worn.</summary>
    public void SetPartsSetListInCategory(IReadOnlyList<PartsSet> list)
    {
        _items = list;
        UpdateSelectedItem();
    }

    /// <summary>
    /// Null gives false, as no item's id equals null.
    /// </summary>
    public bool ExistsInCategory(PartsSet? partsSet) => _items.Any(item => item.Id == partsSet?.Id);

    /// <summary>Shows or hides the colour bar. It stays hidden if there is nothing to choose.</summary>
    public void SetColorCirclesActive(bool isActive) =>
        _colorBar.Active =
            isActive
            && _selected is { IsBlank: false, CategoryEnum: not PartsSetCategory.AvatarEmote }
            && HasColors(_selected)
            && !_closetService.IsCustomColorInAvatarShop(_selected.CategoryEnum);

    /// <summary>Mouths, ears and scenes that were painted as a whole have no colours to choose.</summary>
    private static bool HasColors(PartsSet item) => item.AvailableColorsCount > 0 || item.Parts.Any(BackgroundPiece.TakesColor);

    /// <summary>Shows the items with their palette, or the editor in their place.</summary>
    public void SetColorAndTableActive(bool isActive)
    {
        if (!isActive && _editor == null && _hsvTemplate != null)
        {
            _editor = _container.Instantiate(_hsvTemplate, Owner).Require<HsvSlider>();
            _editor.Init(_category, _circleTemplate);
            _editor.OnCloseButtonClick.Subscribe(_ => SetColorAndTableActive(true)).AddTo(this);
        }
        // Without a template there is no editor to switch to, and the items stay as they are.
        if (_editor == null)
            return;
        _editor.Owner.Active = !isActive;
        _closetStatus.IsHsvUiDisplayed.Value = !isActive;
        // Hands the current colour to the editor, which would otherwise open without one after
        // being created.
        Mark();
    }

    private void UpdateSelectedItem()
    {
        if (!IsDisplayed)
            return;
        var previousId = _selected?.Id;
        // The item touched last wins if it belongs to this page. Otherwise it is the last worn one
        // that does, or null if there is none.
        _selected = ExistsInCategory(_closetService.LastSelectedPartsSet)
            ? _closetService.LastSelectedPartsSet
            : _closetService.SelectedPartsSets.CurrentValue.LastOrDefault(ExistsInCategory);
        // Runs before the return below, so that the bar is also hidden when no item is selected.
        SetColorCirclesActive(true);
        if (_selected is null || _closetService.IsCustomColorInAvatarShop(_selected.CategoryEnum))
            return;
        UpdateColorBar(_selected);
        // Scrolls only when the item has changed; choosing another colour of the same item leaves
        // the row where it is.
        if (previousId != _selected.Id)
            ScrollUtil.FocusHorizontal(_circles.Find(static circle => circle.Selected)?.Owner, _colorViewScroll);
    }

    /// <summary>Shows the item's colours, and selects one if it has none yet: an item without a colour is not drawn.</summary>
    private void UpdateColorBar(PartsSet item)
    {
        var colors = item.GetAvailableColors();
        var palette = ColorUtil.FetchColors(item.CategoryEnum);
        var isMixed = ClosetCategoryUtil.IsAvailableHsvSlider(item.CategoryEnum);
        var current = Current;

        // Every piece of clothing has its own colours: the second of one shirt is not that of another. So a new one gets its first colour, as
        // on its icon.
        var isNew = colors is { Count: > 0 } && !isMixed && current is { PartsSetId: >= 0 } && current?.PartsSetId != item.Id;
        // Starts as the first available colour and gives way to a circle that matches the worn
        // colour, unless the item is new. With colours 1, 3 and 4 available and 4 worn, it goes
        // from 1 to 4; for a new item it stays at 1.
        SelectColor? offer = null;
        foreach (var (index, circle) in _circles.Index())
        {
            circle.Owner.Active = item.IsAvailableColorIndex(index);
            if (!circle.Owner.Active)
                continue;
            // The item's own colour at this index, or the palette's if the item lists none.
            var color = colors is { Count: > 0 } ? ClosetService.ColorOf(item, PartsSet.IdOf(index)) : palette[index];
            circle.Setup(color, _closetService.IsModeAvatarShop && !item.IsBlank && item.IsAcquiredColorIndex(index));
            if (isMixed)
                circle.Paint(color.HexColor1);
            if (offer is null || (!isNew && current is { } worn && IsSameSelectedTexture(worn, color)))
                offer = color;
        }
        // Skipped when the current texture already belongs to this item, so a refresh does not
        // overwrite the user's choice.
        if (offer is { } choice && current?.PartsSetId != item.Id)
            _closetService.SelectTexture(choice, item.CategoryEnum, item.Id, isForceOverwrite: isNew);
        Mark();
    }

    private void Choose(SelectColor color)
    {
        // -1 stands for no item, as on the skin page.
        var id = _selected?.Id ?? -1;
        // Compared before SelectTexture, while Current still holds the old colour. Choosing the
        // same colour again is not logged.
        if (Current is { Texture.TextureName: not "" } current && !current.Texture.IsSameHexColors(color))
            _closetService.LogTriedOn(id, color);
        _closetService.SelectTexture(color, _selected?.CategoryEnum ?? _category, id, isForceOverwrite: true);
        // Only ever raises the flag: a choice that leaves no edits does not clear one set earlier.
        _closetStatus.IsPartsSetDirty.Value |= _closetService.HasEdits;
    }

    private void Mark()
    {
        if (Current is not { } current)
            return;
        _circles.ForEach(circle => circle.Selected = IsSameSelectedTexture(current, circle.Texture));
        // No matching circle means a colour from the editor, so the ring moves to the rainbow
        // button.
        _rainbowRing.Active = !_circles.Exists(static circle => circle.Selected);
        if (_editor != null)
            _editor.UpdateSelectedTexture(current);
    }

    private void MarkSkin(SelectColor skin)
    {
        // Colour values decide if any circle has them; only otherwise are names compared. The test
        // is made once for the whole row, so the two ways never mix.
        var isByValue = _circles.Exists(circle => circle.Texture.IsSameHexColors(skin));
        _circles.ForEach(circle =>
            circle.Selected = isByValue ? circle.Texture.IsSameHexColors(skin) : circle.Texture.TextureName == skin.TextureName
        );
    }
}
