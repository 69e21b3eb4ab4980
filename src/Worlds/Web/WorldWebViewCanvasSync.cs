/*
 * Mirrors one member's web page to viewers, who are the clients without a member of their own. On
 * the sender, a timer samples the scroll position, SyncUpdate and finished loads set the dirty
 * flags, and GetData builds a message from them. GetData has to run before ClearIsDirty, because
 * the URL flag decides whether the message carries the URL or just the scroll position. On a
 * viewer, SetData opens, redirects, scrolls or hides the page to match; members ignore what they
 * receive.
 */
namespace Tesmira.Worlds;

/// <summary>Viewers see the sender's page, scrolled as the sender has it. Other members keep their own.</summary>
public sealed class WorldWebViewCanvasSync : WorldSyncMonoBehaviour
{
    private const float UpdateVisibilityInterval = 0.5f;
    private const float SendScrollIntervalSeconds = 1;
    private const float SendAllIntervalSeconds = 3;

    /// <summary>The sender repeats its URL. A page that is still loading isn't restarted by that before this time is over.</summary>
    private const float LoadTimeoutSeconds = 20;

    [Authored]
    private readonly WorldWebViewCanvasInstanceHolder _worldWebView;

    [Inject]
    private readonly WorldWebViewManager _manager;

    private float _sendScrollElapsedTimeSeconds;
    /// <summary>
    /// Restarts only with a message that carries the URL, while the scroll timer restarts with
    /// every message.
    /// </summary>
    private float _sendAllElapsedTimeSeconds;
    private bool _isDirtyScroll;
    private bool _isDirtyUrl;
    private string _prevSendUrl = "";
    private string _receivedUrl = "";
    /// <summary>
    /// The last URL loaded for the sender and when, so FollowUrl can tell a repeated request from a
    /// new one.
    /// </summary>
    private (string Url, double Time) _requested;
    /// <summary>
    /// Sampled ahead of time, because reading it is asynchronous and GetData can't wait.
    /// </summary>
    private Vector2 _shareScroll;
    private bool _isViewer;
    private Task _following = Task.CompletedTask;

    public override bool IsDirty => _isDirtyScroll || _isDirtyUrl;
    protected override string SyncTypeTag => "wvs";

    public override void OnInitialized(byte[]? latestData)
    {
        MatchManager
            .MeAsReactiveProperty.Subscribe(me =>
            {
                // A viewer who becomes a member loses the sender's page. This needs the old value
                // of _isViewer, so it comes before the assignment.
                if (me is not null && _isViewer)
                    _worldWebView.HideWebView();
                _isViewer = me is null;
                _worldWebView.SetScrollInvalidAlways(_isViewer);
            })
            .AddTo(this);
        // A starting page first requests its own configured URL; this then replaces it with the
        // sender's.
        _worldWebView
            .OnInstanceCanvasWebView.Where(_ => _isViewer && _manager.IsValidUrl(_receivedUrl))
            .Subscribe(_ => Load(_receivedUrl))
            .AddTo(this);
        // A newly loaded page is announced at once instead of after the three seconds.
        _worldWebView.OnUrlLoadFinished.Subscribe(url => _isDirtyUrl |= url != _prevSendUrl).AddTo(this);
        Observable
            .Interval(TimeSpan.FromSeconds(UpdateVisibilityInterval))
            .Where(_ => IsSender && _worldWebView.IsAvailable)
            .Subscribe(_ => SampleAsync().Forget())
            .AddTo(this);
    }

    public override void SyncUpdate()
    {
        _sendScrollElapsedTimeSeconds += App.Time.Delta;
        _sendAllElapsedTimeSeconds += App.Time.Delta;
        _isDirtyScroll |= _sendScrollElapsedTimeSeconds >= SendScrollIntervalSeconds && _worldWebView.IsAvailable;
        _isDirtyUrl |= _sendAllElapsedTimeSeconds >= SendAllIntervalSeconds && _worldWebView.IsAvailable;
    }

    /// <summary>Empty while no page is shown.</summary>
    public override byte[] GetData()
    {
        var url = _worldWebView.GetWebViewUrl();
        if (_isDirtyUrl)
        {
            _sendAllElapsedTimeSeconds = 0;
            _prevSendUrl = url;
        }
        _sendScrollElapsedTimeSeconds = 0;
        if (!_worldWebView.IsAvailable)
            return [];
        // For a page that may not be shared, the message says only that one is open; URL and
        // position stay out of it.
        var isShareable = _manager.IsShareableUrl(url);
        return new Protobuf.WorldWebViewSyncData
        {
            Url = isShareable && _isDirtyUrl ? url : "",
            ScrollTop = isShareable ? _shareScroll.Y : 0,
            ScrollLeft = isShareable ? _shareScroll.X : 0,
            IsScrollOnly = !_isDirtyUrl,
            IsShareableOpenUrl = isShareable,
            IsViewOpen = true,
        }.ToByteArray();
    }

    public override void SetData(byte[] data)
    {
        // Empty data also parses to a message with nothing shareable, so the next branch forgets
        // the received URL.
        if (_isViewer && data.Length == 0)
            _worldWebView.HideWebView();
        if (!_isViewer || Protobuf.WorldWebViewSyncData.Parser.ParseFrom(data) is not { IsShareableOpenUrl: true } shared)
            _receivedUrl = "";
        else if (shared.IsScrollOnly && _worldWebView.IsAvailable)
            FollowScroll(shared);
        else
        {
            // The viewer's own white list has the last word on what the sender asks for.
            _receivedUrl = _manager.IsValidUrl(shared.Url) ? shared.Url : "";
            if (_receivedUrl != "")
                FollowUrl(shared);
        }
    }

    public override void ClearIsDirty()
    {
        _isDirtyScroll = false;
        _isDirtyUrl = false;
    }

    private async Task SampleAsync() => _shareScroll = await _worldWebView.GetScrollAsync(Lifetime);

    /// <summary>
    /// While a page loads, its URL still differs from the repeated one. If it was requested at
    /// second 100, repeats are ignored up to second 120 and then load it again; a different URL
    /// loads immediately.
    /// </summary>
    private void FollowUrl(Protobuf.WorldWebViewSyncData shared)
    {
        if (!_worldWebView.IsAvailable)
        {
            // StartInstanceWebView does nothing for a holder that isn't displayable. The value is
            // set only if needed, since setting it again would highlight the holder or start a
            // direct-open page.
            if (!_worldWebView.IsDisplayable)
                _worldWebView.IsDisplayable = true;
            _worldWebView.StartInstanceWebView();
        }
        else if (_worldWebView.GetWebViewUrl() == shared.Url)
            FollowScroll(shared);
        else if (_requested.Url != shared.Url || App.Time.Now > _requested.Time + LoadTimeoutSeconds)
            Load(shared.Url);
    }

    private void Load(string url)
    {
        _requested = (url, App.Time.Now);
        _worldWebView.ChangeUrl(url);
    }

    /// <summary>Runs one at a time: two that have measured the same distance would scroll it twice.</summary>
    private void FollowScroll(Protobuf.WorldWebViewSyncData shared)
    {
        // Skipping is harmless to the result, because a later message brings a newer position.
        if (!_following.IsCompleted)
            return;

        _following = _worldWebView.ScrollToAsync(new(shared.ScrollLeft, shared.ScrollTop), Lifetime);
        _following.Forget();
    }
}
