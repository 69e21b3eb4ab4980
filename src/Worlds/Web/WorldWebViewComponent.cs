/*
 * Drives one browser surface and tests its addresses against the white list three times: before a
 * requested load, when the browser asks whether it may navigate, and after its URL has changed. A
 * refused address is offered to the host's browser, and the page returns to the last allowed one
 * or, without one, hides itself. Progress events control the loading object, allow scrolling, log
 * each newly finished page and trigger retries. Hiding clears the remembered URLs, so the next
 * start begins afresh.
 */
namespace Tesmira.Worlds;

/// <summary>Keeps the <see cref="WebView"/> on the same object to the white list, and offers to open other URLs in the host's browser.</summary>
public sealed class WorldWebViewComponent : Component
{
    private static readonly TimeSpan RetryPause = TimeSpan.FromSeconds(5);

    private readonly Subject<Unit> _onHideWebView = new();

    [Authored]
    private readonly SceneObject? _loadingObject;

    [Inject]
    private readonly WorldWebViewManager _manager;

    private string _firstUrl = "";
    /// <summary>
    /// The last allowed page that finished loading; it is both the first choice to return to and
    /// the start of the comparison for automatic reloads.
    /// </summary>
    private string _prevLoadFinishUrl = "";
    private string _reloadedUrl = "";
    private bool _isLoadPageFinished;

    [Authored]
    public string GimmickId { get; set; } = "";

    public WebView Surface => Owner.Require<WebView>();
    public Observable<Unit> OnHideWebView => _onHideWebView;

    private string? FallbackUrl => Array.Find([_prevLoadFinishUrl, _firstUrl], _manager.IsValidUrl);

    public string GetWebViewUrl() => Surface.IsInitialized ? Surface.Url : "";

    public void ChangeUrlIndex(int id) => ChangeUrl(_manager.GetUrl(id));

    public void ChangeUrl(string url)
    {
        // LoadAsync may go on repeating its request, so it runs under an exclusive token rather
        // than beside an earlier load.
        if (MayOpen(url))
            LoadAsync(url, this.AcquireExclusiveToken()).Forget();
        else
            OfferInBrowser(url);
    }

    /// <summary>Scrolls by this many pixels.</summary>
    public void SetScroll(int x, int y)
    {
        if (_isLoadPageFinished && (x, y) != (0, 0))
            Surface.ScrollBy(x, y);
    }

    public void SetScroll(WebScroll scroll)
    {
        if (_isLoadPageFinished)
            Surface.Scroll(scroll);
    }

    /// <summary>Zero while a page loads.</summary>
    public async Task<Vector2> GetScrollAsync(CancellationToken cancel) =>
        _isLoadPageFinished ? await Surface.ReadScrollAsync().WaitAsync(cancel) : default;

    public void SetActiveLoadingObject(bool isActive)
    {
        if (_loadingObject != null)
            _loadingObject.Active = isActive;
    }

    public void HideWebView()
    {
        // Logged first, while the surface still has the URL of the page being closed.
        _manager.SendWorldWebViewLogEvent(GimmickId, browserTypeIn: true, GetWebViewUrl(), isGimmickOn: false);
        Surface.Load(WebView.BlankPage);
        _firstUrl = "";
        _prevLoadFinishUrl = "";
        _reloadedUrl = "";
        Surface.Visible = false;
        Owner.Active = false;
        // Comes last, so that subscribers find the page already inactive.
        _onHideWebView.OnNext(default);
    }

    protected override void OnCreate()
    {
        SetActiveLoadingObject(true);
        Surface.MayOpen = MayOpen;
        Surface.Refused.Subscribe(OnRefused).AddTo(this);
        Surface.UrlChanged.Subscribe(OnUrlChanged).AddTo(this);
        // A failure counts neither as loading nor as finished, so it doesn't remove the loading
        // object.
        Surface
            .Progress.Where(static progress => progress != WebProgress.Failed)
            .Subscribe(progress => OnProgress(progress == WebProgress.Finished))
            .AddTo(this);
        // Only a state that lasts five seconds is examined. Any new progress within that time
        // starts the wait again, so a retry doesn't interrupt a load that is moving.
        Surface.Progress.Debounce(RetryPause).Subscribe(progress => RetryAsync(progress).Forget()).AddTo(this);
    }

    /// <summary>Repeats the request if the server doesn't respond, for which the browser itself would wait for minutes.</summary>
    private async Task LoadAsync(string url, CancellationToken cancel)
    {
        // Subscribed before the first request, so a quick answer isn't missed. A refusal counts as
        // an answer too, otherwise a forbidden redirect would be requested over and over.
        var answer = Surface.UrlChanged.Merge(Surface.Refused).FirstAsync(cancel);
        do Surface.Load(url);
        while (!await answer.Within((float)IdleTimeout.Default.TotalSeconds, cancel));
    }

    private async Task RetryAsync(WebProgress progress)
    {
        // A finished load can still be an error page from the server: status 503 is loaded again,
        // 404 stays.
        if (progress == WebProgress.Failed || (progress == WebProgress.Finished && await Surface.ReadStatusAsync() >= 500))
            Surface.Load(Surface.Url);
    }

    private bool MayOpen(string url) => _manager.IsSwitchedOn && _manager.IsValidUrl(url);

    private void OfferInBrowser(string url)
    {
        if (_manager.IsSwitchedOn)
            _manager.ShowConfirmOpenBrowserAsync(GimmickId, url, Lifetime).Forget();
    }

    private void OnRefused(string url)
    {
        OfferInBrowser(url);
        // The test for an active owner keeps a page that is already hidden from being hidden and
        // logged twice.
        if (FallbackUrl is null && Owner.Active)
            HideWebView();
    }

    /// <summary>Checks the URL again, because a page can change it without a request that could be refused.</summary>
    private void OnUrlChanged(string url)
    {
        if (!MayOpen(url))
        {
            Surface.StopLoading();
            OnRefused(url);
            // Evaluated after OnRefused: if that has hidden the page, the remembered URLs are
            // empty and there is nothing to go back to.
            if (FallbackUrl is { } back)
                Surface.Load(back);
            return;
        }
        if (_firstUrl == "" && url != WebView.BlankPage)
            _firstUrl = url;
        // The reload changes the URL once more.
        if (url != _reloadedUrl && _manager.IsAutoReloadUrl(_prevLoadFinishUrl, url))
        {
            Surface.StopLoading();
            // Set before loading. _prevLoadFinishUrl still names the old page when the reload
            // reports its URL, so without this the reload would trigger itself again.
            _reloadedUrl = url;
            Surface.Load(url);
        }
    }

    private void OnProgress(bool isFinished)
    {
        _isLoadPageFinished = isFinished;
        SetActiveLoadingObject(!isFinished);
        var url = Surface.Url;
        // The loading state above applies to every page, but only an allowed, visible one with a
        // new URL is remembered and logged. A retry of the same URL isn't logged again.
        if (!isFinished || !Owner.Active || url == _prevLoadFinishUrl || url == WebView.BlankPage || !MayOpen(url))
            return;

        _prevLoadFinishUrl = url;
        _manager.SendWorldWebViewLogEvent(GimmickId, browserTypeIn: true, url, isGimmickOn: true);
    }
}
