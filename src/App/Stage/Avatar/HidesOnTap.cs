namespace Tesmira.Features;

/// <summary>A tap beside a window's interface hides it, so that nothing stands before the avatar; the next one brings it back.</summary>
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
    }

    private void Show(bool isShown)
    {
        var group = Owner.Require<CanvasGroup>();
        group.Alpha = isShown ? 1 : 0;
        group.TakesTouches = isShown;
        _nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeStatusBarSetVisibleEvent(isShown));
    }
}
