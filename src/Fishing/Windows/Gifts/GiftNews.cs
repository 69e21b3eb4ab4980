namespace Tesmira.Fishing;

/// <summary>
/// Lets everybody see a gift as it comes, with its giver: it sails down on a parachute. What would only fall over the owner's head has come with that;
/// other gifts wait for the end of the game, when the stage is there again.
/// </summary>
public sealed class GiftNews : Component
{
    private const int MaxParcels = 5;
    private const float ParcelInterval = 0.35f;

    /// <summary>They come down on both sides of the middle, where the owner's face often is, at least and at most so far from it.</summary>
    private const float Inner = 65;
    private const float Outer = 145;

    [Authored]
    private readonly Animator _parcel;

    [Authored]
    private readonly GiftHighlightUiToolKitLayerView _giftHighlightLane;

    [Inject]
    private readonly Container _container;

    [Inject]
    private readonly GiftHighlightPresenter _banners;

    [Inject]
    private readonly LiveGifts _liveGifts;

    [Inject]
    private readonly GiftManagerService _giftManagerService;

    [Inject]
    private readonly SynchronizeCommunicator _communicator;

    [Inject]
    private readonly SoundManager _soundManager;

    protected override void OnStart()
    {
        var gift = Synchronized.Transient<GiftHighlight?>("vodo_gift");
        var gifts = gift.GetReactivePropertyOfHost().Skip(1).WhereNotNull();
        gifts.Subscribe(news => DropAsync(news).Forget()).AddTo(this);
        if (_communicator.IsOwner())
        {
            // The live's window shows the banners to its owner.
            _banners.FromChat.Do(_liveGifts.TakeAsFallen).Subscribe(gift.SetValue).AddTo(this);
            return;
        }
        _giftHighlightLane.KeepBelowFaces(true);
        _banners.Initialize(_giftHighlightLane, gifts.Select(InOwnLanguage), Lifetime);
    }

    private GiftHighlight InOwnLanguage(GiftHighlight gift)
    {
        var catalogue = _giftManagerService.GiftManager;
        var name = catalogue != null ? catalogue.NameOf(gift.GiftIconUrl) : null;
        return gift with { GiftName = name ?? gift.GiftName };
    }

    private async Task DropAsync(GiftHighlight gift)
    {
        _soundManager.PlaySE(VodoSoundNames.SeCollaboBonus01);
        for (var i = 0; i < Math.Min(gift.Amount, MaxParcels); i++)
        {
            SailAsync(gift.GiftIconUrl, (i % 2 == 0 ? 1 : -1) * App.Random.Range(Inner, Outer)).Forget();
            await App.Frame.Delay(ParcelInterval, Lifetime);
        }
    }

    private async Task SailAsync(string picture, float x)
    {
        var parcel = _container.Instantiate(_parcel, Owner);
        parcel.Owner.Rect.Position = new(x, 0);
        parcel.Owner.GetBelow<WebPicture>(inactiveToo: true)!.Show(picture);
        await parcel.ShowOnce(Lifetime);
        parcel.Owner.Destroy();
    }
}
