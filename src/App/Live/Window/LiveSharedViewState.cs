namespace Tesmira.Features;

/// <summary>Carries an error from a window to the one that follows it.</summary>
public sealed class LiveSharedViewState
{
    public PumloError ErrorOnLive { get; set; }
    public PumloError ErrorOnHome { get; set; }
}
