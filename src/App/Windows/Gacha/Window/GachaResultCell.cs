/*
 * Fills one cell for a drawn item of either gacha, or for a colour on offer. Both Show methods end
 * in ShowBadges, which sets plate, stars and badges anew, so a cell can be used again for another
 * item. They leave the selection frame as it is, while ShowAsChoice sets it too.
 */
namespace Tesmira.Features;

/// <summary>A drawn item on a plate in the colour of its rarity, with its stars and badges.</summary>
public sealed class GachaResultCell : Component
{
    /// <summary>The plates for up to two stars, for three, and for more.</summary>
    [Authored(Count = 3)]
    private readonly List<SceneObject> _plates = [];

    [Authored("RarityStar")]
    private readonly List<SceneObject> _rarityStars = [];

    [Authored]
    private readonly TextureImage _icon;

    [Authored]
    private readonly SceneObject _gachaNewBadge;

    [Authored]
    private readonly Image _guarantee;

    [Authored]
    private readonly TextGraphic _guaranteeText;

    /// <summary>Shown while the item is selected.</summary>
    [Authored]
    public SceneObject FrameOnImage { get; private set; }

    [Authored]
    public Button ExchangeButton { get; private set; }

    public Observable<Unit> Clicked => Owner.Require<Button>().Clicked;
    public GachaItem? Item { get; private set; }

    public void Show(GachaItem item, int guaranteeType, GachaService gachaService)
    {
        // Item is null at first, so the first call loads the icon. Showing the same id again skips
        // the icon and its scale and refreshes just the badges.
        if (item.ItemId != Item?.ItemId)
        {
            gachaService.FetchGachaItemIcon(_icon, item);
            _icon.Owner.LocalScale = new Vector3(
                gachaService.GetPreferredPartsSet(item) is { } preferred ? ClosetItemView.GetIconShrinkRate(preferred.PartsSet) : 1
            );
        }
        Item = item;
        ShowBadges(item.Rarity, item.Duplicated, guaranteeType);
    }

    public void Show(FurnitureGachaItem item, FurnitureGachaService service)
    {
        _icon.Enabled = false;
        service.FetchGachaItemIcon(_icon, item.FurnitureId);
        ShowBadges(item.RarityValue, item.Duplicated, guaranteeType: 0);
    }

    private void ShowBadges(int rarity, bool isDuplicated, int guaranteeType)
    {
        // Rarity 1 and 2 give plate 0, 3 gives plate 1, 4 and 5 give plate 2. The clamp also keeps
        // the rarity 0 of a choice on plate 0.
        foreach (var (index, plate) in _plates.Index())
            plate.Active = index == Math.Clamp(rarity - 2, 0, 2);
        foreach (var (index, star) in _rarityStars.Index())
            star.Active = index < rarity;
        _gachaNewBadge.Active = !isDuplicated;
        _guarantee.Owner.Active = guaranteeType != 0;
        _guarantee.Sprite = GachaRarityGuaranteeResourceGet.GetFrameImage(guaranteeType);
        _guaranteeText.Text = GachaRarityGuaranteeResourceGet.GetText(guaranteeType);
    }

    /// <summary>Shows the item as a colour to choose from, without stars or badges.</summary>
    public void ShowAsChoice(GachaItem item, bool isSelected, GachaService gachaService)
    {
        // Rarity 0 lights no star, and Duplicated hides the new badge.
        Show(item with { Rarity = 0, Duplicated = true }, 0, gachaService);
        // Show has stored the altered copy, so the real item is put back for those who read Item.
        Item = item;
        FrameOnImage.Active = isSelected;
    }
}
