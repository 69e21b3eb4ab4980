namespace Tesmira.Worlds;

/// <summary>
/// A place on a canvas where a web page may appear. It is created at the first start and kept while hidden; while none is available, calls to it
/// do nothing.
/// </summary>
public sealed class WorldWebViewCanvasInstanceHolder : Component
{
    /// <summary>A browser that is missing or keeps crashing is not started again every second.</summary>
    private const float RestartDelaySeconds = 10;

    private readonly Subject<Unit> _onInstanceCanvasWebView = new();
    private readonly Subject<WebScroll> _onScrolled = new();
    private readonly ReactiveProperty<string> _onUrlLoadFinished = new("");

    /// <summary>With a <see cref="WorldWebViewComponent"/> on its root.</summary>
    [Authored]
    private readonly ObjectTemplate _canvasPrefab;

    /// <summary>Invites a tap.</summary>
    [Authored]
    private readonly SceneObject? _highlightObject;

    /// <summary>The name by which analytics know this page.</summary>
    [Authored]
    private readonly string _gimmickId = "";

    [Inject]
    private readonly WorldWebViewManager _manager;

    [Inject]
    private readonly WorldGameContextHolder _contextHolder;

    private WorldWebViewComponent? _webView;
    private bool _isScrollInvalidAlways;
    private double _nextStartTime;
    private string? _offeredUrl;

    /// <summary>False if the page should be hidden. If its browser is still starting, it is hidden afterwards.</summary>
    private bool _isWanted;

    /// <summary>The id of its entry in the settings' list of URLs.</summary>
    [Authored]
    public int TargetUrlId { get; private set; }

    /// <summary>Whether it may start. A direct-open page does so as soon as it may.</summary>
    public bool IsDisplayable
    {
        get;
        set
        {
            if (value && !_manager.IsSetupCompleted)
                return;
            field = value;
            if (value && _manager.IsDirectOpen(TargetUrlId))
                StartInstanceWebView();
            else
                Highlight(value);
        }
    } = true;

    /// <summary>Whether it invites a tap.</summary>
    public bool IsHighlighted => _highlightObject != null && _highlightObject.Active;

    /// <summary>Starting or shown.</summary>
    public bool IsStarted { get; private set; }

    public bool IsAvailable => IsStarted && _webView != null && _webView.Surface.IsInitialized;

    /// <summary>Emits when a page has started and requested its URL.</summary>
    public Observable<Unit> OnInstanceCanvasWebView => _onInstanceCanvasWebView;

    public Observable<WebScroll> OnScrolled => _onScrolled;
    public Observable<string> OnUrlLoadFinished => _onUrlLoadFinished;

    private WorldWebViewComponent? Available() => IsAvailable ? _webView : null;

    public void StartInstanceWebView()
    {
        if (!_manager.IsSwitchedOn || !IsDisplayable || App.Time.Now < _nextStartTime)
            return;
        _isWanted = true;
        if (IsStarted)
            return;
        Highlight(false);
        var url = _manager.GetUrl(TargetUrlId);
        if (_manager.IsValidUrl(url))
        {
            StartAsync().Forget();
            return;
        }

        _offeredUrl = url;
        _manager.ShowConfirmOpenBrowserAsync(_gimmickId, url, Lifetime).Forget();
    }

    /// <summary>For callers that repeat this: a URL outside the white list is offered only once, until the page is hidden.</summary>
    public void EnsureStarted()
    {
        var url = _manager.GetUrl(TargetUrlId);
        if (url != _offeredUrl || _manager.IsValidUrl(url))
            StartInstanceWebView();
    }

    public string GetWebViewUrl() => Available()?.GetWebViewUrl() ?? "";

    public void ChangeUrl(string url) => Available()?.ChangeUrl(url);

    public Task<Vector2> GetScrollAsync(CancellationToken cancel) => Available()?.GetScrollAsync(cancel) ?? Task.FromResult(Vector2.Zero);

    public void SetScroll(int x, int y) => Available()?.SetScroll(x, y);

    public void SetScroll(WebScroll scroll) => Available()?.SetScroll(scroll);

    /// <summary>Scrolls to a position in the page's pixels.</summary>
    public async Task ScrollToAsync(Vector2 position, CancellationToken cancel)
    {
        var delta = position - await GetScrollAsync(cancel);
        SetScroll((int)delta.X, (int)delta.Y);
    }

    public void SetScrollInvalidAlways(bool enable) => _isScrollInvalidAlways = enable;

    public void SetScrollViewEnabled(bool enable) => Available()?.Surface.UserScrolls = enable && !_isScrollInvalidAlways;

    public void HideWebView()
    {
        _offeredUrl = null;
        _isWanted = false;
        Available()?.HideWebView();
    }

    public void DestroyWebView()
    {
        if (_webView != null)
            _webView.Owner.Destroy();
        _webView = null;
        IsStarted = false;
    }

    /// <summary>Not for viewers who are shown the sender's page: one that they open themselves would be closed again.</summary>
    public void Highlight(bool isOn)
    {
        if (_highlightObject != null)
            _highlightObject.Active = isOn && !(_isScrollInvalidAlways && _manager.IsValidUrl(_manager.GetUrl(TargetUrlId)));
    }

    private async Task StartAsync()
    {
        IsStarted = true;
        var page = _webView != null ? _webView : Create();
        _webView = page;
        page.Surface.Resolution = _manager.GetResolution(TargetUrlId);
        page.SetActiveLoadingObject(true);
        page.Owner.Active = true;
        await App.Frame.Until(() => page.Surface.IsInitialized, page.Lifetime);
        if (!_isWanted)
        {
            page.HideWebView();
            return;
        }
        page.ChangeUrlIndex(TargetUrlId);
        _onInstanceCanvasWebView.OnNext(default);
        SetScrollViewEnabled(true);
        _manager.UpdateWebViewInstanceList(this);
    }

    private WorldWebViewComponent Create()
    {
        var page = _contextHolder.GameContext.InstantiatePrefab(_canvasPrefab).Require<WorldWebViewComponent>();
        page.Owner.SetParent(Owner, Keep.Local);
        page.GimmickId = _gimmickId;
        page.Surface.Scrolled.Subscribe(_onScrolled.OnNext).AddTo(page);
        page.Surface.Progress.Where(static progress => progress == WebProgress.Finished)
            .Subscribe(_ =>
            {
                page.Surface.Visible = page.Surface.Url != WebView.BlankPage;
                _onUrlLoadFinished.Value = page.Surface.Url;
            })
            .AddTo(page);
        page.OnHideWebView.Subscribe(_ =>
            {
                IsStarted = false;
                _manager.UpdateWebViewInstanceList(this);
            })
            .AddTo(page);
        page.Surface.Lost.Subscribe(_ =>
            {
                DestroyWebView();
                Highlight(IsDisplayable);
                _nextStartTime = App.Time.Now + RestartDelaySeconds;
                _onUrlLoadFinished.Value = WebView.BlankPage;
            })
            .AddTo(page);
        return page;
    }
}
