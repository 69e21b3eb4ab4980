namespace Tesmira.Features;

/// <summary>Opens the lesson on emotes in the live's window, for those who have asked for it.</summary>
public sealed class LiveAvatarEmoteTutorialPresenter(
    AvatarEmoteTutorial avatarEmoteTutorial,
    AvatarEmoteTutorialLauncher avatarEmoteTutorialLauncher,
    IScreenService screenService,
    RoomService roomService
)
{
    /// <summary>Waits a frame, because only then the screen has its name, and for the room, which covers the avatar while it loads.</summary>
    public async Task InitializeAsync(SceneObject parent, string userId, CancellationToken windowLifetime)
    {
        await App.Frame.Next(windowLifetime);
        if (!avatarEmoteTutorial.IsTutorialRequired(userId))
            return;
        var screenName = screenService.CurrentScreenName;
        await roomService.ShouldShowSplash.FirstAsync(static isShown => !isShown, windowLifetime);
        avatarEmoteTutorialLauncher.Launch(parent, screenName);
        windowLifetime.Register(avatarEmoteTutorialLauncher.Close);
    }
}
