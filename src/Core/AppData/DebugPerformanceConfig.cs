namespace Tesmira.Core;

/// <summary>Developer settings that override the user's quality and frame rate. None is set at the start.</summary>
public sealed class DebugPerformanceConfig
{
    public ReactiveProperty<int?> ForceResolutionBaseWidth { get; } = new();
    public ReactiveProperty<int?> ForceFrameRate { get; } = new();
    public ReactiveProperty<bool> DisableFaceTracker { get; } = new();
    public ReactiveProperty<int?> ForceTrackingFrameRate { get; } = new();
    public ReactiveProperty<bool> DisableSpringBone { get; } = new();
    public ReactiveProperty<bool> DisableMobileBloom { get; } = new();

    /// <summary>The current render resolution.</summary>
    public (int Width, int Height) CurrentResolution { get; set; }
}
