namespace Tesmira.Features;

/// <summary>Makes a new tracker of the kind that the current settings ask for. The caller sets it up.</summary>
public sealed class FaceTrackerFactory(Container container, MediaPipeHolisticService holisticService, AppDataHolder appDataHolder)
{
    public IFaceTracker Create() =>
        holisticService.IsHandTrackingMode.CurrentValue ? container.Construct<MediaPipeHolisticTracker>()
        : appDataHolder.ExperimentalSettings.CurrentValue.MediaPipeFaceTracking ? container.Construct<MediaPipeFaceTracker>()
        : container.Construct<FirebaseFaceTracker>();
}
