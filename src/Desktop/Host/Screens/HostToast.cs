namespace Tesmira.Desktop;

/// <param name="Text">If it is empty, the message only ends the current one.</param>
/// <param name="IsDone">Whether it says that something went well.</param>
/// <param name="Folder">Where the thing is that was saved; null for other messages.</param>
/// <param name="EndsOnArrival">Whether it is over when the next world has opened, to which the user is on the way. Guests still wonder why they are there.</param>
/// <param name="EndsWithView">Whether it is over when the view closes, as what concerns only the call in it.</param>
internal sealed record ToastMessage(string Text, bool IsDone = false, string? Folder = null, bool EndsOnArrival = false, bool EndsWithView = false);

/// <summary>Short messages, one at a time; a new one replaces the current one.</summary>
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

    /// <summary>Its least distance from the window's edges.</summary>
    private const float Margin = 8;

    private const float SecondsBetweenLooks = 0.25f;

    /// <summary>How much less it must cover elsewhere to move while the user reads it: as much as a button or a line.</summary>
    private const float WorthMove = 1;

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

    /// <summary>The sizes of the toast and of the window for which it has its place.</summary>
    private (Vector2 Toast, Vector2 Window) _placedFor;
    private double _nextLook;
    private ToastMessage _shown = new("");

    protected override void OnCreate() => _usualY = _toast.Owner.Rect.Position.Y;

    protected override void OnStart()
    {
        var notices = HostApp
            .Current.ViewEvents.Where(static viewEvent => viewEvent is { Name: "Toast", Action: "Show" })
            .Select(static notice => new ToastMessage(
                notice.Text("message"),
                IsDone: notice.Text("style") == nameof(ToastStyle.blue),
                EndsOnArrival: !ClientRenderingViewerLaunchOption.MatchType(HostApp.Current.LaunchOption)
            ));
        // The view tells the host of the names above the heads as soon as a world has opened.
        var arrivals = HostApp.Current.ViewEvents.Where(viewEvent =>
            _shown.EndsOnArrival && viewEvent is { Name: "World", Action: "NotifySettingsMenu" } && viewEvent.Flag("nameplateVisibility")
        );
        // What was said during the live would cover the happy face on the page with its results.
        var results = HostApp.Current.ViewEvents.Where(static viewEvent => viewEvent is { Name: "LiveResultsView", Action: "Open" });
        // Whoever is led out of the view, as when a live ends, reads on the next page why.
        var exits = App
            .Frame.Watch(static () => HostApp.IsViewOpen)
            .Where(isOpen => !isOpen && _toast.Owner.Active)
            .Select(_ => _shown.EndsWithView ? new ToastMessage("") : _shown);
        HostApp
            .Current.Toasts.Merge(notices)
            .Merge(exits)
            .Merge(arrivals.Merge(results).Select(static _ => new ToastMessage("")))
            .SubscribeAwait(async (toast, cancel) => await ShowAsync(toast, cancel), AwaitOperation.Switch)
            .AddTo(this);
        _folderButton.Clicked.Subscribe(_ => DefaultPrograms.ShowFolderAsync(_shown.Folder!).Forget()).AddTo(this);
    }

    protected override void OnUpdate()
    {
        if (!_toast.Owner.Active)
            return;
        var sizes = (_toast.Owner.Rect.Area.Size, Owner.Rect.Area.Size);
        if (sizes != _placedFor)
            _toast.Owner.Rect.Position = FindPlace(isReading: false);
        else if (App.Time.UnscaledNow > _nextLook)
            _toast.Owner.Rect.Position = FindPlace(isReading: true);
        else
            return;
        _placedFor = sizes;
        _nextLook = App.Time.UnscaledNow + SecondsBetweenLooks;
    }

    /// <summary>In the middle, or as far left of it as a panel beside the scene demands.</summary>
    private float FreeX()
    {
        if (StageArea.BesidePanel is not { } free)
            return 0;
        var end = Owner.Rect.FromScreen(free.Max).X - Owner.Rect.Area.Center.X;
        return Math.Min(0, end - _toast.Owner.Rect.Area.Width / 2);
    }

    /// <summary>Beside faces, buttons and texts, as far as the window has room.</summary>
    /// <param name="isReading">Then it moves only for what is worth it, as when a question or a page has opened behind it.</param>
    private Vector2 FindPlace(bool isReading)
    {
        var window = Owner.Rect.OnScreen();
        var pixelsPerUnit = window.Width / Owner.Rect.Area.Width;
        var margin = new Vector2(Margin * pixelsPerUnit);
        var room = new Rect(window.X + margin.X, window.Y + margin.Y, window.Width - 2 * margin.X, window.Height - 2 * margin.Y);
        var position = _toast.Owner.Rect.Position;
        var now = _toast.Owner.Rect.OnScreen();
        var way = (new Vector2(FreeX(), _usualY) - position) * pixelsPerUnit;
        var things = SeenThings.FindAround(_toast.Owner);
        var best = LeastCover.FindPlace(now with { X = now.X + way.X, Y = now.Y + way.Y }, things, room);
        if (isReading && LeastCover.CoverOf(now, things) - LeastCover.CoverOf(best, things) < WorthMove)
            return position;
        return position + (best.Min - now.Min) / pixelsPerUnit;
    }

    private Task ShowAsync(ToastMessage toast, CancellationToken cancel)
    {
        var message = toast.Text;
        _shown = toast;
        if (message == "")
        {
            _toast.Owner.Active = false;
            return Task.CompletedTask;
        }
        var hasButton = toast.Folder is not null;
        _folderButton.Owner.Active = hasButton;
        _toast.Owner.Require<CanvasGroup>().TakesTouches = hasButton;
        _text.Text = message;
        var freeWidth = Owner.Rect.Area.Width - WidthBesideText - (hasButton ? ButtonWidth : 0);
        var width = _text.LayoutOf(message, Math.Min(freeWidth, MaxWidth)).Size.X;
        _text.Owner.Rect.SizeDelta = new Vector2(MathF.Ceiling(width), 0);
        _icon.Sprite = toast.IsDone ? _doneSign : _noteSign;
        _placedFor = default;
        return _toast.ShowAsync(
            Math.Max(hasButton ? MinSecondsWithButton : MinSeconds, SecondsToNotice + message.Sum(LettersIn) / LettersPerSecond),
            cancel
        );
    }

    private static float LettersIn(char character) => character >= '\u3040' ? LettersPerIdeograph : 1;
}
