namespace Tesmira.Features;

// The lesson on emotes, for those who have asked for it.
public sealed partial class LiveRootPresenter
{
    [Inject]
    private readonly AvatarEmoteTutorial _avatarEmoteTutorial;

    [Inject]
    private readonly AvatarEmoteTutorialLauncher _avatarEmoteTutorialLauncher;

    [Inject]
    private readonly IScreenService _screenService;

    /// <summary>Waits a frame, because only then the screen has its name.</summary>
    private async Task LaunchEmoteTutorialAsync()
    {
        await App.Frame.Next(Lifetime);
        if (!_avatarEmoteTutorial.IsTutorialRequired(_appDataHolder.PumloId))
            return;

        _avatarEmoteTutorialLauncher.Launch(Owner, _screenService.CurrentScreenName);
        Lifetime.Register(_avatarEmoteTutorialLauncher.Close);
    }
}
