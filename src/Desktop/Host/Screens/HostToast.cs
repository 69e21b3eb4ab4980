namespace Tesmira.Desktop;

/// <summary>When a message is over, if its time isn't up before.</summary>
internal enum ToastEnd
{
    InTime,

    /// <summary>When the next world has opened, to which the user is on the way.</summary>
    OnArrival,

    /// <summary>When the view closes, as what concerns only the call in it.</summary>
    WithView,

    /// <summary>Also when another page of the view opens, or the live goes elsewhere, as what is about the page or the place that the user has left.</summary>
    WithPage,
}

/// <param name="Text">If it is empty, the message only ends the current one.</param>
/// <param name="IsDone">Whether it says that something went well.</param>
/// <param name="Folder">Where the thing is that was saved; null for other messages.</param>
/// <param name="IsOfGift">Whether a gift falls onto somebody while it is shown. It doesn't lie in the gift's way.</param>
/// <param name="AwaitsAnswer">Whether it waits until no question is open. What is said while the user answers one is about that, and doesn't.</param>
/// <param name="SecondsLeft">How much longer it is shown after it has made way. Null for its whole time.</param>
internal sealed record ToastMessage(
    string Text,
    bool IsDone = false,
    string? Folder = null,
    bool IsOfGift = false,
    ToastEnd End = ToastEnd.InTime,
    bool AwaitsAnswer = false,
    float? SecondsLeft = null
)
{
    public bool EndsWithView => End is ToastEnd.WithView or ToastEnd.WithPage;
}

/// <summary>Short messages, one at a time; a new one replaces the current one. A question that opens comes first, and the message again after it.</summary>
internal sealed class HostToast : Component
{
    private const float MinSeconds = 3;
    private const float LettersPerSecond = 15;

    /// <summary>Until the eyes have come from where the user was busy.</summary>
    private const float SecondsToNotice = 1.5f;

    /// <summary>Time to read the message, decide, and reach its button.</summary>
    private const float MinSecondsWithButton = 8;

    /// <summary>A Chinese, Japanese or Korean character says as much as so many Latin letters.</summary>
    private const float LettersPerIdeograph = 2.5f;

    /// <summary>What the text leaves free of the window: the buttons at both edges, and the toast's own icon.</summary>
    private const float WidthBesideText = 185;
    private const float ButtonWidth = 40;

    /// <summary>A longer text wraps, also in a wide window.</summary>
    private const float MaxWidth = 400;

    /// <summary>A message that has to make way shortly before its end doesn't come again.</summary>
    private const float MinSecondsLeft = 1;

    private const float SecondsBetweenLooks = 0.15f;

    /// <summary>Until what has opened meanwhile is at rest, and the people whom the camera shows beside it.</summary>
    private const int LooksToRest = 3;

    /// <summary>It appears after this time in any case: people may move all the time.</summary>
    private const float MaxSecondsToSettle = 1.5f;

    [Authored]
    private readonly Toast _toast;

    [Authored]
    private readonly TextGraphic _text;

    [Authored]
    private readonly Image _icon;

    [Authored]
    private readonly Sprite _doneSign;

    [Authored]
    private readonly Sprite _noteSign;

    [Authored]
    private readonly Button _folderButton;

    private float _usualY;

    /// <summary>What was behind it when it was placed, or at the last look.</summary>
    private Background _behind = new(default, [], [], false, false, false, false);
    private ToastMessage _shown = new("");
    private double _endsAt;

    /// <summary>Until then, nobody has read what it says: it stays when they go to another page.</summary>
    private double _noticedAt;

    protected override void OnCreate() => _usualY = _toast.Owner.Rect.Position.Y;

    protected override void OnStart()
    {
        var notices = HostApp
            .Current.ViewEvents.Where(static viewEvent => viewEvent is { Name: "Toast", Action: "Show" })
            .Select(static notice => new ToastMessage(
                notice.Text("message"),
                IsDone: notice.Text("style") == nameof(ToastStyle.blue),
                // Guests still wonder in the next world why they are there.
                End: ClientRenderingViewerLaunchOption.MatchType(HostApp.Current.LaunchOption) ? ToastEnd.InTime : ToastEnd.OnArrival
            ));
        // The view tells the host of the names above the heads as soon as a world has opened, and that there are none when the live leaves a place.
        var places = HostApp.Current.ViewEvents.Where(static viewEvent => viewEvent is { Name: "World", Action: "NotifySettingsMenu" });
        var arrivals = places.Where(viewEvent => _shown.End == ToastEnd.OnArrival && viewEvent.Flag("nameplateVisibility"));
        var departures = places.Where(static viewEvent => !viewEvent.Flag("nameplateVisibility")).AsUnitObservable();
        // What was said during the live would cover the happy face on the page with its results.
        var results = HostApp.Current.ViewEvents.Where(static viewEvent => viewEvent is { Name: "LiveResultsView", Action: "Open" });
        // Whoever goes on after a photo doesn't want its folder.
        var pages = HostApp
            .Current.WindowOpened.Merge(departures)
            .Where(_ => (_shown.End == ToastEnd.WithPage || _shown.Folder is not null) && App.Time.Now > _noticedAt);
        // Whoever is led out of the view, as when a live ends, reads on the next page why.
        var exits = App
            .Frame.Watch(static () => HostApp.IsViewOpen)
            .Where(isOpen => !isOpen && _toast.Owner.Active)
            .Select(_ => _shown.EndsWithView ? new ToastMessage("") : FindRest());
        var postponed = App
            .Frame.Watch(static () => SeenThings.HasDialog)
            .Where(isAsked => isAsked && _toast.Owner.Active)
            .Select(_ => FindRest() with { AwaitsAnswer = true });
        // Whoever is asked whether somebody may join needn't be told any more that they would like to.
        var asked = App.Frame.Watch(AnnouncesQuestion).Where(static isAsked => isAsked).Select(static _ => new ToastMessage(""));
        // Nobody can wait for it to go when it lies on the menu that they have just opened.
        var covered = Observable
            .Interval(TimeSpan.FromSeconds(SecondsBetweenLooks))
            .Where(_ => _toast.Owner.Active && _toast.Owner.Require<CanvasGroup>().Alpha > 0 && HasMoreBehind())
            .Select(_ => FindRest());
        HostApp
            .Current.Toasts.Merge(notices)
            .Merge(exits)
            .Merge(postponed)
            .Merge(asked)
            .Merge(covered)
            .Merge(arrivals.Merge(results).AsUnitObservable().Merge(pages).Select(static _ => new ToastMessage("")))
            .SubscribeAwait(async (toast, cancel) => await ShowAsync(toast, cancel), AwaitOperation.Switch)
            .AddTo(this);
        _folderButton.Clicked.Subscribe(_ => DefaultPrograms.ShowFolderAsync(_shown.Folder!).Forget()).AddTo(this);
    }

    /// <summary>The current message, for the time that it hasn't been seen yet. While it still looks for its place, nobody sees it.</summary>
    private ToastMessage FindRest() =>
        _toast.Owner.Require<CanvasGroup>().Alpha > 0 ? _shown with { SecondsLeft = (float)(_endsAt - App.Time.Now) } : _shown;

    /// <summary>
    /// The message stays where it has appeared, unless something that opens behind it has a title or a question there, a float lands there, a
    /// stick to walk with comes there, somebody joins the talk, or the window changes.
    /// </summary>
    private bool HasMoreBehind()
    {
        var before = _behind;
        _behind = LookBehind();
        return _behind.HasMoreThan(before);
    }

    private Background LookBehind()
    {
        var area = _toast.Owner.Rect.OnScreen();
        return new Background(
            Owner.Rect.Area.Size,
            SeenThings.FindPapers(_toast.Owner),
            [.. FacesOnScreen.FindInCells().Select(static face => face.Cell)],
            SeenThings.FindAsked().Any(asked => asked.Rect.OnScreen().Overlaps(area)),
            SeenThings.FindGiftTexts().Any(text => text.Overlaps(area)),
            SeenThings.FindWatched().Any(spot => spot.Overlaps(area)),
            SeenThings.FindSticks().Any(stick => stick.Overlaps(area))
        );
    }

    private bool AnnouncesQuestion() =>
        _shown.Text != ""
        && App.Scene.Get<CollabRequestDialog>() is { } question
        && _shown.Text == Localizer.GetFormattedString(Label.CollabRequestWaiting, question.Nickname);

    /// <summary>Moves it beside faces, buttons and texts, as far as the window has room. Returns whether it was there already.</summary>
    private bool Place()
    {
        var things = SeenThings.FindAround(_toast.Owner);
        // The next comment may be the user's own.
        things.AddRange(
            App.Scene.GetAll<ChatUiToolKitLayerView>()
                .Select(static chat => chat.PlaceOfNext)
                .OfType<Rect>()
                .Select(static place => new SeenThing(place, SeenThings.Usual))
        );
        if (_shown.IsOfGift)
            foreach (var head in FacesOnScreen.Find(withHats: true))
                things.AddRange([new SeenThing(head, SeenThings.Face), new SeenThing(WayOfGift(head), SeenThings.Usual)]);
        var hasMoved = SeenThings.MakeRoom(_toast.Owner, new Vector2(StageArea.FindMiddleFor(_toast.Owner), _usualY), things);
        // It stays there, whatever it had to cover.
        _behind = LookBehind();
        return !hasMoved;
    }

    /// <summary>Finds its place while it is still invisible. What is behind it may be closing, and the next page may have yet to open.</summary>
    private async Task SettleAsync(CancellationToken cancel)
    {
        var group = _toast.Owner.Require<CanvasGroup>();
        group.KillTweens();
        group.Alpha = 0;
        group.TakesTouches = false;
        _toast.Owner.Active = true;
        var latest = App.Time.Now + MaxSecondsToSettle;
        var looksAtRest = 0;
        while (looksAtRest < LooksToRest && App.Time.Now < latest)
        {
            // A page that opens meanwhile can be seen at the next look.
            var hadPage = HostApp.IsViewOpen || HostApp.Current.Get<FrontPage>().IsShown;
            await App.Frame.Delay(SecondsBetweenLooks, cancel);
            looksAtRest = Place() && hadPage ? looksAtRest + 1 : 0;
        }
    }

    private async Task ShowAsync(ToastMessage toast, CancellationToken cancel)
    {
        var message = toast.Text;
        _shown = toast;
        var isOver = message == "" || toast.SecondsLeft < MinSecondsLeft;
        if (isOver || toast.AwaitsAnswer)
            _toast.Owner.Active = false;
        if (isOver)
            return;
        if (toast.AwaitsAnswer)
        {
            await App.Frame.Until(static () => !SeenThings.HasDialog, cancel);
            if (toast.EndsWithView && !HostApp.IsViewOpen)
                return;
        }
        var hasButton = toast.Folder is not null;
        _folderButton.Owner.Active = hasButton;
        _text.Text = message;
        var freeWidth = Owner.Rect.Area.Width - WidthBesideText - (hasButton ? ButtonWidth : 0);
        var width = _text.LayoutOf(message, Math.Min(freeWidth, MaxWidth)).Size.X;
        _text.Owner.Rect.SizeDelta = new Vector2(MathF.Ceiling(width), 0);
        _icon.Sprite = toast.IsDone ? _doneSign : _noteSign;
        // What has made way was seen before.
        var isNew = toast.SecondsLeft is null;
        if (isNew)
            _noticedAt = double.PositiveInfinity;
        await SettleAsync(cancel);
        if (isNew)
            _noticedAt = App.Time.Now + SecondsToNotice;
        _toast.Owner.Require<CanvasGroup>().TakesTouches = hasButton;
        var wholeTime = Math.Max(hasButton ? MinSecondsWithButton : MinSeconds, SecondsToNotice + message.Sum(LettersIn) / LettersPerSecond);
        var seconds = toast.SecondsLeft ?? wholeTime;
        _endsAt = App.Time.Now + seconds;
        await _toast.ShowAsync(seconds, cancel);
    }

    /// <summary>From above, past the face onto the table before it.</summary>
    private static Rect WayOfGift(in Rect head) => head with { Y = 0, Height = App.Screen.Height };

    private static float LettersIn(char character) => character >= '\u3040' ? LettersPerIdeograph : 1;

    /// <param name="Callers">The cells of a talk in which a face is seen: it comes only when the avatar has loaded.</param>
    /// <param name="HasCard">Apart from the questions: a narrow window may have no room beside a card.</param>
    private sealed record Background(
        Vector2 Window,
        List<Graphic> Papers,
        List<TextureImage> Callers,
        bool HasQuestion,
        bool HasCard,
        bool HasWatched,
        bool HasStick
    )
    {
        public bool HasMoreThan(Background before) =>
            Window != before.Window
            || Papers.Except(before.Papers).Any()
            || Callers.Except(before.Callers).Any()
            || (HasQuestion && !before.HasQuestion)
            || (HasCard && !before.HasCard)
            || (HasWatched && !before.HasWatched)
            || (HasStick && !before.HasStick);
    }
}
