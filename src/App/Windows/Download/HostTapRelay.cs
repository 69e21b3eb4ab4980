namespace Tesmira.Features;

/// <summary>Tells the host of each tap that hides or shows the interface, for windows whose interface is the host's.</summary>
public sealed class HostTapRelay : Component
{
    [Inject]
    private readonly AvatarGesture _avatarGesture;

    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    protected override void OnStart()
    {
        _avatarGesture.ShouldUiHidden.Value = false;
        _avatarGesture
            .ShouldUiHidden.Skip(1)
            .Subscribe(_ => _nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeGestureNotifyTapEvent()))
            .AddTo(this);
    }
}
