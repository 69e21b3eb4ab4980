namespace Tesmira.Fishing;

/// <summary>
/// Lets everybody see a gift as it comes, with its giver: it sails down on a parachute. What would only fall over the owner's head has come with that,
/// and sinks; other gifts are taken aboard and wait for the end of the game, when the stage is there again. Fireworks burst in the sky meanwhile.
/// </summary>
public sealed class GiftNews : Component
{
    private const int MaxParcels = 5;
    private const float ParcelInterval = 0.35f;

    /// <summary>They come down on both sides of the middle, where the owner's face often is, at least and at most so far from it.</summary>
    private const float Inner = 65;
    private const float Outer = 145;

    private const float ShellInterval = 0.6f;
    private const float ShellSeconds = 2;

    /// <summary>Metres from the camera: behind the boat.</summary>
    private const float SkyDistance = 18;

    [Authored]
    private readonly Animator _parcel;

    [Authored]
    private readonly ObjectTemplate _shell;

    /// <summary>The ids of the gifts that are fireworks.</summary>
    [Authored]
    private readonly List<int> _fireworks = [];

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

    private MGift? KindOf(GiftHighlight gift)
    {
        var catalogue = _giftManagerService.GiftManager;
        return catalogue != null ? catalogue.Find(gift.GiftIconUrl) : null;
    }

    private GiftHighlight InOwnLanguage(GiftHighlight gift) => gift with { GiftName = KindOf(gift)?.Name.Ja ?? gift.GiftName };

    private async Task DropAsync(GiftHighlight gift)
    {
        _soundManager.PlaySE(VodoSoundNames.SeCollaboBonus01);
        var kind = KindOf(gift);
        var isFirework = kind != null && _fireworks.Contains(kind.Id);
        if (isFirework)
            LightFireworkAsync(kind!.MobileExpireSecond).Forget();
        var flight = isFirework || kind is not { FallsOnHead: false } ? "Sink" : "Land";
        for (var i = 0; i < Math.Min(gift.Amount, MaxParcels); i++)
        {
            SailAsync(gift.GiftIconUrl, flight, (i % 2 == 0 ? 1 : -1) * App.Random.Range(Inner, Outer)).Forget();
            await App.Frame.Delay(ParcelInterval, Lifetime);
        }
    }

    private async Task SailAsync(string picture, string flight, float x)
    {
        var parcel = _container.Instantiate(_parcel, Owner);
        parcel.Owner.Rect.Position = new(x, 0);
        parcel.Owner.GetBelow<WebPicture>(inactiveToo: true)!.Show(picture);
        await parcel.ShowOnce(Lifetime, flight);
        parcel.Owner.Destroy();
    }

    private async Task LightFireworkAsync(float seconds)
    {
        for (var time = 0f; time < seconds; time += ShellInterval)
        {
            BurstAsync().Forget();
            await App.Frame.Delay(ShellInterval, Lifetime);
        }
    }

    private async Task BurstAsync()
    {
        if (VodoCameraInjector.GetVodoCamera() is not { } camera)
            return;
        // The sky is the upper part of the picture. In a wide window, too, the shells keep to the middle.
        var screen = camera.PixelSize;
        var x = screen.X / 2 + App.Random.Range(-0.22f, 0.22f) * screen.Y;
        var y = App.Random.Range(0.76f, 0.92f) * screen.Y;
        var shell = _shell.Create(Owner.Parent!);
        shell.Position = camera.ToWorld(new Vector3(x, y, SkyDistance));
        await App.Frame.Delay(ShellSeconds, Lifetime);
        shell.Destroy();
    }
}
