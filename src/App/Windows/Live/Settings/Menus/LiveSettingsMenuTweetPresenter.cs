/*
 * Offers automatic posts to users with a linked account, and a link button to the others.
 * RequestLinkTwitter puts up the loading cover and asks the host to link; the host's answer
 * arrives as a native event, on which the profile is fetched again and RefreshTwitterUI redraws
 * the menu. The cover is held in _linking, where assigning a new value or null releases the hold
 * before it.
 */
namespace Tesmira.Features;

/// <summary>Whether the live is announced on the user's X account, and a button that has the host link one.</summary>
public sealed class LiveSettingsMenuTweetPresenter : LiveSettingsMenu<LiveSettingsTweet>, ILivePrepareSettingsMenu
{
    private const string TwitterServiceName = "twitter";

    [Authored]
    private readonly Toggle _tweetToggle;

    [Authored]
    private readonly TextGraphic _screenName;

    [Authored]
    private readonly SceneObject _unlinkedItem;

    [Authored]
    private readonly Button _linkButton;

    [Inject]
    private readonly LoadingManager _loadingManager;

    [Inject]
    private readonly NativeEventInputBroadcaster _broadcaster;

    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    [Inject]
    private readonly ErrorHandler _errorHandler;

    [Inject]
    private readonly ProfileService _profileService;

    /// <summary>Holds the loading cover while the user links their account on the host's page.</summary>
    private readonly SerialDisposable _linking = new();

    public override LiveSettingsCategory Category => LiveSettingsCategory.Tweet;
    public override string TitleId => Label.StreamingPrepareSettingXPost;
    public bool IsEnabled => Model.IsAutoTweet;

    public override void Init()
    {
        _linking.AddTo(this);
        // Comes before Bind, because it loads the model from which IsEnabled gets the toggle's
        // starting state.
        RefreshTwitterUI();
        Bind(_tweetToggle, IsEnabled, isOn => Model.IsAutoTweet = isOn);
        On(_linkButton, RequestLinkTwitter);
        _broadcaster
            .NativeEventInputSnsLinkStatus.Where(static input =>
                input.EventAction == NativeEventInput.Action.Notify && input.Param.GetValueOrDefault("service") is TwitterServiceName
            )
            .Subscribe(input => ProcessLinkTwitterCallbackAsync(input.Param.GetValueOrDefault("linked") is true).Forget())
            .AddTo(this);
    }

    /// <summary>The loading cover also ends when the user returns from the host's page without a result.</summary>
    private void RequestLinkTwitter()
    {
        // The cover and the subscription are in place before the request is sent, so that a quick
        // answer finds them ready. Skip(1) drops the present focus state; the next time focus is
        // regained counts as the return.
        _linking.Disposable = _loadingManager.Hold();
        App.Lifecycle.Focused.Skip(1)
            .Where(static isFocused => isFocused)
            .Take(1)
            .TakeUntil(_broadcaster.NativeEventInputSnsLinkStatus)
            .Subscribe(_ => _linking.Disposable = null)
            .AddTo(this);
        _nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeSnsLinkStatusRequestEvent(TwitterServiceName));
    }

    private async Task ProcessLinkTwitterCallbackAsync(bool isLinked)
    {
        // Takes its own hold before the first one is released, so that the cover does not blink in
        // between. It lasts until the method ends, even if the fetch fails.
        using var waiting = isLinked ? _loadingManager.Hold() : null;
        _linking.Disposable = null;
        if (isLinked && (await NetworkUtil.SilentRetryAsync(_profileService.FetchSelfProfileAsync, _errorHandler, Lifetime)).Ok)
            RefreshTwitterUI();
    }

    private void RefreshTwitterUI()
    {
        // Takes what follows the last slash: "host/some_name" gives "some_name". Without a URL,
        // splitting "" still yields one entry, so the index is valid and the name is empty.
        Model.TwitterScreenName = (_profileService.StreamerUser.SnsProps?.TwitterUrl ?? "").Split('/')[^1];
        Model.Load(Preference);
        _tweetToggle.IsOn = Model.IsAutoTweet;
        _screenName.Text = "@" + Model.TwitterScreenName;
        _tweetToggle.Owner.Active = Model.IsLinked;
        _unlinkedItem.Active = !Model.IsLinked;
    }
}
