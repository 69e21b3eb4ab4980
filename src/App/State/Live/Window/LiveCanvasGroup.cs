/*
 * Turns three flags of the live window into the opacity of one panel, by the group authored on it,
 * and applies that to the CanvasGroup of its owner.
 */
namespace Tesmira.Features;

public enum LiveCanvasVisibilityGroup
{
    Default,
    RecordSupport,
    Record,
    HighPriority,
    AvatarControl,
}

/// <summary>A panel of the live window that is hidden when the user hides the interface or records a video.</summary>
public sealed class LiveCanvasGroup : Component
{
    private const float AvatarControlShortsCameraAlpha = 0.33333f;

    [Authored]
    private readonly LiveCanvasVisibilityGroup _visibilityGroup;

    public void UpdateVisibility(bool shouldUiHidden, bool enableShortsCamera, bool isRecording)
    {
        var group = Owner.GetOrAdd<CanvasGroup>();
        group.Alpha = GetAlpha(shouldUiHidden, enableShortsCamera, isRecording);
        // A panel at 0 would otherwise still catch touches. The avatar controls dimmed to 0.33333
        // keep taking them.
        group.TakesTouches = group.Alpha > 0;
    }

    /// <summary>
    /// Whatever matches no guard is fully shown. With the interface hidden during a recording,
    /// Record therefore gives 1, while Default gives 0.
    /// </summary>
    public float GetAlpha(bool shouldUiHidden, bool enableShortsCamera, bool isRecording) =>
        _visibilityGroup switch
        {
            LiveCanvasVisibilityGroup.Default when shouldUiHidden || isRecording => 0,
            LiveCanvasVisibilityGroup.RecordSupport when shouldUiHidden => 0,
            LiveCanvasVisibilityGroup.Record when shouldUiHidden && !isRecording => 0,
            LiveCanvasVisibilityGroup.HighPriority when isRecording => 0,
            LiveCanvasVisibilityGroup.AvatarControl when enableShortsCamera => AvatarControlShortsCameraAlpha,
            _ => 1,
        };
}
