namespace Tesmira.Features;

/// <summary>
/// The window of a running live. Who gives it sees how it goes, reads comments and ends it; who watches sees only the avatar, because the
/// host lays its own controls over the window.
/// </summary>
public sealed class LiveRootPresenter : AbstractPresenter
{
    [Authored]
    private readonly StreamingInfoUiToolKitLayerView _streamerInfoPanel = null!;

    [Authored]
    private readonly LiveControlUiToolKitLayerView _controls = null!;

    [Authored]
    private readonly ChatUiToolKitLayerView _chat = null!;

    [Inject]
    private readonly LiveControlPresenter _liveControlPresenter = null!;

    [Inject]
    private readonly ChatPresenter _chatPresenter = null!;

    [Inject]
    private readonly AvatarGesture _avatarGesture = null!;

    [Inject]
    private readonly AppDataHolder _appDataHolder = null!;

    protected override void OnStart()
    {
        var isViewer = ClientRenderingViewerLaunchOption.MatchType(_appDataHolder.LaunchOption);
        _avatarGesture.DoubleTapEnabled.Value = isViewer;
        if (isViewer)
            _controls.Owner.Active = false;
        else
        {
            _liveControlPresenter.Initialize(_streamerInfoPanel, _controls, Lifetime);
            _chatPresenter.Initialize(_chat, Lifetime);
        }
    }

    protected override void OnDestroy()
    {
        _avatarGesture.DoubleTapEnabled.Value = false;
        _chatPresenter.Dispose();
    }
}
