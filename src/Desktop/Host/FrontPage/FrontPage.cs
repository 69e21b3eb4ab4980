namespace Tesmira.Desktop;

/// <summary>What the host shows while the view is closed: the user, who is on air, and a way to every feature.</summary>
internal sealed class FrontPage : HostScreen
{
    /// <summary>The page stays this long over the window that it opened, so that a second click does not land there.</summary>
    private static readonly TimeSpan DoubleClick = TimeSpan.FromSeconds(0.15);

    private const float MaxSecondsBetweenWindows = 1;

    [Authored]
    private readonly OwnPhoto _ownAvatar;

    [Authored]
    private readonly HostPicture _ownFace;

    [Authored]
    private readonly Button _nameButton;

    [Authored]
    private readonly TextGraphic _ownName;

    [Authored]
    private readonly TextGraphic _coinCount;

    [Authored]
    private readonly Button _coinButton;

    [Authored]
    private readonly Button _openButton;

    /// <summary>Says that nobody is on air.</summary>
    [Authored]
    private readonly Button _nobody;

    /// <summary>Says what waits behind a tile, which may be far down on the page.</summary>
    [Authored]
    private readonly Button _newsButton;

    [Authored]
    private readonly Image _newsIcon;

    [Authored]
    private readonly TextGraphic _newsText;

    [Authored]
    private readonly SceneObject _cards;

    [Authored]
    private readonly SceneObject _tiles;

    [Authored]
    private readonly ObjectTemplate _tile;

    private FrontPageEntry? _news;
    private readonly SerialDisposable _hiding = new();
    private readonly SerialDisposable _passingHome = new();

    /// <summary>The window to which the user is on their way through Home; null once they are there, or elsewhere.</summary>
    public WindowType? Destination { get; private set; }

    private IEnumerable<FrontPageCard> Cards => _cards.Children.Select(static card => card.Require<FrontPageCard>());

    private static AbstractPresenterFactory Windows => MainInstaller.View.Resolve<AbstractPresenterFactory>();

    public override void Install()
    {
        Owner.Require<BackKeyTarget>().IsOfPlace = true;
        // Home opens at once after a sign-up, so that the new avatar stays on stage.
        On("SignUp", "UsernameUpdate", static _ => Host.OpenNext = static () => Host.Launch(""));
        On("VantorView", "Close", closed => ReturnFromViewAsync(closed.Number("mediaId")));
        Host.WindowOpened.Subscribe(_ => _hiding.Disposable = Observable.Timer(DoubleClick).Subscribe(_ => Hide())).AddTo(this);
        _hiding.AddTo(this);
        _passingHome.AddTo(this);
        Host.Profile.Where(_ => IsShown).Subscribe(_ => ShowUser()).AddTo(this);
        On(_openButton, static () => Host.Launch(""));
        On(_coinButton, static () => Host.Get<CoinScreen>().Open(isShort: false));
        On(_nameButton, static () => Host.Launch("Settings"));
        On(_nobody, () => OpenFromHome(WindowType.LivePrepare, WindowType.None));
        On(_newsButton, () => _news?.Open());
        foreach (var card in Cards)
            On(card.Owner.Require<Button>(), card.Open);
    }

    /// <summary>Does nothing, since there is no page behind this one.</summary>
    public override void Back() { }

    /// <summary>Whoever goes on to another window doesn't see the page flash up between the two, unless the servers are slow.</summary>
    private async Task ReturnFromViewAsync(int wantedLive)
    {
        // The other screens hide first, and one of them may open the view again.
        await App.Frame.Yield(Stage.PreLate, Lifetime);
        var openNext = Host.OpenNext;
        Host.OpenNext = null;
        openNext?.Invoke();
        if (wantedLive != 0)
            HostLive.WatchAsync(wantedLive, Lifetime).Forget();
        await App.Frame.Until(static () => HostApp.IsViewOpen || Host.PendingResponses.CurrentValue == 0, MaxSecondsBetweenWindows, Lifetime);
        if (!HostApp.IsViewOpen)
            Open();
    }

    /// <summary>Opens the view at a window to which Home has a button. Home is behind it, and first asks the servers what a live may offer.</summary>
    /// <param name="windows">
    /// Where Home leads each time that it opens, until the user goes elsewhere from there. <see cref="WindowType.None"/> is this page.
    /// </param>
    public void OpenFromHome(params WindowType[] windows)
    {
        var visits = new Queue<WindowType>(windows);
        WindowType? wanted = null;
        Destination = windows[0];
        _passingHome.Disposable = Host
            .WindowOpened.Select(static _ => App.Scene.Get<Router>()?.Top)
            .Subscribe(top =>
            {
                if (top is not (WindowType.Home or WindowType.Download or WindowType.Loading))
                    Destination = null;
                if (top == WindowType.Home)
                    LeaveHome();
                else if (wanted is not null && top != wanted)
                    visits.Clear();
                else
                    wanted = null;
            });
        Host.Launch("");

        void LeaveHome()
        {
            if (!visits.TryDequeue(out var window))
                return;
            wanted = window;
            App.Frame.Post(() => App.Scene.Get<HomeView>()?.Leave(window));
        }
    }

    /// <summary>Also called when the language changes. It doesn't show the page, whose buttons do nothing while the view is open.</summary>
    public void Fill()
    {
        ShowUser();
        ShowEntries();
    }

    private void Open()
    {
        _hiding.Disposable = null;
        _passingHome.Disposable = null;
        Destination = null;
        Show();
        Owner.SiblingIndex = 0; // below any screen that the same event opens
        Fill();
        Host.RefreshProfileAsync().Forget();
    }

    private void ShowUser()
    {
        if (Host.Profile.CurrentValue is not { } user)
            return;
        _ownName.Text = user.Name;
        _coinCount.Text = Number(user.Coin);
        ShowOwnAvatar(user);
    }

    /// <summary>Shows the photos that were taken since the page was opened.</summary>
    public void ShowPhotos()
    {
        if (!IsShown)
            return;
        foreach (var card in Cards)
            card.ShowPhoto();
        if (Host.Profile.CurrentValue is { } user)
            ShowOwnAvatar(user);
    }

    private void ShowOwnAvatar(UserProfile user)
    {
        _ownAvatar.Refresh();
        // Until the avatar has been on stage there is no photo of it, so the profile picture is shown.
        _ownFace.Owner.Active = !_ownAvatar.Owner.Active;
        if (_ownFace.Owner.Active)
            _ownFace.Show(user.IconUrl);
    }

    private void ShowEntries()
    {
        _tiles.DestroyChildren();
        var launches = Windows.All.SelectMany(static window => window.EntryPoints).Where(static entry => entry.Tile is not null);
        var entries = Host.Handlers.SelectMany(static handler => handler.Entries).Concat(launches.Select(FrontPageEntry.Of));
        var byName = entries.ToDictionary(static entry => entry.Name);
        _news = byName.Values.FirstOrDefault(static entry => entry.News != "");
        _newsButton.Owner.Active = _news is not null;
        _newsIcon.Sprite = _news?.LoadIcon();
        _newsText.Text = _news?.News ?? "";
        foreach (var card in Cards)
            if (byName.Remove(card.Entry, out var entry))
                card.Show(entry);
        foreach (
            var entry in byName
                .Values.Where(static entry => entry.Order < FrontPageEntry.FirstDeveloperOrder || Host.Options.IsDebug)
                .OrderBy(static entry => entry.Order)
        )
            AddTile(entry);
    }

    private void AddTile(FrontPageEntry entry)
    {
        var tile = _tile.Create(_tiles);
        tile.Name = entry.Name + "Entry";
        tile.Find("Icon")!.Require<Image>().Sprite = entry.LoadIcon();
        tile.Find("Label")!.Require<TextGraphic>().Text = Localizer.GetString(entry.Label);
        tile.Find("NewsDot")!.Active = entry.News != "";
        tile.Require<Button>().Clicked.Where(_ => IsShown).Subscribe(_ => entry.Open()).AddTo(tile);
    }
}
