using Scene = Tesmira.Tesmira.Api.GachaGetSectionListRequest.Types.GachaSectionListScene;
using Section = Tesmira.Tesmira.Api.GachaGetSectionListResponse.Types.Section;

namespace Tesmira.Desktop;

/// <summary>All gachas and shops. Choosing one opens the view for it. In a live, the view is already open and slides up a panel.</summary>
internal sealed class GachaList : HostScreen
{
    [Authored]
    private readonly SceneObject _gachas;

    [Authored]
    private readonly SceneObject _shops;

    [Authored]
    private readonly ObjectTemplate _gachaCard;

    [Authored]
    private readonly ObjectTemplate _shopCard;

    [Authored]
    private readonly ScrollView _scrollList;

    [Authored]
    private readonly Button _historyButton;

    /// <summary>Whether the user came here from Home, and goes on there afterwards.</summary>
    private bool _leadsHome;

    [Authored]
    private readonly OpeningPage _opening;

    private CancellationTokenSource? _loading;

    /// <summary>What the cards were made for. They stay with their pictures until the servers have other gachas.</summary>
    private (Scene Scene, string Language, Api.GachaGetSectionListResponse Reply)? _shown;

    /// <summary>Whether a gacha has opened since the view did, and not only the window that loads it.</summary>
    private bool _hasOpenedGacha;

    /// <summary>Whether the view was opened for a gacha or shop of this list, to which the user returns.</summary>
    private static bool WasChosenHere =>
        GachaLaunchOption.MatchType(Host.LaunchOption)
        || FurnitureGachaLaunchOption.MatchType(Host.LaunchOption)
        || AvatarShopLaunchOption.MatchType(Host.LaunchOption);

    /// <summary>Whether the view still opens at what was chosen here, and the front page behind the list has yet to fade out.</summary>
    private bool IsOpeningChoice => IsShown && Host.Get<FrontPage>().Owner.Active && HostApp.IsViewOpen;

    public override IEnumerable<FrontPageEntry> Entries =>
        [new("Gacha", "Icons/crystal_ball_fill", Label.HostGachaList, Order: 79, () => OpenAsync(Scene.Default).Forget())];

    public override void Install()
    {
        On("Screen", "Notify", viewEvent => _hasOpenedGacha |= viewEvent.Text("screenName") == "GachaCloset");
        On("GachaListView", "Open", viewEvent => OpenAsync((Scene)viewEvent.Number("scene")));
        On(
            "VantorView",
            "Close",
            viewEvent =>
            {
                // While the list is still shown, the user has seen no gacha.
                if (!IsShown && _hasOpenedGacha && !Host.Settings.KnowsGachas)
                    Host.ChangeSettings(static settings => settings.KnowsGachas = true);
                _hasOpenedGacha = false;
                var isAskedFor = viewEvent.Text("type") == nameof(VantorViewCloseType.OpenGachaAvatarShopList);
                // Not after the closet: it opens this list too, but may have been opened on the front page.
                _leadsHome |= isAskedFor && !WasChosenHere && !ClosetLaunchOption.MatchType(Host.LaunchOption);
                if (isAskedFor || (WasChosenHere && Host.OpenNext is null))
                    OpenAsync(Scene.Default, keepsPlace: WasChosenHere).Forget();
                else
                {
                    Hide();
                    ReturnHomeIfNeeded();
                }
            }
        );
        // A list that is open on air belongs to that live.
        On("ClientRenderingStreamer", "Finish", _ => Hide());
        Host.Get<FrontPage>().Owner.Deactivated.Subscribe(_ => Hide()).AddTo(this);
        // The back key takes effect a moment after its press, when the view may be open.
        App.Input.Keys.Where(press => press is { Key: Key.Escape, Repeated: false } && IsOpeningChoice)
            .Subscribe(_ =>
            {
                BackKeyHelper.DropPress();
                Back();
            })
            .AddTo(this);
        On(_historyButton, static () => Host.Get<PurchaseHistory>().OpenAsync());
    }

    public override void Back()
    {
        if (IsOpeningChoice)
        {
            Host.SendToView("VantorView", "RequestClose");
            return;
        }
        base.Back();
        ReturnHomeIfNeeded();
    }

    /// <summary>Stops loading the list once it is hidden.</summary>
    protected override void OnDisable() => CancellationTokenSourceHelper.SafeRelease(ref _loading);

    private static void SetBadge(SceneObject card, string text)
    {
        card.Find("Badge")!.Active = text != "";
        card.Find("BadgeText")!.Require<TextGraphic>().Text = text;
    }

    private static string DiscountText(long percent) => percent > 0 ? Localizer.GetFormattedString(Label.GachaDrawDiscountPercent, percent) : "";

    private void ReturnHomeIfNeeded()
    {
        // Whoever has left the gacha for a call comes back to it first.
        if (!_leadsHome || Host.OpenNext is not null)
            return;
        _leadsHome = false;
        Host.Launch("");
    }

    private async Task OpenAsync(Scene scene, bool keepsPlace = false)
    {
        var offset = keepsPlace ? _scrollList.Offset : Vector2.Zero;
        // On air, a card leads elsewhere.
        var hasCards = _shown is { } shown && shown.Scene == scene && Localizer.IsSameLanguage(shown.Language);
        _scrollList.Content.Active = hasCards;
        // Cards can be chosen while the servers are slow or don't answer, so nothing covers them.
        var opening = _opening.Owner.GetOrAdd<CanvasGroup>();
        opening.Alpha = hasCards ? 0 : 1;
        opening.TakesTouches = !hasCards;
        _scrollList.Offset = offset;
        Show();
        var reply = await _opening.LoadAsync(
            cancel =>
                Host.TryCallAsUserAsync(
                    "v2/gacha/get_section_list",
                    new Api.GachaGetSectionListRequest { Scene = scene },
                    Api.GachaGetSectionListResponse.Parser.ParseFrom,
                    cancel
                ),
            static error => App.Log.Warning($"The list of gachas did not come: {error.DebugLog}"),
            CancellationTokenSourceHelper.Recreate(ref _loading)
        );
        _scrollList.Content.Active = true;
        if ((scene, Localizer.GetLanguageString(), reply).Equals(_shown))
            return;
        MakeCards(scene, reply);
        _scrollList.Offset = offset;
    }

    private void MakeCards(Scene scene, Api.GachaGetSectionListResponse reply)
    {
        _shown = (scene, Localizer.GetLanguageString(), reply);
        _gachas.DestroyChildren();
        _shops.DestroyChildren();
        foreach (var section in reply.Sections)
        {
            foreach (var gacha in section.AvatarGachaList?.AvatarGachaList_ ?? [])
                AddGacha(gacha, isInView: scene != Scene.Default);
            foreach (var gacha in section.FurnitureGachaList?.FurnitureGachaList_ ?? [])
                AddFurnitureGacha(gacha, section.Header.Title, isInView: scene != Scene.Default);
            if (section.AvatarShop is { } shop)
                AddShop(shop);
        }
    }

    private void AddGacha(Section.Types.SectionAvatarGacha gacha, bool isInView)
    {
        var card = AddCard(
            _gachas,
            _gachaCard,
            $"Gacha-{gacha.GachaGroupId}",
            () =>
            {
                if (isInView)
                    Host.SendToView("Gacha", "Select", new { type = "avatarGacha", groupId = gacha.GachaGroupId });
                else
                    Host.Launch("Gacha", new { Ids = string.Join(',', gacha.GachaIds), GroupId = gacha.GachaGroupId });
            }
        );
        card.Require<HostPicture>().Show(gacha.BannerUrl);
        var sale = gacha.Badge?.GachaConsumeType;
        SetBadge(card, sale is { EndAt: null } ? Localizer.GetString(Label.CommonBadgeWelcomeSaleNow) : DiscountText(sale?.DiscountPercent ?? 0));
    }

    /// <param name="name">Shown on the banner, which has no text of its own.</param>
    private void AddFurnitureGacha(Section.Types.SectionFurnitureGacha gacha, string name, bool isInView)
    {
        var card = AddCard(
            _gachas,
            _gachaCard,
            $"FurnitureGacha{gacha.FurnitureGachaId}",
            () =>
            {
                if (isInView)
                    Host.SendToView("Gacha", "Select", new { type = "furnitureGacha", furnitureGachaId = gacha.FurnitureGachaId });
                else
                    Host.Launch("FurnitureGacha", new { gacha.FurnitureGachaId });
            }
        );
        card.Require<HostPicture>().Show(gacha.BannerUrl);
        SetBadge(card, gacha.BadgeText);
        card.Find("NameStrip")!.Active = true;
        card.Find("NameText")!.Require<TextGraphic>().Text = name;
    }

    private void AddShop(Api.Shop shop)
    {
        var card = AddCard(_shops, _shopCard, $"Shop-{shop.ShopGroupId}", () => Open(itemId: 0));
        card.Find("ShopTitle")!.Require<TextGraphic>().Text = shop.ShopTitle;
        SetBadge(card, DiscountText(shop.Commodities.Max(static commodity => commodity.Discount?.DiscountPercent) ?? 0));
        foreach (var (sample, commodity) in card.Find("Samples")!.Children.Zip(shop.Commodities.DistinctBy(static commodity => commodity.ItemName)))
        {
            sample.Name = $"Sample{commodity.ItemId}";
            sample.Active = true;
            sample.Require<HostPicture>().Show(commodity.ColorThumbnailUrl);
            OnChosen(sample, () => Open(commodity.ItemId));
        }

        void Open(long itemId) => Host.Launch("AvatarShop", new { shop.ShopGroupId, ItemId = itemId });
    }

    private SceneObject AddCard(SceneObject list, ObjectTemplate template, string name, Action choose)
    {
        var card = template.Create(list);
        card.Name = name;
        OnChosen(card, choose);
        return card;
    }

    private void OnChosen(SceneObject button, Action choose)
    {
        button.Require<Button>().Clicked.Where(_ => IsShown).Subscribe(_ => Choose()).AddTo(button);

        void Choose()
        {
            // Over the front page, the list stays until a window has replaced that. Otherwise the page would flash up between the two.
            if (!Host.Get<FrontPage>().IsShown)
                Hide();
            choose();
        }
    }
}
