namespace Tesmira.Features;

/// <summary>Opens the emote tutorial in the live's window, for users who have signed up and not yet played an emote.</summary>
public sealed class LiveAvatarEmoteTutorialPresenter(
    AvatarEmoteTutorial avatarEmoteTutorial,
    AvatarEmoteTutorialLauncher avatarEmoteTutorialLauncher,
    ChatService chatService,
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
        // What the host says about the microphone is read first. Who already does something meanwhile, or has a viewer to greet,
        // learns the emotes another time.
        var arrival = App.Time.UnscaledNow;
        var isAlone = true;
        chatService
            .OnAddData.Where(static message => !message.IsSelf)
            .Take(1)
            .Subscribe(_ =>
            {
                isAlone = false;
                avatarEmoteTutorialLauncher.FadeOut();
            })
            .RegisterTo(windowLifetime);
        await App.Frame.Delay(SecondsToArrive, windowLifetime);
        if (!await Interruption.WaitForTurnAsync(windowLifetime, isStillDue: () => isAlone && App.Input.PressedAt < arrival))
            return;
        avatarEmoteTutorialLauncher.Launch(parent, screenName);
        windowLifetime.Register(avatarEmoteTutorialLauncher.Close);
    }
}
