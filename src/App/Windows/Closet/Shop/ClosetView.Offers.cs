namespace Tesmira.Features;

// The controls of a gacha and of a shop, and the room that the sheet makes for them.
public sealed partial class ClosetView
{
    private const float PagesHeightInGacha = 160;
    private const float CategoriesHeight = 62;
    private const float ShopLinksHeight = 32;
    private const float RewardHeight = 52;

    /// <summary>What a wide window keeps free above the sheet: for its buttons, and for those at the window's upper edge.</summary>
    private const float HeightAboveSheet = 176;

    /// <summary>Another row of the user's own items. Most categories would leave a higher sheet empty.</summary>
    private const float MaxSheetGrowth = 116;

    /// <summary>What a sheet wider than usual leaves of the window.</summary>
    private const float WidthBesideWideSheet = 600;

    /// <summary>Up to this width the pictures of the items stay sharp.</summary>
    private const float MaxSheetWidth = 581;

    [Authored]
    private readonly SceneObject _sheet;

    [Authored]
    private readonly SceneObject _pages;

    [Authored]
    private readonly SceneObject _stageArea;

    [Authored]
    private readonly GachaPurse _purse;

    [Authored]
    private readonly GachaDrawArea _drawArea;

    [Authored]
    private readonly SceneObject _nextReward;

    [Authored]
    private readonly Button _shopPurchaseButton;

    [Authored]
    private readonly SceneObject _shopLinks;

    [Authored]
    private readonly Button _shopTermButton;

    [Authored]
    private readonly Button _shopHistoryButton;

    /// <summary>The sheet's height in a narrow window, where the avatar stands above it.</summary>
    private float _lowSheetHeight;

    private float _leastSheetWidth;

    public Observable<Unit> OnClickShopPurchase => _shopPurchaseButton.OnClickAsObservableSafety();
    public Observable<Unit> OnClickShopTerm => _shopTermButton.Clicked;
    public Observable<Unit> OnClickShopPurchaseHistory => _shopHistoryButton.Clicked;

    public void UpdateShopPurchaseButton(int countInCart)
    {
        _shopPurchaseButton.Interactable = countInCart > 0;
        _shopPurchaseButton.Owner.GetBelow<TextGraphic>(inactiveToo: true)!.Text =
            Localizer.GetString(Label.AvatarShopClosetButtonPurchase) + (countInCart > 0 ? $" {countInCart}" : "");
    }

    private void StartOffers()
    {
        _lowSheetHeight = _sheet.Rect.SizeDelta.Y;
        _leastSheetWidth = _sheet.Rect.MaxWidth;
        Owner.Rect.Changed.Subscribe(_ => FitSheet()).AddTo(this);
        if (!_closetService.IsTryingOn)
            return;
        var isShop = _closetService.IsModeAvatarShop;
        // There is nothing to reset, and further up the coins' offer would cover it.
        _magicStickButton.Owner.Rect.Position = _resetButton.Owner.Rect.Position;
        _purse.Owner.Active = true;
        _purse.Tickets.Active = !isShop;
        _drawArea.Owner.Active = !isShop;
        _shopPurchaseButton.Owner.Active = isShop;
        _shopLinks.Active = isShop;

        // The button for the next reward would cover the feet.
        if (!isShop)
            _stageArea.Rect.OffsetMin += new Vector2(0, RewardHeight);
        _shopTermButton.Owner.Active = Localizer.ShouldShowTokushou();
        if (isShop)
            ResizeSheet(_lowSheetHeight + ShopLinksHeight, ShopLinksHeight);
        else
            _drawArea.Height.Subscribe(height => ResizeSheet(CategoriesHeight + PagesHeightInGacha + height, height)).AddTo(this);
        _closetService.CustomMode.Subscribe(mode => ShowOffer(mode, isShop)).AddTo(this);
    }

    private void ShowOffer(ClosetCustomMode mode, bool isShop)
    {
        _drawArea.Show(mode.GachaOne);
        _nextReward.Active = mode.GachaOne is not null;
        _sheet.GetOrAdd<CanvasGroup>().Alpha = mode.IsLoading ? 0 : 1;
        if (!mode.IsLoading)
            _purse.Campaign.UpdateCampaignBalloonView(isShop);
    }

    /// <param name="below">How much of the sheet lies below its pages.</param>
    private void ResizeSheet(float sheetHeight, float below)
    {
        _lowSheetHeight = sheetHeight;
        _pages.Rect.OffsetMin = new Vector2(0, below);
        FitSheet();
    }

    /// <summary>
    /// From the width on at which the avatar stands beside the sheet: the wider the window, the higher and then the wider is the sheet, with more and
    /// larger items.
    /// </summary>
    private void FitSheet()
    {
        var widthWithAvatar = _leastSheetWidth * AnchoredRect.MaxStretch;
        var window = Owner.Rect.Area.Size;
        var maxGrowth = _closetService.IsTryingOn ? float.PositiveInfinity : MaxSheetGrowth;
        var mostGrowth = Math.Clamp(window.Y - HeightAboveSheet - _lowSheetHeight, 0, maxGrowth);
        var height = _lowSheetHeight + Math.Clamp(window.X - widthWithAvatar, 0, mostGrowth);
        _stageArea.Rect.OffsetMin += new Vector2(0, height - _sheet.Rect.SizeDelta.Y);
        _sheet.Rect.SizeDelta = _sheet.Rect.SizeDelta with { Y = height };
        // The cart, which is as wide as all sheets, covers that of a shop.
        var maxWidth = _closetService.IsModeAvatarShop ? _leastSheetWidth : MaxSheetWidth;
        _sheet.Rect.MaxWidth = Math.Clamp(window.X - WidthBesideWideSheet, _leastSheetWidth, maxWidth);
    }
}
