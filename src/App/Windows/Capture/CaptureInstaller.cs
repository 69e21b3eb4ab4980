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
        container.Bind<AvatarStampExportService>().Single();
        container.Bind<ReactionStampExportService>().Single();
        container.Bind<MiniAvatarExportService, IDisposable>().To<MiniAvatarExportService>().Single();

        var windows = container.Resolve<AbstractPresenterFactory>();
        windows.Register(WindowType.Photography, "Tesmira/Prefabs/Photography/PhotographyWindow");
        windows.Register(WindowType.AvatarCamera, "Tesmira/Prefabs/AvatarCamera/AvatarCameraWindow");
        windows.Register(WindowType.AvatarStamp, "Tesmira/Prefabs/AvatarStamp/AvatarStampWindow");
        windows.Register(WindowType.MiniAvatar, "Tesmira/Prefabs/MiniAvatar/MiniAvatarWindow");
    }
}
