using System.Net.Http;

namespace Tesmira.Desktop;

/// <summary>
/// Where a viewer picks gifts and pays for them. It stays open until they close it, so that they can send one after the other. The gifts come down
/// above it or beside it.
/// </summary>
internal sealed class GiftSheet : HostScreen, IArrowList
{
    /// <summary>Clicks on "Send" that follow each other more quickly pay once for a costly gift, however many they are.</summary>
    private const float SecondsBetweenOrders = 0.8f;

    /// <summary>Quick presses on "Send" for a small gift become one order, and its banner counts them. A longer pause ends it.</summary>
    private const float SecondsToGather = 0.7f;

    /// <summary>Why an order failed stays to be read, although the next has arrived.</summary>
    private const float SecondsToReadFailure = 4;

    /// <summary>The servers accept no more gifts in one order.</summary>
    private const int MaxAmount = 99;

    /// <summary>What costs less comes by the dozen.</summary>
    private const int MinCoinsOfCostly = 30;

    /// <summary>Two rows of gifts, above which the faces on stage stay free.</summary>
    private const float HeightOverStage = 184;

    /// <summary>Four rows, where the sheet stands beside the stage.</summary>
    private const float HeightBesideStage = 356;

    /// <summary>Up to this width, the sheet covers a guest at the streamer's side.</summary>
    private const float WidthOverGuests = 840;

    /// <summary>From this width on, all guests stand beside it.</summary>
    private const float WidthBesideGuests = 1180;

    private static readonly int[] Amounts = [1, 5, 10];

    [Authored]
    private readonly LayoutItem _offers;

    [Authored]
    private readonly SceneObject _content;

    [Authored]
    private readonly ObjectTemplate _cell;

    [Authored]
    private readonly TextGraphic _balance;

    [Authored]
    private readonly TextGraphic _giftName;

    /// <summary>Says before the payment that the gift is seen only after the game.</summary>
    [Authored]
    private readonly TextGraphic _afterGame;

    [Authored]
    private readonly SceneObject _coin;

    [Authored]
    private readonly TextGraphic _price;

    [Authored]
    private readonly TextGraphic _times;

    [Authored]
    private readonly Button _purseButton;

    [Authored]
    private readonly Button _amountButton;

    [Authored]
    private readonly Button _sendButton;

    private Offer[] _offered = [];
    private Offer? _chosen;
    private int _amount = 1;
    private int _mediaId;

    /// <summary>The language of the gifts' names.</summary>
    private string _language = "";

    /// <summary>The costly gift that has just been paid for, until the user pauses or chooses another.</summary>
    private Combo? _justSent;

    /// <summary>The presses on "Send" that are still being gathered.</summary>
    private Combo? _combo;
    private readonly AsyncLock _ordering = new();

    private double _failureReadAt;

    /// <summary>What the orders cost that the servers have yet to confirm.</summary>
    private int _coinsOnTheWay;

    public SceneObject? ArrowList => IsShown ? _content : null;

    private static bool IsClickingOn => App.Time.UnscaledNow - App.Input.PressedAt < SecondsBetweenOrders;

    private int CoinsLeft => (Host.Profile.CurrentValue?.Coin ?? 0) - _coinsOnTheWay;

    public override void Install()
    {
        On("GiftTable", "Open", _ => OpenAsync());
        On("VantorView", "Close", _ => Hide());
        On(_purseButton, static () => Host.Get<CoinScreen>().Open(isShort: false));
        On(_amountButton, () => Choose(_chosen, Amounts[(Array.IndexOf(Amounts, _amount) + 1) % Amounts.Length]));
        On(_sendButton, Send);
        App.Frame.Watch(() => _chosen != null && _justSent is null).Subscribe(canSend => _sendButton.Interactable = canSend).AddTo(this);
        Owner.Rect.Changed.Subscribe(_ => FitHeight()).AddTo(this);
        App.Frame.Watch(() => CoinsLeft).Subscribe(coins => _balance.Text = Number(coins)).AddTo(this);
    }

    public async Task OpenAsync()
    {
        if (!ClientRenderingViewerLaunchOption.MatchType(Host.LaunchOption))
            return;
        var mediaId = ClientRenderingViewerLaunchOption.GetMediaId(Host.LaunchOption);
        try
        {
            if (mediaId != _mediaId || !Localizer.IsSameLanguage(_language))
                Fill((await Host.AwaitWithSpinnerAsync(Host.CallAsUserAsync<Shop>("v1/gift/shop", new { }, Lifetime))).Gifts);
            _mediaId = mediaId;
            _language = Localizer.GetLanguageString();
            // With what was sent last, a hasty press on "Send" could cost a thousand coins. And nobody sends what they don't see.
            var isFirstInView = _content.Rect.Position.Y <= _content.Require<GridLayout>().CellSize.Y / 2;
            Choose(isFirstInView ? _offered.FirstOrDefault() : null, 1);
            Show();
            await Host.RefreshProfileAsync();
        }
        catch (HttpRequestException error)
        {
            Host.ShowToast(error);
        }
    }

    private void FitHeight()
    {
        var room = (Owner.Rect.Area.Width - WidthOverGuests) / (WidthBesideGuests - WidthOverGuests);
        var height = float.Lerp(HeightOverStage, HeightBesideStage, Math.Clamp(room, 0, 1));
        // The note takes its place from the gifts.
        _offers.PreferredHeight = _afterGame.Owner.Active ? height - _afterGame.Owner.Require<LayoutItem>().PreferredHeight : height;
    }

    private void Fill(Offer[] offers)
    {
        _offered = offers;
        _content.DestroyChildren();
        _content.Rect.Position = default;
        foreach (var offer in offers)
        {
            var cell = _cell.Create(_content);
            cell.Name = $"Offer{offer.Id}";
            cell.Find("Footer")!.Require<TextGraphic>().Text = Number(offer.Coins);
            cell.Require<HostPicture>().Show(offer.IconUrl);
            On(cell.Require<Button>(), () => Choose(offer, offer == _chosen ? _amount : 1));
        }
    }

    private void Choose(Offer? offer, int amount)
    {
        if (offer != _chosen)
            _justSent = null;
        _chosen = offer;
        _amount = amount;
        _giftName.Text = offer?.Name ?? "";
        _afterGame.Owner.Active = offer != null && WaitsForStage(offer);
        _afterGame.Text = Localizer.GetFormattedString(Label.GiftAfterGame, _giftName.Text);
        FitHeight();
        _times.Text = $"×{amount}";
        _amountButton.Interactable = offer != null;
        _coin.Active = offer != null;
        _price.Text = offer is null ? "" : Number(offer.Coins * amount);
        foreach (var cell in _content.Children)
            cell.Find("Outline")!.Active = cell.Name == $"Offer{offer?.Id}";
    }

    /// <summary>Whether a game hides the stage, and the gift is one that stays there or is worn.</summary>
    private static bool WaitsForStage(Offer gift)
    {
        var stage = MainInstaller.View.Resolve<GiftManagerService>().GiftManager;
        return stage != null && stage.IsPause && stage.Find(gift.IconUrl) is { FallsOnHead: false };
    }

    private void Send()
    {
        if (_chosen is not { } gift || _justSent is not null || BackKeyHelper.IsLeaving(Owner))
            return;
        var coins = gift.Coins * _amount;
        if (CoinsLeft < coins)
        {
            Host.Get<CoinScreen>().Open(isShort: true);
            return;
        }
        _coinsOnTheWay += coins;
        if (gift.Coins >= MinCoinsOfCostly)
            SendCostlyAsync(new Combo(_mediaId, gift) { Amount = _amount }).Forget();
        else
            AddToCombo(gift);
    }

    private async Task SendCostlyAsync(Combo gifts)
    {
        // The program doesn't end before what was pressed is sent, which may wait for an earlier order.
        using var saving = App.UnsavedWork.HoldSaving();
        _justSent = gifts;
        try
        {
            await Task.WhenAll(OrderAsync(gifts), App.Frame.Delay(SecondsBetweenOrders, Lifetime));
            await App.Frame.Until(() => _justSent != gifts || !IsClickingOn, Lifetime);
        }
        finally
        {
            if (_justSent == gifts)
                _justSent = null;
        }
    }

    private void AddToCombo(Offer gift)
    {
        var goesOn = _combo is { } last && last.Gift == gift && last.MediaId == _mediaId && last.Amount + _amount <= MaxAmount;
        var combo = goesOn ? _combo! : new Combo(_mediaId, gift);
        combo.Amount += _amount;
        combo.EndsAt = App.Time.UnscaledNow + SecondsToGather;
        _giftName.Text = combo.Text;
        if (goesOn)
            return;
        _combo = combo;
        SendComboAsync(combo).Forget();
    }

    private async Task SendComboAsync(Combo combo)
    {
        using var saving = App.UnsavedWork.HoldSaving();
        await App.Frame.Until(() => combo != _combo || combo.Gift != _chosen || App.Time.UnscaledNow > combo.EndsAt, Lifetime);
        if (combo == _combo)
            _combo = null;
        if (_combo is null && combo.Gift == _chosen)
            _giftName.Text = combo.Gift.Name;
        await OrderAsync(combo);
    }

    /// <summary>One order after the other. If one fails, the next are still sent.</summary>
    private Task OrderAsync(Combo gifts) => _ordering.RunAsync(_ => PlaceOrderAsync(gifts), Lifetime);

    private async Task PlaceOrderAsync(Combo gifts)
    {
        var gift = gifts.Gift;
        var order = new Order(gifts.MediaId, gift.Id, gifts.Amount, Guid.NewGuid().ToString("N"));
        try
        {
            var sent = await Host.AwaitWithSpinnerAsync(
                HostApp.OrderAsync(() => Host.CallAsUserAsync<Sent>("v1/gift/send", order, Lifetime), Lifetime)
            );
            if (WaitsForStage(gift))
                Host.ShowToast(Localizer.GetFormattedString(Label.GiftAfterGame, gifts.Text));
            else if (sent.ChosenBy is { Length: > 0 } owner)
                Host.ShowToast(Localizer.GetFormattedString(Label.GiftWaits, owner));
            else if (App.Time.UnscaledNow > _failureReadAt)
                Host.ShowGiftToast(gifts.Text);
        }
        catch (HttpRequestException error)
        {
            _failureReadAt = App.Time.UnscaledNow + SecondsToReadFailure;
            Host.ShowToast(error);
        }
        finally
        {
            await Host.RefreshProfileAsync();
            _coinsOnTheWay -= gift.Coins * gifts.Amount;
        }
    }

    /// <summary>Gifts of one kind that go off as one order.</summary>
    private sealed class Combo(int mediaId, Offer gift)
    {
        public int MediaId => mediaId;

        public Offer Gift => gift;

        public int Amount { get; set; }

        public double EndsAt { get; set; }

        public string Text => $"{gift.Name} ×{Amount}";
    }

    private sealed record Offer(int Id, string Name, int Coins, string IconUrl);

    private sealed record Order(int MediaId, int GiftId, int Amount, string RequestId);

    private sealed record Shop(Offer[] Gifts);

    /// <param name="ChosenBy">The name of the owner, if they have yet to choose who wears the gift; empty when it appears at once.</param>
    private sealed record Sent(string ChosenBy);
}
