namespace Tesmira.Features;

/// <summary>Lets a developer stop the face tracker, to see what it costs.</summary>
public sealed class DebugAvatarStateHolder(DebugPerformanceConfig debugPerformanceConfig) : IAvatarStateHolder
{
    public bool IsActive => true;
    public bool ShouldDisableTracker => debugPerformanceConfig.DisableFaceTracker.Value;
    public Observable<string> OnUpdated => debugPerformanceConfig.DisableFaceTracker.Select(static _ => "DisableFaceTracker");
}
