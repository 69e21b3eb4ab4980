/*
 * Lists the prizes of a furniture gacha and offers its draw buttons. OnCreate checks the launch
 * option: in the gacha's own window the panel is fixed, elsewhere it gets the handlers that slide
 * it away. A new gacha, changed prices or changed tickets lead to UpdateConsumeTypes, which
 * decides the buttons shown and the height of their row. A click looks up the price anew and hands
 * it to the service, which asks the user and draws. The prize cells aren't part of that: they
 * change only through SetupGacha.
 */
namespace Tesmira.Features;

/// <summary>The panel of a furniture gacha: prizes and draw buttons. It is fixed in the gacha's own window, and slides into a room or live.</summary>
public sealed class FurnitureGachaView : Component
{
    /// <summary>
    /// Also used by the result dialog, so both balloons have the same colour. Color takes parts
    /// from 0 to 1, hence the division by 255.
    /// </summary>
    public static readonly Color DiscountAvailableRed = new(247 / 255f, 61 / 255f, 73 / 255f, 1);

    private const int FurnitureTableDefaultHeight = 248;
    private const int FurnitureTableWithShowroomChangeHeight = 204;
    private const int GachaAndTermDefaultPreferredHeight = 108;
    private const int GachaAndTermBalloonHeightByLine = 15;
    private const float CoinAndTicketDefaultHeight = 38;
    private const float CoinAndTicketWithCampaignHeight = 56;

    [Authored]
    private readonly Button _gachaListButton;

    [Authored]
    private readonly TextGraphic _gachaName;

    [Authored]
    private readonly GachaPurse _purse;

    [Authored]
    private readonly LayoutItem _coinAndTicket;

    [Authored]
    private readonly ShowroomChangeView _showroomChangeView;

    [Authored]
    private readonly ScrollView _furnitureTable;

    [Authored]
    private readonly ObjectTemplate _furnitureItem;

    [Authored]
    private readonly LayoutItem _gachaAndTerm;

    [Authored]
    private readonly GachaDrawButton _ticketDrawButton;

    [Authored]
    private readonly GachaDrawButton _coinDrawButton;

    [Authored]
    private readonly GachaDrawButton _coin10DrawButton;

    [Authored]
    private readonly Button _oddsButton;

    [Authored]
    private readonly Button _termButton;

    [Inject]
    private readonly FurnitureGachaService _service;

    [Inject]
    private readonly LiveClosetStatus _liveClosetStatus;

    [Inject]
    private readonly CoinService _coinService;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly IScreenService _screenService;

    [Inject]
    private readonly EventLogger _eventLogger;

    public Observable<Unit> OnClickGachaListButton => _gachaListButton.Clicked;
    public Observable<int> OnClickShowroom => _showroomChangeView.OnClickShowroomChangeButton;

    /// <summary>
    /// Created on first use and then kept, so opening and closing work on the same helper.
    /// </summary>
    private GachaLayerOpenCloseHelper Slide => field ??= new(Owner);

    /// <summary>Shows the prizes of the service's gacha. Null changes nothing.</summary>
    public void SetupGacha(FurnitureGacha? gacha)
    {
        // Runs before the null check, so coins are set up even if the gacha failed to load.
        _coinService.Init();
        if (gacha is null)
            return;
        _gachaName.Text = gacha.Name;
        // The panel can be filled again for another gacha, so the old cells go first. Without this
        // the new prizes would be added below them.
        _furnitureTable.Content.DestroyChildren();
        // The flag is set on a copy. The gacha's own items, from which the service builds draw
        // results, keep theirs.
        foreach (var item in gacha.Items)
            _furnitureItem.Create(_furnitureTable.Content).Require<GachaResultCell>().Show(item with { Duplicated = true }, _service);
        _furnitureTable.Content.Rect.Position = Vector2.Zero;
    }

    public void SetupShowroomChangeView(int num, int selectedIndex)
    {
        _showroomChangeView.Setup(num, selectedIndex);
        // With 0 or 1 showrooms there is nothing to choose and the table is 248 high. From 2 on it
        // gives up 44 and is 204 high.
        _furnitureTable.Owner.Require<LayoutItem>().PreferredHeight = num < 2 ? FurnitureTableDefaultHeight : FurnitureTableWithShowroomChangeHeight;
    }

    public void OpenAndSetupForLiveFurnitureGacha()
    {
        Slide.Open(() => _screenService.SetCurrentParticularScreen(ParticularScreenType.LiveFurnitureGachaItemList, Owner.Deactivated));
        _purse.Campaign.UpdateCampaignBalloonView(isShop: false);
    }

    /// <summary>
    /// Bound to enabling and disabling, so the flag also follows when the presenter switches the
    /// panel's object on or off.
    /// </summary>
    protected override void OnEnable() => _liveClosetStatus.IsFurnitureGachaOpen.Value = true;

    protected override void OnDisable() => _liveClosetStatus.IsFurnitureGachaOpen.Value = false;

    protected override void OnCreate()
    {
        var isInWindow = FurnitureGachaLaunchOption.MatchType(_appDataHolder.LaunchOption);
        _gachaListButton.Owner.Active = !isInWindow;
        // Outside the gacha's own window a tap on the panel's area closes it. In that window no
        // such handler is attached, so the area takes no taps.
        Owner.Require<HitArea>().Enabled = !isInWindow;
        _termButton.Owner.Active = Localizer.ShouldShowTokushou();
        if (!isInWindow)
        {
            Owner
                .On(PointerAction.Click)
                .AsUnitObservable()
                .Merge(_gachaListButton.Clicked)
                .Merge(BackKeyHelper.PressesFor(_gachaListButton))
                .Subscribe(_ => Slide.Close())
                .AddTo(this);
            Owner.Find("Vertical")!.On(PointerAction.Click).Subscribe().AddTo(this); // keeps taps on the menu from closing it
            // Decorating happens in the room behind the panel, so it closes without sliding.
            _service.NowDecorate.Subscribe(_ => Slide.CloseImmediately()).AddTo(this);
        }
        _termButton.Clicked.Subscribe(_ => _service.ShowTokushouWebView()).AddTo(this);
        _oddsButton.Clicked.Subscribe(_ => _service.ShowOddsWebView()).AddTo(this);
        // Both sources matter, since the ticket button depends on the price and on the amount.
        // They emit their current value on subscribing, so the buttons are set at once: without a
        // gacha there are no prices, and they are hidden. Prices that change within the same gacha
        // arrive here too, as the service publishes it again.
        _service
            .CurrentFurnitureGacha.AsUnitObservable()
            .Merge(_service.UserTickets.AsUnitObservable())
            .Subscribe(_ => UpdateConsumeTypes())
            .AddTo(this);
    }

    protected override void OnStart()
    {
        SetupDrawButton(_ticketDrawButton, EventLogs.FurnitureGachaDrawTicketOne, FurnitureGachaConsumeType.Ticket, 1);
        SetupDrawButton(_coinDrawButton, EventLogs.FurnitureGachaDrawCoinOne, FurnitureGachaConsumeType.Coin, 1);
        SetupDrawButton(_coin10DrawButton, EventLogs.FurnitureGachaDrawCoin10Ren, FurnitureGachaConsumeType.Coin, FurnitureGachaConsume.Times10Ren);
        // NativeState also changes for other reasons. Only a new campaign status gets through, so
        // the layout isn't redone each time.
        _appDataHolder
            .NativeState.Select(static state => state.CoinCampaignStatus)
            .DistinctUntilChanged()
            .Subscribe(UpdateCoinCampaignStatus)
            .AddTo(this);
    }

    /// <returns>Whether it has a balloon.</returns>
    private static bool UpdateButton(GachaDrawButton button, FurnitureGachaConsume? consume)
    {
        // A button without a price is hidden and can't have a balloon.
        button.Owner.Active = consume is not null;
        if (consume is null)
            return false;
        button.SetDrawText(Localizer.GetString(consume.Is10Ren ? Label.GachaDraw10WithCount : Label.GachaDrawWithCount));
        button.ShowsBonusLabel = consume.BonusType == FurnitureGachaConsumeBonusType.AvatarPoint500;
        // A discount whose remaining count is 0 is treated like none. The balloon must be hidden
        // explicitly, because the same button may have shown one before the last discounted draw.
        if (consume.Discount is not { RemainingCount: > 0 } discount)
        {
            button.SetRegularAmount(consume.AmountToString());
            button.HideBalloon();
            return false;
        }
        button.SetDiscountAmount(consume.DiscountedAmountToString()!, consume.AmountToString());
        button.ShowBalloon(discount.Message, "", DiscountAvailableRed);
        return true;
    }

    /// <summary>
    /// Null while no gacha is loaded, or if it doesn't offer this kind of draw.
    /// </summary>
    private FurnitureGachaConsume? GetConsume(FurnitureGachaConsumeType type, long times) =>
        _service.CurrentFurnitureGacha.CurrentValue?.FindConsume(type, times, GachaTicket.NormalId);

    /// <summary>
    /// The price is looked up at each click instead of being kept, so a draw uses the latest
    /// prices. If there is none, the click is dropped before it is logged.
    /// </summary>
    private void SetupDrawButton(GachaDrawButton button, EventLogDefinition<long> log, FurnitureGachaConsumeType type, long times) =>
        button
            .OnClick.Select(_ => GetConsume(type, times))
            .WhereNotNull()
            .Subscribe(consume =>
            {
                _eventLogger.Log(log, _service.FurnitureGachaId);
                _service.RequestDrawConfirm(consume, Lifetime);
            })
            .AddTo(this);

    private void UpdateConsumeTypes()
    {
        // Only the normal ticket counts. With none left, the ticket button gets null as its price
        // and disappears.
        var hasTickets = GachaTicket.FindAmountByTypeId(_service.UserTickets.CurrentValue, GachaTicket.NormalId) > 0;
        // Not "||", which would leave out the buttons after the first balloon.
        var hasBalloon =
            UpdateButton(_ticketDrawButton, hasTickets ? GetConsume(FurnitureGachaConsumeType.Ticket, 1) : null)
            | UpdateButton(_coinDrawButton, GetConsume(FurnitureGachaConsumeType.Coin, 1))
            | UpdateButton(_coin10DrawButton, GetConsume(FurnitureGachaConsumeType.Coin, FurnitureGachaConsume.Times10Ren));
        // The buttons stand for one row, so the extra height is added once: 108 without a balloon,
        // 123 with one or with three.
        _gachaAndTerm.PreferredHeight = GachaAndTermDefaultPreferredHeight + (hasBalloon ? GachaAndTermBalloonHeightByLine : 0);
    }

    private void UpdateCoinCampaignStatus(int status)
    {
        // A status above 0 makes the row 56 high instead of 38, before the campaign balloon is
        // updated.
        _coinAndTicket.PreferredHeight = status > 0 ? CoinAndTicketWithCampaignHeight : CoinAndTicketDefaultHeight;
        _purse.Campaign.SetCoinCampaignStatus(status);
        _purse.Campaign.UpdateCampaignBalloonView(isShop: false);
    }
}
