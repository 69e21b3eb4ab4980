namespace Tesmira.Features;

/// <summary>What those who give a live together know of each other.</summary>
public sealed class CollabSyncService
{
    /// <summary>Whether the user is a guest in somebody else's live.</summary>
    public ReadOnlyReactiveProperty<bool> GuestMode { get; } = new ReactiveProperty<bool>();
}
