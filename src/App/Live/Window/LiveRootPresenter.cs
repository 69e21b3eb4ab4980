namespace Tesmira.Features;

/// <summary>The window of a running live, for who gives it and for who watches.</summary>
public sealed class LiveRootPresenter : AbstractPresenter
{
    [Authored]
    private readonly StreamingInfoUiToolKitLayerView _streamerInfoPanel;

    [Authored]
    private readonly LiveControlUiToolKitLayerView _controls;

    [Authored]
    private readonly ChatUiToolKitLayerView _chat;

    [Inject]
    private readonly LiveControlPresenter _liveControlPresenter;

    [Inject]
    private readonly ChatPresenter _chatPresenter;

    [Inject]
    private readonly LivePlayController _livePlayController;

    /// <summary>A viewer's window is there before the live's status.</summary>
    protected override void OnStart() => _livePlayController.OnAir.Where(static isOnAir => isOnAir).Take(1).Subscribe(_ => Initialize()).AddTo(this);

    private void Initialize()
    {
        _liveControlPresenter.Initialize(_streamerInfoPanel, _controls, Lifetime);
        _chatPresenter.Initialize(_chat, Lifetime);
    }

    protected override void OnDestroy() => _chatPresenter.Dispose();
}
