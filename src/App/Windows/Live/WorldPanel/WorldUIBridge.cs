namespace Tesmira.Features;

/// <summary>Lets a world use the live window's controls and information button.</summary>
public sealed class WorldUIBridge : WorldControls, IWorldInformation
{
    [Authored]
    private readonly LiveGameUiToolKitView _toolKitView;

    /// <summary>For viewers, who have no overlay.</summary>
    [Authored]
    private readonly Button _worldInfoButton;

    [Inject]
    private readonly SarnetMotionSyncService _stream;

    public override Button? WalkButton => _toolKitView == null ? null : _toolKitView.RoomCommentSwitchToWorldButton;

    public Observable<Unit> OnOpenWorldInformation => _toolKitView.OnInfoButtonTapped.Merge(_worldInfoButton.Clicked);

    public void SetVisibility(bool isVisibility)
    {
        if (_toolKitView == null)
            return;
        _toolKitView.SetWorldInfoVisibility(isVisibility);
        _worldInfoButton.Owner.Active = isVisibility && _stream.IsViewer;
    }
}
