/*
 * Shows one parts set as a cell of the closet grid. Init supplies the icon loader and the rule for
 * the pictured colour, and has to come before SetData if a picture is to appear. SetData binds an
 * item, sizes its icon and asks the ClosetIconHold for the picture, while ApplyStatus can be
 * called alone to redraw the flags, the cell's size and the footer. A click reports whichever item
 * is bound at that moment.
 */
namespace Tesmira.Features;

/// <summary>One item of the grid: its icon, whether it is worn or new, and in some lists its rarity or price.</summary>
public sealed class ClosetItemView : Component
{
    public const float CellWidth = 68.6f;
    public const float CellBaseHeight = 68.6f;
    /// <summary>
    /// Leaves 17 units below the 68.6 of a plain cell for the stars or the price.
    /// </summary>
    public const float CellContainsFooterHeight = 85.6f;

    private const float ShrunkenIconScale = 0.889f;

    /// <summary>
    /// The first click passes at once and starts the pause. A second one after 0.3 s is dropped,
    /// one after 0.5 s counts as a new click.
    /// </summary>
    private static readonly TimeSpan DoubleClickTime = TimeSpan.FromSeconds(0.4);

    [Authored]
    private readonly Vector2 _iconBaseSize = new(58);

    [Authored]
    private readonly Image _icon;

    [Authored]
    private readonly SceneObject _outline;

    [Authored]
    private readonly SceneObject _newBadge;

    [Authored("RarityStar")]
    private readonly List<SceneObject> _rarityStars = [];

    [Authored]
    private readonly SceneObject _footerCoin;

    [Authored]
    private readonly SceneObject _avatarPoint;

    [Authored]
    private readonly TextGraphic _footer;

    [Authored]
    private readonly SceneObject _allAcquired;

    [Authored]
    private readonly SceneObject _discount;

    [Authored]
    private readonly TextGraphic _discountText;

    /// <summary>
    /// Null until Init, so an item bound earlier gets its flags and footer, but no picture.
    /// </summary>
    private ClosetIconHold? _hold;
    /// <summary>
    /// Decides both which picture is loaded and which colour counts as owned in the footer, so the
    /// two agree.
    /// </summary>
    private Func<PartsSet, string> _colorOf = static _ => ClosetIconLoader.FirstColor;
    private PartsSet? _partsSet;

    /// <summary>Without the second click of a double click, which would take the item off again.</summary>
    public Observable<PartsSet> OnClick =>
        Owner.Require<Button>().Clicked.ThrottleFirst(DoubleClickTime).Where(_ => _partsSet is not null).Select(_ => _partsSet!);

    /// <summary>Icons that fill their picture to the edge are shown smaller, with a margin.</summary>
    public static float GetIconShrinkRate(PartsSet partsSet) =>
        partsSet switch
        {
            { IsBlank: true } => 1,
            {
                CategoryEnum: PartsSetCategory.Hair
                    or PartsSetCategory.Wig
                    or PartsSetCategory.Ears
                    or (>= PartsSetCategory.Tops and <= PartsSetCategory.Shoes)
                    or PartsSetCategory.AccessoryGlasses
                    or PartsSetCategory.AccessoryBody
                    or PartsSetCategory.Background
                    or PartsSetCategory.Floor
            } => ShrunkenIconScale,
            { CategoryEnum: PartsSetCategory.AccessoryArms } when partsSet.CodeName.StartsWith("AA", StringComparison.Ordinal) => ShrunkenIconScale,
            _ => 1,
        };

    /// <param name="colorOf">The colour in which an item is pictured.</param>
    public void Init(ClosetIconLoader closetIconLoader, Func<PartsSet, string> colorOf)
    {
        _colorOf = colorOf;
        _hold = new ClosetIconHold(
            closetIconLoader,
            icon =>
            {
                _icon.Sprite = icon;
                // A null icon switches the image off, and the next real one switches it on again.
                _icon.Enabled = icon != null;
            }
        );
    }

    public void SetData(PartsSet partsSet, bool showFooter)
    {
        _partsSet = partsSet;
        Owner.Name = partsSet.CodeName;
        ApplyStatus(showFooter, partsSet);
        // Starts from the base size, not from the present one, so a cell that is bound again and
        // again does not keep shrinking. A shrunken icon measures 58 × 0.889, about 51.6.
        _icon.Owner.Rect.SizeDelta = _iconBaseSize * GetIconShrinkRate(partsSet);
        _hold?.Set(partsSet, _colorOf(partsSet));
    }

    public void ApplyStatus(bool showFooter, PartsSet item)
    {
        _outline.Active = item.Selected;
        _newBadge.Active = item.NewAcquired;
        Owner.Rect.SizeDelta = new Vector2(CellWidth, ClosetCell.GetCellHeight(showFooter));
        // A rarity of 3 lights the stars 0, 1 and 2. A rarity of 0 lights none and leaves the
        // footer to the price.
        for (var star = 0; star < _rarityStars.Count; star++)
            _rarityStars[star].Active = showFooter && item.Rarity > star;

        var isForSale = showFooter && item.Rarity == 0;
        // The blank item does not count as owned. For others it is enough that the pictured colour
        // is owned, even if further colours can still be bought.
        var isOwned = isForSale && !item.IsBlank && (item.IsAllAcquiredInAvailable || IsOwnedAsPictured(item));
        var showsPrice = isForSale && !isOwned;
        // Needs a price above zero, so an owned item that costs nothing gets neither this mark nor
        // a price.
        _allAcquired.Active = isOwned && item.ConsumeAmount > 0;
        _footerCoin.Active = showsPrice && item.ConsumeType == Api.ShopConsumeType.Coin;
        _avatarPoint.Active = showsPrice && item.ConsumeType == Api.ShopConsumeType.AvatarPoint;
        _footer.Owner.Active = showsPrice && item.ConsumeAmount > 0;
        _discount.Active = isForSale && item.ConsumeDiscountPercent > 0;
        // The old price text may stay, since its object has just been switched off.
        if (!isForSale)
            return;
        _footer.Text = item.ConsumeAmount.ToString("#,0", Localizer.Culture);
        _footer.Color = item.ConsumeAmountDiscounted ? ColorUtil.FenwyRed : ColorUtil.QuildaBlack;
        _discountText.Text = $"{item.ConsumeDiscountPercent}%OFF";
    }

    /// <summary>
    /// Changes the alpha alone and leaves the button as it is, so a grayed item still reports
    /// clicks.
    /// </summary>
    public void EnableGrayed(bool isGrayed) => _icon.Color = _icon.Color with { A = isGrayed ? 0.25f : 1 };

    /// <summary>
    /// The item stays bound and clickable. SetData brings its picture back.
    /// </summary>
    public void UnloadIcon() => _hold?.Set(null);

    /// <summary>A price below a colour that the user has already bought would look as if it had to be paid again.</summary>
    private bool IsOwnedAsPictured(PartsSet item) => item.Color?.IsAcquired(GachaPartsSet.IndexOf(_colorOf(item))) == true;

    protected override void OnDestroy() => _hold?.Dispose();
}
