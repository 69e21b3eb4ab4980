namespace Tesmira.Worlds;

/// <summary>Lets its page be shown only while the main player is inside.</summary>
public sealed class WorldWebViewTrigger : WorldTriggersEventBase
{
    [Authored]
    private readonly WorldWebViewCanvasInstanceHolder _targetWorldWebView;

    [Inject]
    private readonly WorldWebViewManager _manager;

    [Inject]
    private readonly WorldMatchManager _matchManager;

    private bool _isInside;

    public override void OnEnteredMainPlayer(WorldPlayer mainPlayer)
    {
        _isInside = true;
        if (_manager.IsSetupCompleted)
            Offer();
    }

    public override void OnExitedMainPlayer(WorldPlayer mainPlayer)
    {
        _isInside = false;
        _targetWorldWebView.HideWebView();
        _targetWorldWebView.IsDisplayable = false;
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        _targetWorldWebView.IsDisplayable = false;
        OfferLateAsync().Forget();
    }

    /// <summary>Offers the page to a player who entered before the settings were loaded.</summary>
    private async Task OfferLateAsync()
    {
        await _manager.WaitSetupAsync(Lifetime);
        if (_isInside)
            Offer();
    }

    private void Offer()
    {
        var id = _targetWorldWebView.TargetUrlId;
        // Viewers get direct-open pages with the sender's state, except those outside the white list, which are offered here.
        if (_matchManager.Me is null && _manager.IsDirectOpen(id) && _manager.GetUrl(id) is var url && (url == "" || _manager.IsValidUrl(url)))
            return;
        if (!_targetWorldWebView.IsAvailable)
            _targetWorldWebView.IsDisplayable = true;
    }
}
