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

    [Authored]
    private readonly TextureImage _presentationRawImage;

    [Inject]
    private readonly LivePresentationService _livePresentationService;

    [Inject]
    private readonly SarnetMotionSyncService _sarnetMotionSyncService;

    [Inject]
    private readonly AvatarGesture _avatarGesture;

    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    protected override void OnStart()
    {
        _livePresentationService.PresentationImage = _presentationRawImage;
        _presentationRawImage.Owner.OnTap(1).Where(static isLong => isLong).Subscribe(_ => _livePresentationService.CloseImage()).AddTo(this);
        // A viewer's controls are the host's.
        _controls.Owner.Active = !(_avatarGesture.DoubleTapEnabled.Value = _sarnetMotionSyncService.IsViewer);
        if (_sarnetMotionSyncService.IsViewer)
        {
            _avatarGesture
                .ScreenConsecutiveTapEvent.Subscribe(at =>
                    _nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeGestureNotifyConsecutiveTapEvent(at.X, at.Y))
                )
                .AddTo(this);
            return;
        }
        _liveControlPresenter.Initialize(_streamerInfoPanel, _controls, Lifetime);
        _chatPresenter.Initialize(_chat, Lifetime);
    }

    protected override void OnDestroy()
    {
        _chatPresenter.Dispose();
        _avatarGesture.DoubleTapEnabled.Value = false;
    }
}
