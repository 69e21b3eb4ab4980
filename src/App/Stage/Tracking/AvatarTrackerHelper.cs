namespace Tesmira.Features;

/// <summary>Switches tracking and the screen's frame rate together.</summary>
public sealed class AvatarTrackerHelper(AvatarTracker tracker, IScreenController screenController)
{
    /// <param name="isClientRendering">Whether any avatar is shown.</param>
    public void UpdateTrackingState(bool isTrackingRequired, bool isClientRendering)
    {
        if (isClientRendering)
            screenController.ChangeToTargetFrameRate();
        else
            screenController.ChangeToUIFrameRate();
        if (isTrackingRequired)
            tracker.StartFaceTracking();
        else
            tracker.StopFaceTracking();
    }
}
