/*
 * Fills the container with the services for photos, movies, stamps and mini avatars, and then
 * registers the windows that use them. The windows are registered at once, while the services are
 * only bound, so the window factory must be resolvable before this runs. An entry point describes
 * how a window is reached, with its tile and, where the plain way is not enough, its own Open.
 */
namespace Tesmira.Features;

/// <summary>Photos, movies and stamps of avatars.</summary>
public static class CaptureInstaller
{
    public static void Install(Container container)
    {
        container.Bind<TakePhoto>().Single();
        // This must stay a single instance: it holds the current icon, and the photo window
        // compares its photo with that before destroying it. With an instance of its own, another
        // user of the icon would not see the one just uploaded.
        container.Bind<PhotographyService>().Single();
        container.Bind<ImageUploadFlow>().Transient();
        container.Bind<ScreenshotRepositoryRenderTexture>().Transient();
        container.Bind<ScreenshotService, IDisposable>().To<ScreenshotService>().Single().Eager();
        container.Bind<IMovieAudioMixer>().To<NativeMovieAudioMixer>().Single();
        container.Bind<MovieCaptureService, IDisposable>().To<MovieCaptureService>().Single();
        container.Bind<ShortsCameraService, IDisposable>().To<ShortsCameraService>().Single();
        container.Bind<AvatarCameraService>().Single();
        container.Bind<IAvatarStateHolder>().To<AvatarCameraAvatarStateHolder>().Transient();
        container.Bind<IAvatarStateHolder>().To<AvatarStampAvatarStateHolder>().Transient();
        container.Bind<WebCam>().Transient();
        container.Bind<ClosetTextureIcons>().Transient();
        container.Bind<ClosetIconPhotoService>().Single();

        container.BindFactory<AvatarImageExporterHolder.Factory>().FromTemplate("Tesmira/Prefabs/AvatarImage/AvatarImageExporter");
        container.Bind<AvatarImageStudio>().Transient();
        container.Bind<AvatarStampRepository>().Transient();
        container.Bind<ReactionStampRepository>().Transient();
        container.Bind<MiniAvatarRepository>().Transient();
        // The stamp window calls Release on this service and the next when it is destroyed, since
        // a single instance is not dropped with the window.
        container.Bind<AvatarStampExportService>().Single();
        container.Bind<ReactionStampExportService>().Single();
        container.Bind<MiniAvatarExportService, IDisposable>().To<MiniAvatarExportService>().Single().Eager();

        // This resolves during installation, so the factory's own binding has to come earlier.
        var windows = container.Resolve<AbstractPresenterFactory>();
        windows.Register(
            new(WindowType.Photography, "Tesmira/Prefabs/Photography/PhotographyWindow")
            {
                ScreenName = static () => "MyProfileIconShoot",
                KeepsScreenOn = true,
                EntryPoints =
                [
                    new("PhotoShoot")
                    {
                        // The loading service is resolved when the entry is opened and not now,
                        // which is why this lambda captures the container and cannot be static.
                        Open = (router, window) => container.Resolve<LoadingService>().ResetTransition(() => router.Transition(window)),
                        Tile = new("Icons/pic_fill", Label.HostEntryPortrait, Order: 51),
                    },
                ],
            }
        );
        // The order of registration is not that of the tiles' numbers: this one has 40, and the
        // portrait above has 51.
        windows.Register(
            new(WindowType.AvatarCamera, "Tesmira/Prefabs/AvatarCamera/AvatarCameraWindow")
            {
                ScreenName = static () => "AvatarCameraBackground",
                KeepsScreenOn = true,
                EntryPoints =
                [
                    new("AvatarCamera")
                    {
                        Open = static (router, window) => router.ResetToAfterAvatar(window),
                        Tile = new("Icons/camera_2_fill", Label.HomeAvatarPhoto, Order: 40),
                    },
                ],
            }
        );
        // There is no Open here, nor for the mini avatars below, so these two entries leave the
        // way of opening to the default.
        windows.Register(
            new(WindowType.AvatarStamp, "Tesmira/Prefabs/AvatarStamp/AvatarStampWindow")
            {
                ScreenName = static () => "AvatarStickerCreate",
                EntryPoints = [new("AvatarStamp") { Tile = new("Icons/emoji_fill", Label.HostEntryStamps, Order: 60) }],
            }
        );
        windows.Register(
            new(WindowType.MiniAvatar, "Tesmira/Prefabs/MiniAvatar/MiniAvatarWindow")
            {
                ScreenName = static () => "MiniAvatarCreate",
                EntryPoints = [new("MiniAvatar") { Tile = new("Icons/face_fill", Label.HostEntryMiniAvatar, Order: 61) }],
            }
        );
    }
}
