namespace Tesmira.Features;

/// <summary>Opens the emote tutorial in the live's window, for users who have signed up and not yet played an emote.</summary>
public sealed class LiveAvatarEmoteTutorialPresenter(
    AvatarEmoteTutorial avatarEmoteTutorial,
    AvatarEmoteTutorialLauncher avatarEmoteTutorialLauncher,
    IScreenService screenService,
    RoomService roomService
)
{
    private const float SecondsToArrive = 4;

    /// <summary>Waits a frame until the screen's name is set, and then for the room to load, because its splash covers the avatar.</summary>
    public async Task InitializeAsync(SceneObject parent, string userId, CancellationToken windowLifetime)
    {
        await App.Frame.Next(windowLifetime);
        if (!avatarEmoteTutorial.IsTutorialRequired(userId))
            return;
        var screenName = screenService.CurrentScreenName;
        await roomService.ShouldShowSplash.FirstAsync(static isShown => !isShown, windowLifetime);
        // What the host says about the microphone is read first. Who already does something meanwhile learns the emotes another time.
        var arrival = App.Time.UnscaledNow;
        await App.Frame.Delay(SecondsToArrive, windowLifetime);
        if (!await Interruption.WaitForTurnAsync(windowLifetime, isStillDue: () => App.Input.PressedAt < arrival))
            return;
        avatarEmoteTutorialLauncher.Launch(parent, screenName);
        windowLifetime.Register(avatarEmoteTutorialLauncher.Close);
    }
}
