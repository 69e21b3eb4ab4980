namespace Tesmira.Features;

/// <summary>The closet as it is opened during a live.</summary>
public sealed class LiveClosetStatus
{
    public ReactiveProperty<bool> IsOpen { get; } = new();

    /// <summary>Whether the panel from which the owner draws covers the lower part of the live.</summary>
    public ReactiveProperty<bool> IsGachaOpen { get; } = new();

    /// <summary>This and the next: what comes back when the user leaves without saving.</summary>
    public int RestoreLookId { get; set; }
    public IReadOnlyList<AvatarPartsContainer> RestoreAvatarPartsContainers { get; set; } = [];

    /// <summary>Whether new items may have come since the looks were fetched.</summary>
    public bool NeedFetchUserAvatars { get; set; }

    /// <summary>What is saved now is what the user goes back to.</summary>
    public void NoteRestorePoint(ClosetService closet)
    {
        closet.BackupAllAvatar();
        RestoreAvatarPartsContainers = closet.AvatarPartsContainers ?? [];
        RestoreLookId = closet.SelectedId;
    }

    /// <summary>Whether another look, or an added or deleted one, has yet to be saved.</summary>
    public bool DiffersFrom(ClosetService closet) =>
        RestoreLookId != closet.SelectedId || !RestoreAvatarPartsContainers.SequenceEqual(closet.AvatarPartsContainers ?? []);
}
