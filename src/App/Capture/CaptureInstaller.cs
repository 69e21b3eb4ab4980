/*
 * Registers the classes behind photos, screenshots, films and avatar cameras with the container,
 * and does no other work.
 */
namespace Tesmira.Features;

/// <summary>Pictures of avatars.</summary>
public static class CaptureInstaller
{
    public static void Install(Container container)
    {
        container.Bind<TakePhoto>().Single();
        container.Bind<PhotographyService>().Single();
        container.Bind<ImageUploadFlow>().Transient();
        container.Bind<ScreenshotRepositoryRenderTexture>().Transient();
        // Bound under its own type and IDisposable in one registration; it is the only binding
        // here that is marked Eager.
        container.Bind<ScreenshotService, IDisposable>().To<ScreenshotService>().Single().Eager();
        container.Bind<IMovieAudioMixer>().To<NativeMovieAudioMixer>().Single();
        container.Bind<MovieCaptureService, IDisposable>().To<MovieCaptureService>().Single();
        container.Bind<ShortsCameraService, IDisposable>().To<ShortsCameraService>().Single();
        container.Bind<AvatarCameraService>().Single();
        // The interface has two implementations here, so neither line replaces the other by name;
        // keep both when changing one.
        container.Bind<IAvatarStateHolder>().To<AvatarCameraAvatarStateHolder>().Transient();
        container.Bind<IAvatarStateHolder>().To<AvatarStampAvatarStateHolder>().Transient();
    }
}
