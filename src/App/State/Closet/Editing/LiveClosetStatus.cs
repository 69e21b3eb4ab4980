namespace Tesmira.Features;

/// <summary>The closet as it is opened during a live.</summary>
public sealed class LiveClosetStatus
{
    public ReactiveProperty<bool> IsOpen { get; } = new();

    /// <summary>This and the next: what comes back when the user leaves without saving.</summary>
    public int RestoreLookId { get; set; }
    public IReadOnlyList<AvatarPartsContainer> RestoreAvatarPartsContainers { get; set; } = [];

    /// <summary>Whether new items may have come since the looks were fetched.</summary>
    public bool NeedFetchUserAvatars { get; set; }
}
