namespace Tesmira.Features;

/// <summary>Opens the lesson on emotes in the live's window, for those who have asked for it.</summary>
public sealed class LiveAvatarEmoteTutorialPresenter(
    AvatarEmoteTutorial avatarEmoteTutorial,
    AvatarEmoteTutorialLauncher avatarEmoteTutorialLauncher,
    IScreenService screenService,
    RoomService roomService
)
{
    /// <summary>Waits a frame, because only then the screen has its name, and until the avatar can be seen.</summary>
    public async Task InitializeAsync(SceneObject parent, string userId, CancellationToken windowLifetime)
    {
        await App.Frame.Next(windowLifetime);
        if (!avatarEmoteTutorial.IsTutorialRequired(userId))
            return;
        await roomService.ShouldShowSplash.FirstAsync(static isShown => !isShown, windowLifetime);
        avatarEmoteTutorialLauncher.Launch(parent, screenService.CurrentScreenName);
        windowLifetime.Register(avatarEmoteTutorialLauncher.Close);
    }
}
