/*
 * Slides up a panel on which the owner of a live sees the gacha of one group and draws from it.
 * Opening it hands Bind to the slide helper. Bind subscribes to the service, and each loaded list
 * goes through Select, which picks a gacha and passes it to Show. The field _gacha holds what is
 * on show, and the clicks, reloads and banner checks read it. The service subscriptions live in
 * _binding and end when the panel is disabled or opened again, while the button subscriptions from
 * OnCreate last as long as the component.
 */
namespace Tesmira.Features;

/// <summary>The panel from which the owner of a live draws.</summary>
public sealed class GachaView : Component
{
    private const float CoinAndTicketDefaultHeight = 38;
    private const float CoinAndTicketWithCampaignHeight = 56;

    private readonly SerialDisposable _binding = new();

    [Authored]
    private readonly SceneObject _vertical;

    [Authored]
    private readonly Button _gachaListButton;

    [Authored]
    private readonly LayoutItem _coinAndTicket;

    [Authored]
    private readonly GachaPurse _purse;

    [Authored]
    private readonly Button _banner;

    [Authored]
    private readonly TextureImage _bannerImage;

    [Authored]
    private readonly SceneObject _bannerLabel;

    [Authored]
    private readonly TextGraphic _originalText;

    [Authored]
    private readonly GachaDrawArea _drawArea;

    [Authored]
    private readonly GachaNextRewardView _nextReward;

    [Authored]
    private readonly OpeningPage _opening;

    [Inject]
    private readonly NetworkImageRepository _images;

    [Inject]
    private readonly GachaService _gachaService;

    [Inject]
    private readonly ClosetService _closetService;

    [Inject]
    private readonly DialogFactory _dialogFactory;

    [Inject]
    private readonly IScreenService _screenService;

    [Inject]
    private readonly LiveClosetStatus _liveClosetStatus;

    private Gacha? _gacha;

    public string? GroupId => _gacha?.GroupId;

    private GachaLayerOpenCloseHelper Slide => field ??= new(Owner);

    public void OpenAndSetupForLiveGacha(string gachaGroupId)
    {
        // Ends the former subscriptions first, so that a late list from the service cannot fill
        // the panel while it opens.
        _binding.Disposable = null;
        // The same group stays on show until its reload arrives, while a different one starts from
        // an empty panel.
        if (_gacha?.GroupId != gachaGroupId)
            Show(null);
        Slide.Open(Bind);
    }

    /// <summary>
    /// A status of 0 gives a height of 38, and 1 or 2 give 56. The balloon only stores the status
    /// here; UpdateCampaignBalloonView is what redraws it.
    /// </summary>
    public void UpdateCoinCampaignStatus(int status)
    {
        _coinAndTicket.PreferredHeight = status > 0 ? CoinAndTicketWithCampaignHeight : CoinAndTicketDefaultHeight;
        _purse.Campaign.SetCoinCampaignStatus(status);
    }

    public void UpdateCampaignBalloonView() => _purse.Campaign.UpdateCampaignBalloonView(isShop: false);

    public void ShowGachaErrorDialog(string message) =>
        _dialogFactory
            .MakeNoticeDialog()
            .ShowDialog(
                message,
                endCallback: () =>
                {
                    // The callback can run after the panel is destroyed, when there is nothing
                    // left to close.
                    if (this != null)
                        Slide.Close();
                }
            );

    protected override void OnCreate()
    {
        _binding.AddTo(this);
        _gachaListButton
            .Clicked.Merge(Owner.On(PointerAction.Click).AsUnitObservable())
            .Merge(BackKeyHelper.PressesFor(_gachaListButton))
            .Subscribe(_ => Slide.Close())
            .AddTo(this);
        _vertical.On(PointerAction.Click).Subscribe().AddTo(this); // keeps taps on the menu from closing it
        _banner.Clicked.Where(_ => _gacha is not null).Subscribe(_ => _gachaService.ShowOddsWebView(_gacha!.Id)).AddTo(this);
    }

    protected override void OnEnable() => _liveClosetStatus.IsGachaOpen.Value = true;

    protected override void OnDisable()
    {
        _liveClosetStatus.IsGachaOpen.Value = false;
        _binding.Disposable = null;
    }

    private void Bind()
    {
        _screenService.SetCurrentParticularScreen(ParticularScreenType.LiveGacha, Owner.Deactivated.Merge(Owner.Destroyed));
        _gachaService.Init(_opening);
        // Skip(1) drops the first value of NowAcquired, so that subscribing alone does not redraw
        // the draw area.
        _binding.Disposable = Disposable.Combine(
            _gachaService.Gachas.WhereNotNull().Subscribe(Select),
            _gachaService.NowAcquired.Skip(1).Subscribe(_ => _drawArea.Show(_gacha)),
            _gachaService.OnServerError.Subscribe(error => ShowGachaErrorDialog(error.Message ?? "")),
            _gachaService.NowWorn.Subscribe(_ => Slide.CloseImmediately()),
            // Ends the attempts to fetch a banner that nobody sees any more.
            Disposable.Create(() => _bannerImage.AcquireExclusiveToken())
        );
    }

    /// <summary>A gacha that was loaded again replaces the one that is shown: its prices may have changed.</summary>
    private void Select(IReadOnlyList<Gacha> gachas)
    {
        // Without a chosen original there is nothing to pick a gacha by, so the list is ignored
        // and its ids are not recorded as displayed.
        if (_closetService.SelectedOriginal.CurrentValue == Original.Undefined)
            return;
        _gachaService.SaveLocalAndSendEventDisplayedGachaIds([.. gachas.Select(static gacha => gacha.Id)]);
        var gacha = _gachaService.SelectGachaByOriginal(_closetService.SelectedOriginal.CurrentValue);
        // Read before Show overwrites _gacha. If gacha 7 is loaded again, both ids are 7 and the
        // colour exchange notice is not requested a second time.
        var formerId = _gacha?.Id;
        Show(gacha);
        if (gacha is null)
            ShowGachaErrorDialog(Localizer.GetString(Label.GachaIdNotAvailableNow));
        else if (_gachaService.HasUndetermined.Value)
            RecoverAsync().Forget();
        else if (gacha.IsColorExchangeable && gacha.Id != formerId)
            _gachaService.ShowColorExchangeableGachaNoticeIfNeededAsync(Lifetime).Forget();
    }

    private void Show(Gacha? gacha)
    {
        // Compares with the former gacha, so it must come before the assignment below. An
        // unchanged banner that is already visible is not fetched again; one that is still hidden
        // is, because its fetch may not have finished.
        if (gacha is null || gacha.BannerUrl != _gacha?.BannerUrl || !_bannerImage.Owner.Active)
            ShowBannerAsync(gacha?.BannerUrl ?? "").Forget();
        _gacha = gacha;
        _bannerLabel.Active = gacha is { IsWelcomeSale: true };
        _originalText.Text = gacha?.Original switch
        {
            nameof(Original.F001) => Localizer.GetString(Label.CommonLabelAvatarOriginalF),
            nameof(Original.M001) => Localizer.GetString(Label.CommonLabelAvatarOriginalM),
            _ => "",
        };
        _nextReward.Owner.Active = gacha is not null;
        _drawArea.Show(gacha);
    }

    private async Task ShowBannerAsync(string url)
    {
        // Taken even for an empty URL, since it ends the fetch of the former banner, which could
        // otherwise appear later.
        var newest = _bannerImage.AcquireExclusiveToken();
        _bannerImage.Owner.Active = false;
        if (url == "")
            return;
        var banner = await NetworkUtil.RepeatUntilAsync(static response => response.Ok, () => _images.GetImageAsync(url, newest), newest);
        GachaImageFetcher.SetOwnedTexture(banner.Result, _bannerImage);
        _bannerImage.Owner.Active = true;
    }

    private async Task RecoverAsync()
    {
        await _gachaService.ShowGachaUndeterminedDialogAsync(Lifetime);
        // Set only once the dialog's task has completed; if that task fails, the flag stays as it
        // was.
        _liveClosetStatus.NeedFetchUserAvatars = true;
    }
}
