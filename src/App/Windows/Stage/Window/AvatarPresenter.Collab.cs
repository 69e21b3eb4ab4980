/*
 * Puts others on stage in two ways: ClientRenderingHelper shows a viewer the owner of the live,
 * and CollabHelper, driven through CollabHelperService, handles the guests. The events wired in
 * StartCollab lead to UpdateCollabStatus, which refreshes both, or to UpdateClientRenderingStatus
 * for the owner alone. Both do nothing while suspended. While the default avatar system is
 * disabled, guests are not updated and no owner is shown, until OnUpdateAvatarManager takes the
 * stage back.
 */
namespace Tesmira.Features;

// The others on stage: the owner of a live that is watched, and the guests.
public sealed partial class AvatarPresenter
{
    [Inject]
    private readonly LiveEventHelper _liveEventHelper;

    [Inject]
    private readonly CollabHelperService _collabHelperService;

    [Inject]
    private readonly LivePresentationService _livePresentationService;

    [Inject]
    private readonly MainCameraService _mainCameraService;

    /// <summary>
    /// Not null only while the owner of a watched live is shown. UpdateClientRenderingStatus
    /// creates it, DropClientRenderingHelper clears it.
    /// </summary>
    private ClientRenderingHelper? _clientRenderingHelper;

    /// <summary>
    /// Created on first use and then kept, so HasLiveAngle is read just once, at that moment.
    /// </summary>
    public CollabHelper CollabHelper => field ??= new CollabHelper(this, _cameraZoomer, _avatarSource, HasLiveAngle);

    private bool IsStageTakenOver => _avatarManagerService.DisableDefaultAvatarSystem.CurrentValue;

    private void StartCollab()
    {
        _mainCameraService.Initialize(App.Scene.MainCamera);
        _liveEventHelper.OnIsClientRenderingChanged.Subscribe(_ => UpdateClientRenderingStatus()).AddTo(this);
        _liveEventHelper.OnCollabStatusChanged.Subscribe(_ => UpdateCollabStatus()).AddTo(this);
        // The first value is the current state and not a change. Without the skip, taking the
        // stage back could already run at the start.
        _collabHelperService.IsActive.Skip(1).Subscribe(OnUpdateCollabHelperService).AddTo(this);
        _avatarManagerService.DisableDefaultAvatarSystem.Skip(1).Subscribe(OnUpdateAvatarManager).AddTo(this);
        _liveClosetStatus
            .IsOpen.Where(isOpen => !isOpen && _liveService.IsOnAir && _liveService.CollabAvailable.Value)
            .Subscribe(_ => CollabHelper.ResetCameraToCollabDefault(seconds: 0))
            .AddTo(this);
    }

    /// <summary>
    /// Drops the owner's helper first, so that UpdateCollabStatus at the end builds a new one if
    /// the user is still a viewer.
    /// </summary>
    private void ResetCollab()
    {
        DropClientRenderingHelper();
        _collabHelperService.SetCollabHelper(CollabHelper);
        CollabHelper.Setup(_appDataHolder.PumloId);
        UpdateCollabStatus();
    }

    private void OnUpdateCollabHelperService(bool isActive)
    {
        if (isActive)
            TakeStageBack(ResetCollab);
        else
            CollabHelper.Setup(_appDataHolder.PumloId);
    }

    private void OnUpdateAvatarManager(bool disableDefaultAvatarSystem)
    {
        if (disableDefaultAvatarSystem)
        {
            // Drops only the avatar's helper. The gacha and presentation syncs go on, unlike in
            // ClearClientRenderingHelper.
            DropClientRenderingHelper();
            CollabHelper.Setup(_appDataHolder.PumloId);
            return;
        }
        TakeStageBack(UpdateCollabStatus);
    }

    /// <summary>After a game or a world everybody is simply there again.</summary>
    private void TakeStageBack(Action fill)
    {
        // The flag covers only this one fill, so guests who join later are not affected by it. The
        // fill therefore has to do its work before it returns.
        CollabHelper.SetEnableSkipEntryAnimation(true);
        fill();
        CollabHelper.SetEnableSkipEntryAnimation(false);
    }

    private void UpdateCollabStatus()
    {
        if (_isSuspended || IsStageTakenOver)
            return;
        UpdateClientRenderingStatus();
        _collabHelperService.UpdateCollabStatus();
    }

    private void UpdateClientRenderingStatus()
    {
        if (_isSuspended)
            return;
        // The user counts as a viewer only if client rendering is on, the media id is at least 1,
        // the motion sync says so and the live is not their own. If one of these fails, as with
        // media id 0, the owner and the syncs are cleared.
        var owner = _liveService.MediaOwnerPumloId.Value;
        if (
            !_liveService.IsClientRendering.Value
            || _liveService.MediaId.Value < 1
            || !_sarnetMotionSyncService.IsViewer
            || owner == _appDataHolder.PumloId
        )
        {
            ClearClientRenderingHelper();
            return;
        }
        if (!IsStageTakenOver)
        {
            // The helper is kept between updates, and a change of owner reaches it through
            // UpdateViewer.
            _clientRenderingHelper ??= new ClientRenderingHelper(this);
            _clientRenderingHelper.UpdateViewer(owner);
        }
        // Outside the check above, so a viewer still gets results and images while the stage is
        // taken over. These calls are repeated on each update.
        _liveGachaService.StartSyncGachaResultForViewerDialog(_gachaService.ShowGachaResultDialog);
        _liveFurnitureGachaService.StartSyncFurnitureGachaResultForViewer(_furnitureGachaService.ShowGachaResultDialog);
        _livePresentationService.StartSyncPresentationImageForViewer();
    }

    private void ClearClientRenderingHelper()
    {
        DropClientRenderingHelper();
        _liveGachaService.StopSyncGachaResultForViewerDialog();
        _liveFurnitureGachaService.StopSyncFurnitureGachaResultForViewer();
        _livePresentationService.StopSyncPresentationImageForViewer();
    }

    /// <summary>
    /// Can be called repeatedly: without a helper it does nothing. ClearViewer must come first,
    /// because the reference is lost afterwards.
    /// </summary>
    private void DropClientRenderingHelper()
    {
        _clientRenderingHelper?.ClearViewer();
        _clientRenderingHelper = null;
    }
}
