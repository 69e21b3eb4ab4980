namespace Tesmira.Features;

// What the stage does for the closet.
public sealed partial class AvatarPresenter
{
    [Inject]
    private readonly LiveClosetService _liveClosetService;

    [Inject]
    private readonly ClosetService _closetService;

    private void StartCloset()
    {
        // The motion stream, which carries the look, begins after the live is on air.
        _liveService
            .IsOnAirObservable.DistinctUntilChanged()
            .Where(static isOnAir => isOnAir)
            .DelayFrame(1)
            .Subscribe(_ => BeginLiveLook())
            .AddTo(this);

        // What was only tried on in a gacha must not stand there when the view opens again.
        _closetService
            .CustomMode.Pairwise()
            .Where(static modes => modes is ({ Mode: ClosetMode.Gacha }, { Mode: ClosetMode.Default }))
            .Subscribe(_ => _localAvatar.Release())
            .AddTo(this);
    }

    private void BeginLiveLook()
    {
        _liveClosetService.BackupAllAvatar();
        _liveClosetService.SendCurrentAvatar(_appDataHolder.PumloId, _userAvatarService.GetCurrentUserAvatar());
    }
}
