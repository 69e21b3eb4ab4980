namespace Tesmira.Desktop;

/// <param name="Text">If it is empty, the message only ends the current one.</param>
/// <param name="IsDone">Whether it says that something went well.</param>
/// <param name="Folder">Where the thing is that was saved; null for other messages.</param>
/// <param name="EndsOnArrival">Whether it is over when the next world has opened, to which the user is on the way. Guests still wonder why they are there.</param>
internal sealed record ToastMessage(string Text, bool IsDone = false, string? Folder = null, bool EndsOnArrival = false);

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

    /// <summary>Its distance from what it has risen above.</summary>
    private const float Margin = 8;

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
        var exits = App.Frame.Watch(static () => HostApp.IsViewOpen).Where(isOpen => !isOpen && _toast.Owner.Active).Select(_ => _shown);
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
        if (_toast.Owner.Active)
            _toast.Owner.Rect.Position = _toast.Owner.Rect.Position with { Y = FreeY() };
    }

    /// <summary>It rises above the field in which the user writes, and above a question, if it would cover them and there is room.</summary>
    private float FreeY()
    {
        var height = _toast.Owner.Rect.Area.Height;
        var y = _usualY;
        foreach (var area in FindOccupied().Select(static element => element.Rect.OnScreen()).OrderBy(static area => area.Y))
        {
            var above = YOf(area.Max) + Margin;
            if (YOf(area.Min) < y + height && YOf(area.Max) > y && above + height < Owner.Rect.Area.Height)
                y = above;
        }
        return y;
    }

    private static IEnumerable<SceneObject> FindOccupied()
    {
        if (App.Ui.EditedField is { } field)
            yield return field.Owner;
        foreach (var dialog in App.Scene.GetAll<BaseDialog>())
            yield return dialog.Owner;
        foreach (var menu in App.Scene.GetAll<ClearsStage>())
            yield return menu.Owner;
    }

    private float YOf(Vector2 screenPoint) => Owner.Rect.FromScreen(screenPoint).Y - Owner.Rect.Area.Min.Y;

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
        return _toast.ShowAsync(
            Math.Max(hasButton ? MinSecondsWithButton : MinSeconds, SecondsToNotice + message.Sum(LettersIn) / LettersPerSecond),
            cancel
        );
    }

    private static float LettersIn(char character) => character >= '\u3040' ? LettersPerIdeograph : 1;
}
