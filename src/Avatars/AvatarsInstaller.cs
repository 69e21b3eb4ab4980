/*
 * Binds the configurations, item data and view factories for characters as single, so that those
 * who ask the container share one instance of each.
 */
namespace Tesmira.Avatars;

/// <summary>Binds the services that make characters.</summary>
public static class AvatarsInstaller
{
    public static void Install(Container container)
    {
        container.Bind<AvatarLoadConfig>().Single();
        container.Bind<DebugVrmConfig>().Single();
        container.Bind<CreatorItems>().Single();
        container.Bind<UploadedDynamics>().Single();
        container.Bind<CharacterViewFactory>().Single();
        container.Bind<VrmCharacterViewFactory>().Single();
    }
}
