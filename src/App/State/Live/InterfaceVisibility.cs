namespace Tesmira.Features;

/// <summary>
/// Whether the interface over a live or a world is hidden. Its owner hides it with a tap; for a viewer, the host is told of the tap and decides.
/// </summary>
public sealed class InterfaceVisibility(AvatarGesture avatarGesture, SarnetMotionSyncService stream, AppDataHolder appDataHolder)
{
    public bool IsHidden =>
        avatarGesture.CanHideInterface && (stream.IsViewer ? !appDataHolder.State.ShowViewerUi : avatarGesture.ShouldUiHidden.Value);

    /// <summary>Begins with the current state.</summary>
    public Observable<bool> Changes =>
        stream.IsViewer ? appDataHolder.NativeState.Select(static state => !state.ShowViewerUi).DistinctUntilChanged() : avatarGesture.ShouldUiHidden;
}
