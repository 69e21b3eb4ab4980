namespace Tesmira.Features;

/// <summary>The window of a running live, for who gives it and for who watches.</summary>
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

    protected override void OnStart()
    {
        _liveControlPresenter.Initialize(_streamerInfoPanel, _controls, Lifetime);
        _chatPresenter.Initialize(_chat, Lifetime);
    }

    protected override void OnDestroy() => _chatPresenter.Dispose();
}
