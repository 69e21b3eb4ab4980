namespace Tesmira.Features;

/// <summary>The avatar's emotes, and their tutorial.</summary>
public static class EmotesInstaller
{
    public static void Install(Container container)
    {
        container.Bind<TutorialService>().Single();
        container.Bind<AvatarEmoteConfig>().Single();
        container.Bind<AvatarEmoteControllerHolder>().Single();
        container.Bind<AvatarEmoteTutorial>().Single();
        container.Bind<AvatarEmoteTutorialLauncher>().Transient();
        container.Bind<WalkerEmoteHint>().Single();
        container.BindFactory<AvatarEmoteListPresenter.Factory>().FromTemplate("Tesmira/Prefabs/GestureEmote/GestureEmoteList");
        container.BindFactory<AvatarEmoteTutorialView.Factory>().FromTemplate("Tesmira/Prefabs/Tutorial/GestureEmote/GestureEmoteTutorialView");
        container.Bind<AvatarEmoteLoader>().Transient();
        container.Bind<AvatarEmoteService, IDisposable>().To<AvatarEmoteService>().Single();
        // Only one, because it numbers the emotes of all of the user's avatars. With a second, viewers would take its first emote for a repeat.
        container.Bind<AvatarEmoteSender>().Single();
        container.Bind<RemoteAvatarEmoteResolver>().Transient();
    }
}
