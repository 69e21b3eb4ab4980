/*
 * Works out whether this user is watching somebody else's live, and starts or stops what viewers
 * see accordingly. UpdateClientRenderingStatus runs on each client rendering event and whenever
 * StageGuests updates the stage. The rendering helper is created on demand and kept between
 * updates until RemoveOwner clears it.
 */
namespace Tesmira.Features;

/// <summary>Shows viewers of a live its owner, and the owner's gacha results and presentation images.</summary>
public sealed class WatchedStage : Component
{
    [Authored]
    private readonly AvatarPresenter _avatarPresenter;

    [Inject]
    private readonly LiveEventHelper _liveEventHelper;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly SarnetMotionSyncService _sarnetMotionSyncService;

    [Inject]
    private readonly AvatarManagerService _avatarManagerService;

    [Inject]
    private readonly GachaService _gachaService;

    [Inject]
    private readonly LiveGachaService _liveGachaService;

    [Inject]
    private readonly FurnitureGachaService _furnitureGachaService;

    [Inject]
    private readonly LiveFurnitureGachaService _liveFurnitureGachaService;

    [Inject]
    private readonly LivePresentationService _livePresentationService;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    /// <summary>
    /// Null until an update shows the owner, and again after RemoveOwner.
    /// </summary>
    private ClientRenderingHelper? _clientRenderingHelper;

    /// <summary>
    /// All four conditions must hold. With a MediaId of 0 nobody is watching, and a user whose own
    /// id is that of the media's owner isn't either.
    /// </summary>
    private bool IsWatching =>
        _liveService.IsClientRendering.Value
        && _liveService.MediaId.Value > 0
        && _sarnetMotionSyncService.IsViewer
        && _liveService.MediaOwnerPumloId.Value != _appDataHolder.PumloId;

    public void UpdateClientRenderingStatus()
    {
        if (_avatarPresenter.IsSuspended)
            return;
        if (!IsWatching)
        {
            RemoveOwner();
            _liveGachaService.StopSyncGachaResultForViewerDialog();
            _liveFurnitureGachaService.StopSyncFurnitureGachaResultForViewer();
            _livePresentationService.StopSyncPresentationImageForViewer();
            return;
        }
        // With default avatars disabled the owner isn't drawn, but results and images are still
        // synced. StageGuests doesn't call in that state, but the event can.
        if (!_avatarManagerService.DisableDefaultAvatarSystem.CurrentValue)
        {
            _clientRenderingHelper ??= new ClientRenderingHelper(_avatarPresenter);
            _clientRenderingHelper.UpdateViewer(_liveService.MediaOwnerPumloId.Value);
        }
        _liveGachaService.StartSyncGachaResultForViewerDialog(_gachaService.ShowGachaResultDialog);
        _liveFurnitureGachaService.StartSyncFurnitureGachaResultForViewer(_furnitureGachaService.ShowGachaResultDialog);
        _livePresentationService.StartSyncPresentationImageForViewer();
    }

    /// <summary>
    /// Does nothing if no owner is shown, so callers needn't check first.
    /// </summary>
    public void RemoveOwner()
    {
        _clientRenderingHelper?.ClearViewer();
        _clientRenderingHelper = null;
    }

    protected override void OnStart() => _liveEventHelper.OnIsClientRenderingChanged.Subscribe(_ => UpdateClientRenderingStatus()).AddTo(this);
}
