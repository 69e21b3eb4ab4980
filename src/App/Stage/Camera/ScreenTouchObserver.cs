namespace Tesmira.Features;

/// <summary>
/// Turns taps beside the interface into what windows hear of them. One tap hides or shows the interface; a second one soon after
/// means something else.
/// </summary>
public sealed class ScreenTouchObserver : Component
{
    private const float DoubleTapIntervalInSeconds = 0.4f;

    [Authored]
    private readonly TapGesture _tapGesture;

    [Inject]
    private readonly AvatarGesture _avatarGesture;

    private CancellationTokenSource? _waitingForDouble;
    private int _cancelledFrame = -1;

    private bool IsCancelled => _cancelledFrame == App.Time.FrameCount;

    public void SetUiVisible(bool isVisible) => _avatarGesture.ShouldUiHidden.Value = !isVisible;

    /// <summary>Does what a single tap does, unless a control takes that back in this frame.</summary>
    public void Toggle() => ToggleAsync().Forget();

    /// <summary>The tap of this frame was meant for something else.</summary>
    public void RequestCancelToggleOnThisFrame() => _cancelledFrame = App.Time.FrameCount;

    protected override void OnStart()
    {
        _tapGesture.Tapped.Where(_ => Enabled).Subscribe(OnTapped).AddTo(this);
        _avatarGesture.SimulatedTapEvent.Subscribe(_ => Toggle()).AddTo(this);
        _avatarGesture.RequestToggleCancel.Subscribe(_ => RequestCancelToggleOnThisFrame()).AddTo(this);
        // While the interface is hidden, no button of it hears the back key.
        var backKey = Owner.GetOrAdd<BackKeyTarget>();
        backKey.IsReady = () => Enabled && _avatarGesture.ShouldUiHidden.Value;
        backKey.Presses.Subscribe(_ => SetUiVisible(true)).AddTo(this);
    }

    protected override void OnDestroy() => CancellationTokenSourceHelper.SafeRelease(ref _waitingForDouble);

    private void OnTapped(Vector2 pixels)
    {
        _avatarGesture.RawScreenTapEvent.OnNext(pixels);
        var isSecond = _waitingForDouble != null;
        CancellationTokenSourceHelper.SafeRelease(ref _waitingForDouble);
        if (IsCancelled)
            return;
        var position = pixels / new Vector2(App.Screen.Width, App.Screen.Height);
        if (isSecond)
            _avatarGesture.ScreenConsecutiveTapEvent.OnNext(position);
        if (_avatarGesture.DoubleTapEnabled.Value)
            WaitForDoubleAsync(position, isSecond, CancellationTokenSourceHelper.Recreate(ref _waitingForDouble)).Forget();
        else if (!isSecond)
            TapOnce(position);
    }

    private async Task WaitForDoubleAsync(Vector2 position, bool isSecond, CancellationToken cancellationToken)
    {
        await App.Frame.Delay(DoubleTapIntervalInSeconds, cancellationToken);
        CancellationTokenSourceHelper.SafeRelease(ref _waitingForDouble);
        if (!isSecond)
            TapOnce(position);
    }

    private void TapOnce(Vector2 position)
    {
        Toggle();
        _avatarGesture.ScreenTapEvent.OnNext(position);
    }

    private async Task ToggleAsync()
    {
        await App.Frame.Yield(Stage.PreLate, Lifetime);
        if (!IsCancelled)
            _avatarGesture.ShouldUiHidden.Value = !_avatarGesture.ShouldUiHidden.Value;
    }
}
