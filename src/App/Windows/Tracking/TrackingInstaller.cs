/*
 * Binds the camera and face tracking types, as single except for MediaPipeWebCam, which is
 * transient; the holistic service is also bound as IDisposable.
 */
namespace Tesmira.Features;

public static class TrackingInstaller
{
    public static void Install(Container container)
    {
        container.Bind<FaceAutoAdjustSetting>().Single();
        container.Bind<FaceTrackerFactory>().Single();
        container.Bind<WebCamSelector>().Single();
        container.Bind<MediaPipeWebCam>().Transient();
        container.Bind<MediaPipeFaceTracker.Report>().Single();
        container.Bind<MediaPipeHolisticService, IDisposable>().To<MediaPipeHolisticService>().Single();
    }
}
