namespace Tesmira.Features;

/// <summary>Whether the user is in a world on this device alone, and in which.</summary>
public sealed class OfflineWorldStatus
{
    /// <summary>From the start until the end, also when the start has failed.</summary>
    public ReactiveProperty<bool> IsActive { get; } = new();

    /// <summary>The running world.</summary>
    public ReactiveProperty<LiveGame?> LiveGame { get; } = new();
}
