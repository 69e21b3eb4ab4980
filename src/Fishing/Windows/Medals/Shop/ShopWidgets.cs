namespace Tesmira.Fishing;

/// <summary>A button with a price in coins. A sale shows the old price beside it.</summary>
[Needs(typeof(GameButton))]
public sealed class PaymentTesmiraCoinButton : Component
{
    [Authored]
    private readonly TextGraphic _textBefore;

    [Authored]
    private readonly TextGraphic _label;

    private long _price;

    public Observable<Unit> Taps(bool isPlayer) => Owner.Require<GameButton>().Taps(isPlayer, throttle: 1);

    public void SetPrice(EntityProductItem product)
    {
        _price = product.CurrentPrice;
        _textBefore.Owner.Active = product.IsCampaign;
        _textBefore.Text = VodoTesmiraCoinManager.GetStringTesmiraCoin(product.RawProductItemInfo?.Price ?? 0);
        _label.Text = VodoTesmiraCoinManager.CoinTag + VodoTesmiraCoinManager.GetStringTesmiraCoin(_price);
    }

    public void SetActiveBySavingTesmiraCoin(long savingTesmiraCoin) => Owner.Require<GameButton>().SetEnabled(savingTesmiraCoin >= _price);
}

/// <summary>Leads to the notice on commercial transactions, in the region that requires it.</summary>
public sealed class LegalNoticeLink : Component
{
    [Inject]
    private readonly VodoTesmiraCoinManager _coinManager;

    [Inject]
    private readonly PlayerManager _playerManager;

    protected override void OnStart()
    {
        Owner.Require<GameButton>().Taps(_playerManager.IsPlayer, throttle: 1).Subscribe(_ => _coinManager.ShowTokushouWebView()).AddTo(this);
        Owner.Active = Localizer.ShouldShowTokushou();
    }
}

/// <summary>A product's own image, else that of the item that it contains, else the template's.</summary>
[Needs(typeof(Image))]
public sealed class ProductPicture : Component
{
    [Inject]
    private readonly DownloadImageManager _downloadImageManager;

    [Inject]
    private readonly SeasonPassManager _seasonPassManager;

    public Task Show(EntityProductItem product) =>
        Owner
            .Require<Image>()
            .ShowWhenLoaded(async cancel =>
                await _downloadImageManager.DownloadSprite(product.CurrentImageURL).WaitAsync(cancel)
                ?? await _seasonPassManager.GetRewardSpriteTask(product.CurrentItemCategory, product.CurrentItemID, cancel)
            );
}
