/*
 * Holds the current settings file for a world's web pages and answers from it which URL belongs to
 * an id, which addresses may be shown or shared, and when to reload. Setup starts the polling that
 * replaces the file; until the first one arrives, lookups give empty, false or default answers and
 * no address is valid. Separately, it orders the page holders by last use to close hidden ones
 * beyond the limit, and runs the one dialog through which an address reaches the host's browser.
 */
namespace Tesmira.Worlds;

/// <summary>Looks up in the settings file which pages a world may show and share, and limits how many are open.</summary>
public sealed class WorldWebViewManager(
    WorldSettingsPoller poller,
    WorldPathUtil pathUtil,
    DialogFactory dialogFactory,
    UrlHandler urlHandler,
    WorldMatchManager matchManager,
    AppDataHolder appDataHolder,
    WorldMediaLog log
) : IDisposable
{
    private const float SettingsUpdateIntervalInitialSeconds = 10;
    /// <summary>
    /// Applies only until the first settings file brings its own limit.
    /// </summary>
    private const int InitialInstanceWebViewMax = 10;

    private readonly Subject<Unit> _onUpdateSettings = new();

    /// <summary>The least recently used first.</summary>
    private readonly List<WorldWebViewCanvasInstanceHolder> _holders = [];

    private WorldWebViewInfoResponse? _settings;
    private CancellationTokenSource? _polling;
    private bool _isAsking;

    public bool IsSetupCompleted => _settings is not null;

    /// <summary>The operators' switch for all web pages in worlds.</summary>
    public bool IsSwitchedOn => appDataHolder.RemoteConfig.CurrentValue.AvailableWorldWebView;

    /// <summary>Emits with every settings file but the first.</summary>
    public Observable<Unit> OnUpdateSettings => _onUpdateSettings;

    /// <summary>
    /// Starts polling and returns at once; callers that need the settings await WaitSetupAsync.
    /// Another call replaces the token source of the polling before it.
    /// </summary>
    public void Setup(string serviceName)
    {
        WebView.SetLanguage(Localizer.GetLanguageString());
        var url = pathUtil.GetSettingsPath(serviceName, "webViews/webViews_settings.json");
        poller
            .PollAsync<WorldWebViewInfoResponse>(
                url,
                SettingsUpdateIntervalInitialSeconds,
                Apply,
                CancellationTokenSourceHelper.Recreate(ref _polling)
            )
            .Forget();

        void Apply(WorldWebViewInfoResponse file)
        {
            // Read before _settings is assigned, or the first file would count as an update too.
            var isUpdate = IsSetupCompleted;
            // Tags in the addresses are translated once here, so later lookups compare finished
            // addresses. A missing address becomes an empty one.
            _settings = file with
            {
                UrlList = file.UrlList?.Select(entry => entry with { Url = Translate(entry.Url) }).ToArray(),
                WhiteList = file.WhiteList?.Select(entry => entry with { WhiteListUrl = Translate(entry.WhiteListUrl) }).ToArray(),
                AutoReloadUrlList = file.AutoReloadUrlList?.Select(entry => entry with { AutoReloadUrl = Translate(entry.AutoReloadUrl) }).ToArray(),
            };
            // Emitted after the assignment, so subscribers that look something up get the new
            // values.
            if (isUpdate)
                _onUpdateSettings.OnNext(default);
        }

        string Translate(string? address) => pathUtil.TranslateUrlTag(address ?? "", serviceName);
    }

    public Task WaitSetupAsync(CancellationToken cancellationToken) => App.Frame.Until(() => IsSetupCompleted, cancellationToken);

    /// <summary>Empty for an unknown id.</summary>
    public string GetUrl(int id) => Slot(id)?.Url ?? "";

    /// <summary>
    /// A missing id and a resolution of zero or less both give 1.
    /// </summary>
    public float GetResolution(int id) => Slot(id) is { Resolution: > 0 } slot ? slot.Resolution : 1;

    public bool IsDirectOpen(int id) => Slot(id) is { IsDirectOpen: true };

    /// <summary>
    /// An address that no entry covers is invalid. The blank page is valid but not shareable,
    /// because GetWhiteListInfo answers for it without the list.
    /// </summary>
    public bool IsValidUrl(string url) => _settings?.GetWhiteListInfo(url) is { WhiteListType: not WhiteListType.NotDisplayable };

    public bool IsShareableUrl(string url) => _settings?.GetWhiteListInfo(url) is { WhiteListType: WhiteListType.DisPlayable };

    /// <summary>
    /// Both addresses must fall under the same entry: with one for the path /a/, going from /a/1 to
    /// /a/2 counts, but going to /b/1 or staying on /a/1 doesn't.
    /// </summary>
    public bool IsAutoReloadUrl(string prevUrl, string changeUrl) =>
        prevUrl != changeUrl
        && _settings?.GetAutoReloadUrlInfo(prevUrl) is { } entry
        && entry.AutoReloadUrl == _settings.GetAutoReloadUrlInfo(changeUrl)?.AutoReloadUrl;

    public CameraRangeInstanceInfo? GetCameraRangeInstanceInfo(int id) =>
        _settings?.CameraRangeInstanceInfoList?.FirstOrDefault(entry => entry?.Id == id);

    public WebViewObjectGroupInfo? GetWebViewObjectGroupInfo(int id) =>
        _settings?.WebViewObjectGroupInfoList?.FirstOrDefault(entry => entry?.Id == id);

    /// <summary>Call it after a page was shown or hidden. A new one beyond the limit closes the least recently used hidden one.</summary>
    public void UpdateWebViewInstanceList(WorldWebViewCanvasInstanceHolder holder)
    {
        // Removing and adding again moves a known holder to the end, the place of the most
        // recently used.
        var isNew = !_holders.Remove(holder);
        _holders.Add(holder);
        // With a limit of 10, an eleventh holder closes the first one in the list that isn't
        // available. If all are available, none is closed and the limit is exceeded.
        if (
            !isNew
            || _holders.Count <= (_settings?.WorldInstanceWebViewMax ?? InitialInstanceWebViewMax)
            || _holders.Find(static other => !other.IsAvailable) is not { } hidden
        )
            return;
        // Taken off the list as well, so that it counts as new when it starts again.
        _holders.Remove(hidden);
        hidden.DestroyWebView();
    }

    /// <summary>Shows one dialog at a time: a page that keeps trying must not pile them up.</summary>
    public async Task ShowConfirmOpenBrowserAsync(string gimmickId, string url, CancellationToken cancellationToken)
    {
        // An address that can't be read is dropped without asking.
        if (_isAsking || !WebAddress.TryRead(url, out _))
            return;
        // Set before the first await, so a call made while the dialog is open returns at the test
        // above.
        _isAsking = true;
        try
        {
            if (!await dialogFactory.ConfirmOpenBrowserAsync(cancellationToken))
                return;
            SendWorldWebViewLogEvent(gimmickId, browserTypeIn: false, url, isGimmickOn: true);
            urlHandler.Open(url);
        }
        finally
        {
            // Also reached when the user declines or the wait is cancelled; otherwise no dialog
            // would appear again.
            _isAsking = false;
        }
    }

    /// <summary>
    /// The role is null for someone who isn't a member of the match.
    /// </summary>
    public void SendWorldWebViewLogEvent(string gimmickId, bool browserTypeIn, string url, bool isGimmickOn) =>
        log.Page(gimmickId, matchManager.Me?.Role, browserTypeIn, url, isGimmickOn);

    public void Dispose() => CancellationTokenSourceHelper.SafeRelease(ref _polling);

    private UrlListInfo? Slot(int id) => _settings?.UrlList?.FirstOrDefault(entry => entry.Id == id);
}
