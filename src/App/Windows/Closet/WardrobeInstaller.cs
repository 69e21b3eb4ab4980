/*
 * Registers the closet's services and state holders as single instances. The first three are bound
 * to an interface too, so that a request by either type reaches the same object.
 */
namespace Tesmira.Features;

/// <summary>The catalogue of items and the user's looks.</summary>
public static class WardrobeInstaller
{
    public static void Install(Container container)
    {
        container.Bind<AvatarRepository, IImageUploadRepository>().To<AvatarRepository>().Single();
        container.Bind<PartsMasterService, IDisposable>().To<PartsMasterService>().Single();
        container.Bind<UserAvatarService, IDisposable>().To<UserAvatarService>().Single();
        container.Bind<AvatarGesture>().Single();
        container.Bind<ClosetStatus>().Single();
        container.Bind<LiveClosetStatus>().Single();
    }
}
