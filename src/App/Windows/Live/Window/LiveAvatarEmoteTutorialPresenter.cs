namespace Tesmira.Features;

/// <summary>Opens the lesson on emotes in the live's window, for those who have asked for it.</summary>
public sealed class LiveAvatarEmoteTutorialPresenter(
    AvatarEmoteTutorial avatarEmoteTutorial,
    AvatarEmoteTutorialLauncher avatarEmoteTutorialLauncher,
    IScreenService screenService
)
{
    /// <summary>Waits a frame, because only then the screen has its name.</summary>
    public async Task InitializeAsync(SceneObject parent, string userId, CancellationToken windowLifetime)
    {
        await App.Frame.Next(windowLifetime);
        if (!avatarEmoteTutorial.IsTutorialRequired(userId))
            return;
        avatarEmoteTutorialLauncher.Launch(parent, screenService.CurrentScreenName);
        windowLifetime.Register(avatarEmoteTutorialLauncher.Close);
    }
}
