namespace Tesmira.Core;

/// <summary>A developer's switches that win over quality and frame rate; empty or off at the start.</summary>
public sealed class DebugPerformanceConfig
{
    public ReactiveProperty<int?> ForceResolutionBaseWidth { get; } = new();
    public ReactiveProperty<int?> ForceFrameRate { get; } = new();
    public ReactiveProperty<bool> DisableFaceTracker { get; } = new();
    public ReactiveProperty<int?> ForceTrackingFrameRate { get; } = new();
    public ReactiveProperty<bool> DisableSpringBone { get; } = new();
    public ReactiveProperty<bool> DisableMobileBloom { get; } = new();

    /// <summary>What the picture's size was set to last.</summary>
    public (int Width, int Height) CurrentResolution { get; set; }
}
