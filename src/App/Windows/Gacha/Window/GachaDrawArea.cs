/*
 * Shows up to three ways to draw from a gacha and passes a tap on to the service, which is asked
 * to confirm the draw. Show stores the gacha and redraws the area from it, with UpdateButton for
 * each offer; the tallest balloon decides the height. OnStart subscribes once, and the handlers
 * read the stored gacha when they run, so a later Show needs no new subscriptions. Changed
 * tickets, and a tick each second while an offer is limited in time, call Show again with the same
 * gacha.
 */
using static Tesmira.Features.GachaConsumeType;

namespace Tesmira.Features;

/// <summary>The three buttons that draw from a gacha, with the links to its odds and the legal notice; in the closet and on air.</summary>
public sealed class GachaDrawArea : Component
{
    [Authored]
    private readonly SceneObject _offers;

    [Authored]
    private readonly GachaDrawButton _ticketDrawButton;

    [Authored]
    private readonly GachaDrawButton _coinDrawButton;

    [Authored]
    private readonly GachaDrawButton _coin10DrawButton;

    [Authored]
    private readonly TextGraphic _discountCaption;

    [Authored]
    private readonly Button _oddsButton;

    [Authored]
    private readonly Button _termButton;

    [Inject]
    private readonly GachaService _gachaService;

    [Inject]
    private readonly IDeviceUtil _deviceUtil;

    [Inject]
    private readonly EventLogger _eventLogger;

    [Inject]
    private readonly TimeHelper _time;

    private Gacha? _gacha;

    /// <summary>It grows with the balloons over its buttons.</summary>
    public ReactiveProperty<int> Height { get; } = new(GachaUiHelper.BlockHeight(0));

    /// <summary>Shows the gacha's offers. Null leaves the area empty.</summary>
    public void Show(Gacha? gacha)
    {
        _gacha = gacha;
        _offers.Active = gacha is not null;
        // Cleared first, because UpdateButton writes it only for an offer that is reset at its
        // end. Otherwise the caption of a former gacha would stay.
        _discountCaption.Text = "";
        _termButton.Owner.Active = Localizer.ShouldShowTokushou();
        if (gacha is null)
            return;
        // With balloon heights of 30, 0 and 16 the area is laid out for 30. A hidden button counts
        // as 0.
        var balloon = Enumerable.Max([
            UpdateButton(_ticketDrawButton, GachaUiHelper.GetAmountWithConsumeType(gacha, false, TypeTicket)),
            UpdateButton(_coinDrawButton, GachaUiHelper.GetAmountWithConsumeType(gacha, false, TypeCoin)),
            UpdateButton(_coin10DrawButton, GachaUiHelper.GetAmountWithConsumeType(gacha, true, TypeCoin)),
        ]);
        Height.Value = GachaUiHelper.BlockHeight(balloon);
        Owner.Require<LayoutItem>().PreferredHeight = Height.Value;
    }

    protected override void OnStart()
    {
        OnClick(_ticketDrawButton.OnClick, gacha => Draw(gacha, EventLogs.AvatarGachaDrawTicketOne, false, TypeTicket));
        OnClick(_coinDrawButton.OnClick, gacha => Draw(gacha, EventLogs.AvatarGachaDrawCoinOne, false, TypeCoin));
        OnClick(_coin10DrawButton.OnClick, gacha => Draw(gacha, EventLogs.AvatarGachaDrawCoin10Ren, true, TypeCoin));
        OnClick(_oddsButton.Clicked, gacha => _gachaService.ShowOddsWebView(gacha.Id));
        OnClick(_termButton.Clicked, _ => _gachaService.ShowTokushouWebView());
        // The number of tickets decides whether the ticket button is visible. Before the first
        // Show the stored gacha is null, and the area stays empty.
        _gachaService.UserTickets.Subscribe(_ => Show(_gacha)).AddTo(this);
        // Balloons count down to the end of an offer, after which the price changes.
        Observable
            .Interval(TimeSpan.FromSeconds(1))
            .Where(_ => Owner.ActiveInScene && _gacha?.ConsumeTypes.Any(static consumeType => consumeType.IsAvailableTimeLimited) == true)
            .Subscribe(_ => Show(_gacha))
            .AddTo(this);
    }

    /// <summary>
    /// Looks up the gacha at each click, not at subscription; clicks without one are dropped.
    /// </summary>
    private void OnClick(Observable<Unit> clicks, Action<Gacha> act) => clicks.Select(_ => _gacha).WhereNotNull().Subscribe(act).AddTo(this);

    /// <summary>
    /// Logs the tap before the confirmation, so draws that the user then cancels are logged too.
    /// </summary>
    private void Draw(Gacha gacha, EventLogDefinition<string> log, bool is10Ren, int consumeTypeType)
    {
        _eventLogger.Log(log, gacha.GroupId);
        _gachaService.RequestGachaDrawConfirm(gacha, is10Ren, consumeTypeType);
    }

    /// <returns>The height of its balloon.</returns>
    private int UpdateButton(GachaDrawButton button, GachaConsumeType? consumeType)
    {
        // Ticket offers need enough tickets to be shown. Coin offers are shown without a look at
        // the user's balance.
        button.Owner.Active =
            consumeType is not null && (!consumeType.CanConsumeTicket || consumeType.IsEnoughTicket(_gachaService.UserTickets.Value));
        if (consumeType is null || !button.Owner.Active)
            return 0;
        button.SetDrawText(Localizer.GetString(consumeType.Is10Ren ? Label.GachaDraw10WithCount : Label.GachaDrawWithCount));
        if (consumeType.IsDiscount)
            button.SetDiscountAmount(consumeType.DiscountAmountToString(), consumeType.AmountToString());
        else
            button.SetRegularAmount(consumeType.AmountToString());
        if (consumeType.HasRemainingCount)
            button.ShowBalloon(
                GachaUiHelper.CreateDiscountAndRemainingMessage(consumeType),
                GachaUiHelper.CreateWhenEndAtMessage(DateTimeOffset.FromUnixTimeSeconds(_time.GetUnixTimestamp()), consumeType),
                GachaUiHelper.BalloonColor(consumeType)
            );
        else
            button.HideBalloon();
        // An offer that is used up stays visible with its price but cannot be clicked.
        button.AllowsClick = !GachaUiHelper.IsUsedUp(consumeType);
        button.ShowsBonusLabel = consumeType is { Type: TypeCoin, Times: Times10Ren, ConsumeTypeBonusType: ConsumeTypeBonusTypeAvatarPoint500 };
        // The three offers share one caption, so the last updated one that is reset at its end
        // supplies the date.
        if (consumeType.IsResetAtEnd)
            _discountCaption.Text = Localizer.GetFormattedString(
                Label.GachaClosetCaptionDiscountResetDescription,
                _deviceUtil.FormatDate(consumeType.EndAtIso8601String, DateFormat.MonthDayHourMinute)
            );
        return button.GetDiscountBalloonImageHeight();
    }
}
