/*
 * Keeps a set of web pages in step with a main one. Once the settings are there, subscriptions
 * pass on the main page's URL and highlight and let the start of any linked page start the main
 * one. A loop then repeats the rest at the interval from the settings: it starts or hides the
 * linked pages and copies the scroll position.
 */
namespace Tesmira.Worlds;

/// <summary>Pages that open, load, scroll and close with a main one.</summary>
public sealed class WorldWebViewObjectGroup : Component
{
    /// <summary>Its entry in the settings.</summary>
    [Authored]
    private readonly int _id;

    [Authored]
    private readonly WorldWebViewCanvasInstanceHolder _worldWebView;

    [Authored]
    private readonly List<WorldWebViewCanvasInstanceHolder> _linkedUrlWorldWebViews = [];

    [Inject]
    private readonly WorldWebViewManager _manager;

    protected override void OnCreate() => RunAsync().Forget();

    private async Task RunAsync()
    {
        await _manager.WaitSetupAsync(Lifetime);
        // Also delivers the current value on subscribing; Link ignores it while it is empty or
        // blank.
        _worldWebView.OnUrlLoadFinished.Subscribe(url => _linkedUrlWorldWebViews.ForEach(linked => Link(linked, url))).AddTo(this);
        // A linked page that starts later than the main one has missed its last load.
        foreach (var linked in _linkedUrlWorldWebViews)
        {
            linked.OnInstanceCanvasWebView.Subscribe(_ => Link(linked, _worldWebView.GetWebViewUrl())).AddTo(this);
            // They invite together, and a tap on any of them opens all.
            App.Frame.Watch(() => _worldWebView.IsHighlighted).Subscribe(linked.Highlight).AddTo(this);
            // If the main page is already started, this doesn't start it a second time.
            App.Frame.Watch(() => linked.IsStarted)
                .Where(static isStarted => isStarted)
                .Subscribe(_ => _worldWebView.StartInstanceWebView())
                .AddTo(this);
        }
        var intervalSeconds = 1f;
        var scrolling = Task.CompletedTask;
        while (true)
        {
            // Repeated each round, so a linked page that couldn't start or was lost gets another
            // chance.
            foreach (var linked in _linkedUrlWorldWebViews)
                if (_worldWebView.IsStarted)
                    linked.EnsureStarted();
                else
                    linked.HideWebView();
            // A round is skipped while the last scroll still runs, since both would measure the
            // same distance and scroll it twice.
            if (_worldWebView.IsAvailable && scrolling.IsCompleted)
            {
                scrolling = UpdateScrollAsync();
                scrolling.Forget();
            }

            intervalSeconds = _manager.GetWebViewObjectGroupInfo(_id)?.UpdateIntervalSeconds ?? intervalSeconds;
            // The minimum keeps an interval of 0 from turning this into a loop without pauses.
            await App.Frame.Delay(Math.Max(intervalSeconds, 0.01f), Lifetime);
        }
    }

    private static void Link(WorldWebViewCanvasInstanceHolder linked, string url)
    {
        // Comparing first avoids reloading a page that is already there.
        if (url is not ("" or WebView.BlankPage) && linked.GetWebViewUrl() != url)
            linked.ChangeUrl(url);
    }

    private async Task UpdateScrollAsync()
    {
        // Read once, so all linked pages aim for the same position even if the main one moves
        // meanwhile.
        var position = await _worldWebView.GetScrollAsync(Lifetime);
        foreach (var linked in _linkedUrlWorldWebViews)
            await linked.ScrollToAsync(position, Lifetime);
    }
}
