namespace Tesmira.Features;

/// <summary>
/// Publishes taps that hit no control as events of <see cref="AvatarGesture"/>. A single tap hides or shows the interface; a double tap is
/// an event of its own. A hasty tap hides nothing: it was meant for what has just gone, or is about to come.
/// </summary>
public sealed class ScreenTouchObserver : Component
{
    private const float DoubleTapIntervalInSeconds = 0.4f;

    /// <summary>How far a finger may miss what it means, in units of the interface.</summary>
    private const float FingerRadius = 12;
    private const float InterfaceHeight = 667;
    private const int Directions = 8;

    [Authored]
    private readonly TapGesture _tapGesture;

    [Inject]
    private readonly AvatarGesture _avatarGesture;

    [Inject]
    private readonly InterfaceVisibility _interfaceVisibility;

    private readonly List<SceneObject> _hits = [];
    private CancellationTokenSource? _waitingForDouble;
    private int _cancelledFrame = -1;

    private bool IsCancelled => _cancelledFrame == App.Time.FrameCount;

    public void SetUiVisible(bool isVisible) => _avatarGesture.ShouldUiHidden.Value = !isVisible;

    /// <summary>Hides or shows the interface, as a single tap does, unless a control cancels that in this frame.</summary>
    public void Toggle() => ToggleAsync().Forget();

    /// <summary>A control has handled the tap of this frame, so the interface stays as it is.</summary>
    public void RequestCancelToggleOnThisFrame() => _cancelledFrame = App.Time.FrameCount;

    protected override void OnStart()
    {
        _tapGesture.Tapped.Subscribe(OnTapped).AddTo(this);
        _avatarGesture.SimulatedTapEvent.Subscribe(_ => Toggle()).AddTo(this);
        _avatarGesture.RequestToggleCancel.Subscribe(_ => RequestCancelToggleOnThisFrame()).AddTo(this);
        // While the interface is hidden, none of its buttons gets the back key, so the key shows it again.
        var backKey = Owner.GetOrAdd<BackKeyTarget>();
        backKey.IsReady = () => Enabled && _interfaceVisibility.IsHidden;
        backKey.IsOfPlace = true;
        backKey.Presses.Subscribe(_ => SetUiVisible(true)).AddTo(this);
    }

    /// <summary>A finger that came down before counts no more: the interface may have come back under it.</summary>
    protected override void OnEnable() => _tapGesture.Enabled = true;

    protected override void OnDisable() => _tapGesture.Enabled = false;

    protected override void OnDestroy() => CancellationTokenSourceHelper.SafeRelease(ref _waitingForDouble);

    private void OnTapped(Vector2 pixels)
    {
        _avatarGesture.RawScreenTapEvent.OnNext(pixels);
        var isSecond = _waitingForDouble != null;
        CancellationTokenSourceHelper.SafeRelease(ref _waitingForDouble);
        if (IsCancelled || UsesSomethingNear(pixels))
            return;
        var position = pixels / new Vector2(App.Screen.Width, App.Screen.Height);
        if (isSecond)
            _avatarGesture.ScreenConsecutiveTapEvent.OnNext(position);
        if (_avatarGesture.DoubleTapEnabled.Value)
            WaitForDoubleAsync(position, isSecond, CancellationTokenSourceHelper.Recreate(ref _waitingForDouble)).Forget();
        else if (!isSecond)
            TapOnce(position);
    }

    /// <summary>A tap that has just missed a button, or something of the scene, is meant for it.</summary>
    private bool UsesSomethingNear(Vector2 pixels)
    {
        for (var ring = 1; ring <= 2; ring++)
        for (var i = 0; i < Directions; i++)
        {
            var (sin, cos) = MathF.SinCos(i * MathF.Tau / Directions);
            var point = pixels + new Vector2(cos, sin) * (ring * FingerRadius / 2 * App.Screen.Height / InterfaceHeight);
            if (ClicksControlAt(point))
                return true;
            _avatarGesture.NearScreenTapEvent.OnNext(point);
            if (IsCancelled)
                return true;
        }
        return false;
    }

    private bool ClicksControlAt(Vector2 point)
    {
        _hits.Clear();
        App.Ui.Hit(point, _hits);
        return _hits is [var front, ..]
            && front.GetAbove<Control>() is { CanInteract: true } control
            && control is Button or Engine.Toggle
            && control.Owner.Get<Feel>() is not { NeedsTap: true }
            && App.Ui.Send(control.Owner, new PointerEvent(PointerAction.Click, point));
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
        if (_avatarGesture.ShouldUiHidden.Value || App.Input.PauseBeforePress > Ui.PauseSeconds)
            Toggle();
        _avatarGesture.ScreenTapEvent.OnNext(position);
    }

    private async Task ToggleAsync()
    {
        await App.Frame.Yield(Stage.PreLate, Lifetime);
        if (IsCancelled)
            return;
        _avatarGesture.ShouldUiHidden.Value = !_avatarGesture.ShouldUiHidden.Value;
        if (_avatarGesture.ShouldUiHidden.Value)
            _avatarGesture.HiddenByTap.OnNext(Unit.Default);
    }
}
