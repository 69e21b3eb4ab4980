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

    public void ShowDialog(Gacha gacha, GachaConsumeType consumeType, Action<GachaConsumeType>? okCallback, Action? cancelCallback)
    {
        if (!ShouldShow())
            return;
        DialogType = DialogType.GachaPurchaseConfirm;
        Ask(
            gacha.Name,
            FormatPrice(consumeType.GetConsumeAmount(), consumeType.CanConsumeTicket),
            consumeType.Times,
            gacha.StartAt,
            gacha.EndAt,
            gacha.BannerUrl,
            () => okCallback?.Invoke(consumeType),
            cancelCallback
        );
        if (gacha.IsColorExchangeable)
            _startEndDateText.Text += "\n" + Localizer.GetString(Label.GachaPurchaseConfirmCaptionColorChange);
        _bannerLabel.Active = gacha.IsWelcomeSale;
        TapsOn(_cautionButton).Subscribe(_ => _gachaService.ShowOddsWebView(gacha.Id)).AddTo(this);
    }

    public void ShowDialog(FurnitureGacha gacha, FurnitureGachaConsume consume, Action okCallback, Action? cancelCallback)
    {
        if (!ShouldShow())
            return;
        DialogType = DialogType.FurnitureGachaPurchaseConfirm;
        Ask(
            gacha.Name,
            FormatPrice(consume.GetConsumeAmount(), consume.ConsumeType == FurnitureGachaConsumeType.Ticket),
            (int)consume.GachaTimes,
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
    private void Ask(string name, string price, int times, DateTimeOffset start, DateTimeOffset end, string bannerUrl, Action ok, Action? cancel)
    {
        var count = Localizer.GetFormattedString(Label.GachaCountUnit, times);
        // No line break between the amount and its unit.
        _text.Text = Localizer.GetFormattedString(Label.GachaConfirmDraw, name, "", price.Replace(' ', '\u00A0'), count);
        _startEndDateText.Text = Localizer.GetFormattedString(Label.CommonTextSellPeriod, Format(start), Format(end));
        _termButton.Owner.Active = Localizer.ShouldShowTokushou();
        TapsOn(_termButton).Subscribe(_ => _gachaService.ShowTokushouWebView()).AddTo(this);
        TapsOn(_historyButton).Subscribe(_ => _gachaService.ShowPurchaseHistoryView()).AddTo(this);
        SetupButtonEvent(_okButton, ok);
        SetupButtonEvent(_cancelButton, cancel);
        SetupBackKey(_cancelButton);
        Show();
        if (bannerUrl != "")
            FetchBannerAsync(bannerUrl).Forget();
    }

    /// <summary>Such as "2,700 coins".</summary>
    private static string FormatPrice(long amount, bool isTicket) =>
        Localizer.GetFormattedString(isTicket ? Label.GachaPriceTickets : Label.GachaPriceCoins, amount, amount.ToString("N0", Localizer.Culture));

    /// <summary>Formats a date without a line break between day and hour.</summary>
    private string Format(DateTimeOffset date) =>
        _deviceUtil.FormatDate(DateUtil.ToIso8601String(date), DateFormat.YearMonthDayHourMinute).Replace(' ', '\u00A0');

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
