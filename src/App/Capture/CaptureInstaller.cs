namespace Tesmira.Features;

/// <summary>Pictures of avatars.</summary>
public static class CaptureInstaller
{
    public static void Install(Container container)
    {
        container.Bind<TakePhoto>().Single();
        container.Bind<AvatarCameraService>().Single();
        container.Bind<IAvatarStateHolder>().To<AvatarCameraAvatarStateHolder>().Transient();
        container.Bind<IAvatarStateHolder>().To<AvatarStampAvatarStateHolder>().Transient();
    }
}
