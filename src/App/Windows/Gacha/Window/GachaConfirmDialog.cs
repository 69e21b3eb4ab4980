/*
 * Puts a question with the price and the sale period to the user before a draw, for ordinary and
 * furniture gachas. Each ShowDialog overload builds its question and then calls Ask, which fills
 * the shared parts, connects the buttons, shows the dialog and starts the banner fetch. What
 * differs between the two kinds, such as the label, the extra caption and the odds link, is set
 * after Ask. The dialog draws nothing itself: the answer goes out through the callbacks.
 */
namespace Tesmira.Features;

/// <summary>Asks before anything is spent: what is drawn, what it costs, and where to read the odds.</summary>
public sealed class GachaConfirmDialog : BaseDialog
{
    [Authored]
    private readonly SceneObject _bannerLabel;

    [Authored("Image")]
    private readonly TextureImage _bannerImage;

    [Authored]
    private readonly TextGraphic _text;

    [Authored("SubText")]
    private readonly TextGraphic _startEndDateText;

    [Authored]
    private readonly Button _okButton;

    [Authored]
    private readonly Button _cancelButton;

    [Authored]
    private readonly Button _cautionButton;

    [Authored]
    private readonly Button _termButton;

    [Authored]
    private readonly Button _historyButton;

    [Inject]
    private readonly FurnitureGachaService _furnitureGachaService;

    [Inject]
    private readonly GachaService _gachaService;

    [Inject]
    private readonly IDeviceUtil _deviceUtil;

    [Inject]
    private readonly IHttpClient _httpClient;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    /// <summary>What would be drawn, how often, and for how much.</summary>
    public static string QuestionFor(Gacha gacha, GachaConsumeType price) =>
        Question(gacha.Name, price.GetConsumeAmount(), price.CanConsumeTicket, price.Times);

    public void ShowDialog(Gacha gacha, GachaConsumeType consumeType, Action<GachaConsumeType>? okCallback, Action? cancelCallback)
    {
        // If the dialog is not to be shown, the method leaves without calling either callback, so
        // a caller must not wait for one.
        if (!ShouldShow())
            return;
        DialogType = DialogType.GachaPurchaseConfirm;
        // The callback gets the same consume type that the question was built from. A null
        // okCallback is allowed and is skipped.
        Ask(QuestionFor(gacha, consumeType), gacha.StartAt, gacha.EndAt, gacha.BannerUrl, () => okCallback?.Invoke(consumeType), cancelCallback);
        // Must follow Ask, which overwrites this text with the sale period.
        if (gacha.IsColorExchangeable)
            _startEndDateText.Text += "\n" + Localizer.GetString(Label.GachaPurchaseConfirmCaptionColorChange);
        // After the welcome draw, the next one is offered at the full price.
        _bannerLabel.Active = gacha.IsWelcomeSale && consumeType.IsDiscount;
        TapsOn(_cautionButton).Subscribe(_ => _gachaService.ShowOddsWebView(gacha.Id)).AddTo(this);
    }

    public void ShowDialog(FurnitureGacha gacha, FurnitureGachaConsume consume, Action okCallback, Action? cancelCallback)
    {
        if (!ShouldShow())
            return;
        DialogType = DialogType.FurnitureGachaPurchaseConfirm;
        Ask(
            Question(gacha.Name, consume.GetConsumeAmount(), consume.ConsumeType == FurnitureGachaConsumeType.Ticket, (int)consume.GachaTimes),
            gacha.StartAt,
            gacha.EndAt,
            gacha.BannerUrl,
            okCallback,
            cancelCallback
        );
        _bannerLabel.Active = false;
        TapsOn(_cautionButton).Subscribe(_ => _furnitureGachaService.ShowOddsWebView()).AddTo(this);
    }

    /// <summary>What is the same for every kind of gacha.</summary>
    private void Ask(string question, DateTimeOffset start, DateTimeOffset end, string bannerUrl, Action ok, Action? cancel)
    {
        _text.Text = question;
        _startEndDateText.Text = Localizer.GetFormattedString(Label.CommonTextSellPeriod, Format(start), Format(end));
        _termButton.Owner.Active = Localizer.ShouldShowTokushou();
        TapsOn(_termButton).Subscribe(_ => _gachaService.ShowTokushouWebView()).AddTo(this);
        TapsOn(_historyButton).Subscribe(_ => _gachaService.ShowPurchaseHistoryView()).AddTo(this);
        SetupButtonEvent(_okButton, ok);
        SetupButtonEvent(_cancelButton, cancel);
        // Ties the back key to the cancel button, so that leaving the dialog this way does not
        // confirm the draw.
        SetupBackKey(_cancelButton);
        // Shown before the banner is fetched, so that a slow or failed download does not hold up
        // the question.
        Show();
        if (bannerUrl != "")
            FetchBannerAsync(bannerUrl).Forget();
    }

    /// <summary>
    /// Builds the question from a price, in tickets or coins, and a count. The amount goes in
    /// twice, as a number and as grouped text: 3000 becomes "3,000" in an English culture.
    /// </summary>
    private static string Question(string name, long amount, bool isTicket, int times)
    {
        var price = Localizer.GetFormattedString(
            isTicket ? Label.GachaPriceTickets : Label.GachaPriceCoins,
            amount,
            amount.ToString("N0", Localizer.Culture)
        );
        var count = Localizer.GetFormattedString(Label.GachaCountUnit, times);
        // No line break between the amount and its unit.
        return Localizer.GetFormattedString(Label.GachaConfirmDraw, name, "", price.Replace(' ', '\u00A0'), count);
    }

    /// <summary>Formats a date without a line break between day and hour.</summary>
    private string Format(DateTimeOffset date) =>
        _deviceUtil.FormatDate(DateUtil.ToIso8601String(date), DateFormat.YearMonthDayHourMinute).Replace(' ', '\u00A0');

    /// <summary>
    /// A response that is not Ok leaves the image as it was. Lifetime ties the attempts to the
    /// dialog, so that they do not outlast it.
    /// </summary>
    private async Task FetchBannerAsync(string url)
    {
        if (
            await NetworkUtil.SilentRetryAsync(cancel => _httpClient.GetTextureAsync(url, cancellationToken: cancel), _errorHandler, Lifetime) is
            { Ok: true } banner
        )
            GachaImageFetcher.SetOwnedTexture(banner.Result, _bannerImage);
    }

    public sealed class Factory : Factory<GachaConfirmDialog>;
}
