/*
 * Decides what is visible from three inputs: the interface's visibility, whether the shorts camera
 * is on and whether it is capturing. A change in one of them passes the latest values of all three
 * to the canvas groups below the window and tells the native side whether to show the status bar.
 */
namespace Tesmira.Features;

// Which panels are visible.
public sealed partial class LiveView
{
    [Inject]
    private readonly InterfaceVisibility _interfaceVisibility;

    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    [Inject]
    private readonly ShortsCameraService _shortsCamera;

    private void SetUpVisibility()
    {
        // Reset first, so that an interface hidden earlier does not start out hidden here. The
        // values before the first hiding are then skipped; later ones, showing again included,
        // notify the native side.
        var byGesture = _avatarGesture.ShouldUiHidden;
        byGesture.Value = false;
        byGesture
            .SkipWhile(static isHidden => !isHidden)
            .Subscribe(_ => _nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeGestureNotifyTapEvent()))
            .AddTo(this);

        _interfaceVisibility
            .Changes.CombineLatest(_shortsCamera.EnableShortsCamera, _shortsCamera.IsCapturing, ValueTuple.Create)
            .Subscribe(state => UpdateVisibility(state.Item1, state.Item2, state.Item3))
            .AddTo(this);
    }

    private void UpdateVisibility(bool shouldUiHidden, bool enableShortsCamera, bool isRecording)
    {
        UpdateGroups(shouldUiHidden, enableShortsCamera, isRecording);
        // The shorts camera alone does not hide the status bar: not hidden, camera on and not
        // recording still gives true.
        _nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeStatusBarSetVisibleEvent(!shouldUiHidden && !isRecording));
    }

    private void UpdateGroups(bool shouldUiHidden, bool enableShortsCamera, bool isRecording)
    {
        // Inactive groups are updated too, so a panel that opens later already has the right
        // state.
        foreach (var group in Owner.GetAllBelow<LiveCanvasGroup>(inactiveToo: true))
            group.UpdateVisibility(shouldUiHidden, enableShortsCamera, isRecording);
    }
}
