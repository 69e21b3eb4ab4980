namespace Tesmira.Features;

/// <summary>A tap beside a window's interface hides it, so that nothing stands before the avatar; the next one, or the back key, brings it back.</summary>
public sealed class HidesOnTap : Component
{
    [Inject]
    private readonly AvatarGesture _avatarGesture;

    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    protected override void OnStart()
    {
        _avatarGesture.ShouldUiHidden.Value = false;
        _avatarGesture.ShouldUiHidden.Subscribe(isHidden => Show(!isHidden)).AddTo(this);
        var backKey = Owner.GetOrAdd<BackKeyTarget>();
        backKey.IsReady = () => _avatarGesture.ShouldUiHidden.Value;
        backKey.Presses.Subscribe(_ => _avatarGesture.ShouldUiHidden.Value = false).AddTo(this);
    }

    private void Show(bool isShown)
    {
        var group = Owner.Require<CanvasGroup>();
        group.Alpha = isShown ? 1 : 0;
        group.TakesTouches = isShown;
        _nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeStatusBarSetVisibleEvent(isShown));
    }
}
