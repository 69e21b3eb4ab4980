/*
 * Hands a game service the stage's collab helper, gift manager, tracker and avatar stage each time
 * it reports itself active, and refreshes the collab status on every report.
 */
namespace Tesmira.Features;

// What games and worlds get of the stage.
public sealed partial class AvatarPresenter
{
    [Authored]
    private readonly AvatarStageController _avatarStage;

    [Inject]
    private readonly MultiGameService _multiGameService;

    [Inject]
    private readonly MultiGameAvatarService _multiGameAvatarService;

    [Inject]
    private readonly OfflineWorldService _offlineWorldService;

    private void StartGames()
    {
        Serve(_multiGameService);
        Serve(_offlineWorldService);
    }

    private void Serve(IMultiGameService games) =>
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
                // Runs for inactive reports too. On activation it comes after the four handovers,
                // so the service already holds them when the status is updated.
                UpdateCollabStatus();
            })
            .AddTo(this);
}
