/*
 * Routes changes to a live's guests, games and worlds into the presenter's CollabHelper. Reset
 * registers the avatar source and fills the stage, and the subscriptions made in OnStart keep it
 * current. Filling ends in UpdateCollabStatus, which has WatchedStage show or remove the live's
 * owner before the collab service updates the guests. While default avatars are disabled that
 * method does nothing, so the handlers clear the stage themselves.
 */
namespace Tesmira.Features;

/// <summary>Keeps the guests of a live on stage, and lends the stage to games and worlds.</summary>
public sealed class StageGuests : Component
{
    [Authored]
    private readonly AvatarPresenter _avatarPresenter;

    [Authored]
    private readonly LocalAvatarSource _avatarSource;

    [Authored]
    private readonly AvatarStageController _avatarStage;

    [Authored]
    private readonly AvatarTracker _tracker;

    [Authored]
    private readonly GiftManager _giftManager;

    [Authored]
    private readonly WatchedStage _watchedStage;

    [Inject]
    private readonly LiveEventHelper _liveEventHelper;

    [Inject]
    private readonly CollabHelperService _collabHelperService;

    [Inject]
    private readonly AvatarManagerService _avatarManagerService;

    [Inject]
    private readonly MultiGameService _multiGameService;

    [Inject]
    private readonly MultiGameAvatarService _multiGameAvatarService;

    [Inject]
    private readonly OfflineWorldService _offlineWorldService;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    private CollabHelper CollabHelper => _avatarPresenter.CollabHelper;

    public void Reset()
    {
        _avatarManagerService.Setup(_avatarSource);
        _multiGameAvatarService.Setup(_avatarSource);
        Refill();
    }

    protected override void OnStart()
    {
        _liveEventHelper.OnCollabStatusChanged.Subscribe(_ => UpdateCollabStatus()).AddTo(this);
        _collabHelperService.IsActive.Skip(1).Subscribe(OnUpdateCollabHelperService).AddTo(this);
        // Skip(1) drops the value the property emits on subscription, so only later changes clear
        // or refill the stage.
        _avatarManagerService.DisableDefaultAvatarSystem.Skip(1).Subscribe(OnUpdateAvatarManager).AddTo(this);
        ProvideStage(_multiGameService);
        ProvideStage(_offlineWorldService);
    }

    /// <summary>
    /// There is no Skip here, so a game that is already active gets the stage on subscription. The
    /// status is updated when a game ends, too.
    /// </summary>
    private void ProvideStage(IMultiGameService games) =>
        games
            .IsActive.Subscribe(isActive =>
            {
                if (isActive)
                {
                    games.SetCollabHelper(CollabHelper);
                    games.SetGiftManager(_giftManager);
                    games.SetAvatarTracker(_tracker);
                    games.SetAvatarStageController(_avatarStage);
                }
                UpdateCollabStatus();
            })
            .AddTo(this);

    /// <summary>
    /// RemoveOwner drops the old rendering helper, so the update at the end creates a new one for a
    /// viewer. If that update returns early, the stage stays as Setup left it.
    /// </summary>
    private void Refill()
    {
        _watchedStage.RemoveOwner();
        _collabHelperService.SetCollabHelper(CollabHelper);
        CollabHelper.Setup(_appDataHolder.PumloId);
        UpdateCollabStatus();
    }

    private void OnUpdateCollabHelperService(bool isActive)
    {
        if (isActive)
            FillWithoutEntryAnimation(Refill);
        else
            CollabHelper.Setup(_appDataHolder.PumloId);
    }

    private void OnUpdateAvatarManager(bool disableDefaultAvatarSystem)
    {
        // The owner is removed directly because UpdateCollabStatus returns early while this flag
        // is true.
        if (disableDefaultAvatarSystem)
        {
            _watchedStage.RemoveOwner();
            CollabHelper.Setup(_appDataHolder.PumloId);
            return;
        }
        FillWithoutEntryAnimation(UpdateCollabStatus);
    }

    /// <summary>Fills the stage after a game or a world, without the animations with which avatars enter.</summary>
    private void FillWithoutEntryAnimation(Action fill)
    {
        // The flag covers only what happens during the synchronous call of fill.
        CollabHelper.SetEnableSkipEntryAnimation(true);
        fill();
        CollabHelper.SetEnableSkipEntryAnimation(false);
    }

    private void UpdateCollabStatus()
    {
        if (_avatarPresenter.IsSuspended || _avatarManagerService.DisableDefaultAvatarSystem.CurrentValue)
            return;
        _watchedStage.UpdateClientRenderingStatus();
        _collabHelperService.UpdateCollabStatus();
    }
}
