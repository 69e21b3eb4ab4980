using System.Net.Http;

namespace Tesmira.Desktop;

/// <summary>
/// Shows the results of a live that has ended, over the view, until the user closes them. The avatar is a photo until the view has it on stage again.
/// </summary>
internal sealed class LiveResults : HostScreen
{
    private const float SecondsToCount = 0.6f;
    private const float SecondsToStage = 0.5f;
    private const float SheetHeight = 320;
    private const float SheetRadius = 28;

    /// <summary>How much of the window the sheet may take, so that the avatar's face stays free above it.</summary>
    private const float ShareBelowFace = 0.66f;

    /// <summary>What stays free above the sheet where it stands beside the avatar.</summary>
    private const float HeightAboveSheet = 64;

    [Authored]
    private readonly TextureImage _photo;

    /// <summary>The photo and everything around it.</summary>
    [Authored]
    private readonly CanvasGroup _photoPlace;

    /// <summary>What the sheet leaves of the window: above it, or beside it in a wide one.</summary>
    [Authored]
    private readonly SceneObject _free;

    [Authored]
    private readonly SceneObject _praise;

    [Authored]
    private readonly TextGraphic _title;

    [Authored]
    private readonly TextGraphic _time;

    [Authored]
    private readonly TextGraphic _viewers;

    [Authored]
    private readonly TextGraphic _likes;

    [Authored]
    private readonly TextGraphic _giftCount;

    /// <summary>What this live has earned; hidden while that is nothing.</summary>
    [Authored]
    private readonly SceneObject _earned;

    [Authored]
    private readonly TextGraphic _score;

    /// <summary>Grows with the list of those who gave something.</summary>
    [Authored]
    private readonly SceneObject _sheet;

    [Authored]
    private readonly SceneObject _thanks;

    [Authored]
    private readonly SceneObject _content;

    [Authored]
    private readonly ObjectTemplate _giver;

    [Authored]
    private readonly ObjectTemplate _gift;

    [Authored]
    private readonly Button _againButton;

    [Authored]
    private readonly Button _doneButton;

    private ImageTexture? _shownPhoto;

    /// <summary>Whether the host had started the live directly. Then no preparation follows, and the front page is behind the results.</summary>
    private bool _wasStartedDirectly;

    public override void Install()
    {
        On("LiveResultsView", "Open", OpenAsync);
        On("Screen", "Notify", viewEvent => ShowStageAsync(viewEvent.Text("screenName")));
        On(_doneButton, Back);
        On(_againButton, PrepareNext);
        Owner.Rect.Changed.Subscribe(_ => Fit()).AddTo(this);
        // A giver's profile may have led to their live.
        Host.WindowOpened.Where(_ => ClientRenderingViewerLaunchOption.MatchType(Host.LaunchOption)).Subscribe(_ => Hide()).AddTo(this);
    }

    /// <summary>Whoever has seen the results is done for today: the view has the preparation of the next live behind them, and goes Home.</summary>
    public override void Back()
    {
        if (App.Scene.Get<Router>() is { Top: WindowType.LivePrepare } router)
            router.Transition(WindowType.Home);
        Hide();
    }

    /// <summary>When the results come back, the view has yet to put the avatar on stage again.</summary>
    public override void PutAside()
    {
        base.PutAside();
        _photoPlace.KillTweens();
        _photoPlace.Alpha = 1;
    }

    /// <summary>Leads to the preparation of the next live, which lies behind the results, with the same title.</summary>
    private void PrepareNext()
    {
        if (_wasStartedDirectly)
            OpenPreparation();
        else if (_praise.Active && App.Scene.Get<LivePrepareView>() is { } preparation)
            preparation.LiveTitleField.Text = _title.Text;
        Hide();
    }

    private static void OpenPreparation()
    {
        if (HostApp.IsViewOpen)
            Host.OpenNext = OpenPreparation;
        else
            Host.Get<FrontPage>().OpenFromHome(WindowType.LivePrepare, WindowType.None);
    }

    private Task OpenAsync(HostEvent viewEvent)
    {
        _wasStartedDirectly = viewEvent.Flag("fromDirectLiveList");
        return ShowAsync(viewEvent.Text("mediaId"), viewEvent.Text("imagePath"));
    }

    /// <summary>
    /// Opens at once, to cover the view while that leaves the live. Closes again if the results can't be fetched.
    /// </summary>
    private async Task ShowAsync(string mediaId, string photoFile)
    {
        try
        {
            ShowPhoto(photoFile == "" ? null : ImageTexture.Decode(File.ReadAllBytes(photoFile)));
            _title.Text = "";
            _time.Text = "";
            _viewers.Text = "";
            _likes.Text = "";
            _giftCount.Text = "";
            _earned.Active = false;
            ShowGivers([]);
            Show();
            var showing = this.AcquireExclusiveToken();
            ShowNumbers(await FetchAsync<PastLive>($"lives/{mediaId}", showing));
            await ShowGiftsAsync(mediaId, showing);
        }
        catch (Exception error) when (error is HttpRequestException or IOException)
        {
            App.Log.Warning($"The results of the live cannot be shown: {error.Message}");
            Hide();
        }
    }

    /// <summary>If the gifts can't be loaded, the numbers stay visible.</summary>
    private async Task ShowGiftsAsync(string mediaId, CancellationToken showing)
    {
        try
        {
            var givers = await FetchAsync<Giver[]>($"lives/{mediaId}/gifts", showing);
            ShowGivers(givers);
            CountUp(_giftCount, givers.Sum(static giver => giver.Gifts.Sum(static gift => gift.Count)), static number => Number(number));
            var score = await FetchAsync<int>($"lives/{mediaId}/score", showing);
            _earned.Active = score > 0;
            CountUp(_score, score, static number => $"+{Number(number)}");
        }
        catch (Exception error) when (error is HttpRequestException or IOException)
        {
            App.Log.Warning($"The gifts of the live cannot be shown: {error.Message}");
        }
    }

    private static Task<T> FetchAsync<T>(string path, CancellationToken cancel) => RetryAsync(() => Host.Servers.GetAsync<T>(path, cancel), cancel);

    /// <summary>Without a photo the sky in the background is shown.</summary>
    private void ShowPhoto(ImageTexture? photo)
    {
        _photoPlace.KillTweens();
        _photoPlace.Alpha = 1;
        if (_shownPhoto != null)
            _shownPhoto.Destroy();
        _shownPhoto = photo;
        _photo.Texture = photo;
        if (photo != null)
            _photo.Owner.Require<KeepAspect>().Ratio = (float)photo.Width / photo.Height;
    }

    /// <summary>Gives the sheet room for everybody who gave something, and the photo the rest of the window.</summary>
    private void Fit()
    {
        var window = Owner.Rect.Area.Size;
        var isBeside = window.X > 2 * _sheet.Rect.Area.Width;
        var wanted = SheetHeight + (_thanks.Active ? _content.Rect.Area.Height : 0);
        var room = isBeside ? window.Y - HeightAboveSheet : window.Y * ShareBelowFace;
        _sheet.Rect.SizeDelta = new Vector2(0, Math.Max(SheetHeight, Math.Min(wanted, room)));
        _free.Rect.OffsetMin = new Vector2(0, isBeside ? 0 : SheetHeight - SheetRadius);
        _free.Rect.OffsetMax = new Vector2(isBeside ? -_sheet.Rect.Area.Width : 0, 0);
    }

    /// <summary>Fades out the photo when the view shows the preparation page, which has the avatar on stage, and the live's guests have left it.</summary>
    private async Task ShowStageAsync(string screenName)
    {
        if (!IsShown || screenName != "StreamingPrepare")
            return;
        await App.Frame.Until(static () => App.Scene.Get<AvatarPresenter>() is not { CollabHelper.IsSettled: false }, Lifetime);
        _photoPlace.FadeTo(0, SecondsToStage);
    }

    private void ShowGivers(Giver[] givers)
    {
        _content.DestroyChildren();
        _thanks.Active = givers.Length > 0;
        foreach (var giver in givers)
        {
            var row = _giver.Create(_content);
            row.Name = $"Giver-{giver.Name}";
            On(row.Require<Button>(), () => Host.Get<ViewerProfile>().IntroduceAsync(giver.Id));
            row.Find("Face")!.Require<HostPicture>().Show(giver.IconUrl);
            row.Find("Name")!.Require<TextGraphic>().Text = giver.Name;
            row.Find("Medal")!.Active = giver == givers[0];
            foreach (var gift in giver.Gifts)
            {
                var cell = _gift.Create(row.Find("Gifts")!);
                cell.Require<HostPicture>().Show(gift.IconUrl);
                cell.Find("Count")!.Require<TextGraphic>().Text = $"×{Number(gift.Count)}";
            }
        }
        App.Ui.LayoutNow();
        Fit();
    }

    private void ShowNumbers(PastLive live)
    {
        // The usual title says that its owner is live, which is over: the praise stands in its place.
        _praise.Active = live.Title != Localizer.GetFormattedString(Label.LivePrepareTitleDefault, Host.Profile.CurrentValue?.Name);
        _title.Text = _praise.Active ? live.Title : Localizer.GetString(Label.HostResultsPraise);
        // If the servers weren't told of the live's end, CloseTime is still the latest possible one.
        var length = (live.IsOnAir ? DateTimeOffset.UtcNow : live.CloseTime) - live.BeginTime;
        CountUp(_time, (int)length.TotalSeconds, static seconds => TimeSpan.FromSeconds(seconds).ToString(seconds < 3600 ? @"m\:ss" : @"h\:mm\:ss"));
        CountUp(_viewers, live.WatchCount, static number => Number(number));
        CountUp(_likes, live.Likes, static number => Number(number));
    }

    private static void CountUp(TextGraphic text, int number, Func<int, string> format) =>
        Tween.Value(0, number, SecondsToCount, value => text.Text = format((int)value)).With(Ease.OutQuad).BoundTo(text);

    private sealed record Giver(string Id, string Name, string IconUrl, GiftCount[] Gifts);

    private sealed record GiftCount(string IconUrl, int Count);

    private sealed record PastLive(string Title, DateTimeOffset BeginTime, DateTimeOffset CloseTime, int WatchCount, int Likes, bool IsOnAir);
}
