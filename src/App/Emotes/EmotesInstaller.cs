namespace Tesmira.Features;

/// <summary>What an avatar can express by gesture, and the lessons in it.</summary>
public static class EmotesInstaller
{
    public static void Install(Container container)
    {
        container.Bind<TutorialService>().Single();
        container.Bind<AvatarEmoteLoader>().Transient();
    }
}
