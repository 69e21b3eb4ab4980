namespace Tesmira.Features;

// What the stage does for the closet.
public sealed partial class AvatarPresenter
{
    [Inject] private readonly LiveClosetService _liveClosetService;

    private void StartCloset() => _liveService.IsOnAirObservable.DistinctUntilChanged().Where(static isOnAir => isOnAir).Subscribe(_ => BeginLiveLook()).AddTo(this);

    private void BeginLiveLook()
    {
        _liveClosetService.BackupAllAvatar();
        _liveClosetService.SendCurrentAvatar(_appDataHolder.PumloId, _userAvatarService.GetCurrentUserAvatar());
    }
}
