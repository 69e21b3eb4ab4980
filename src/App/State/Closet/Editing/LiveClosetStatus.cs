namespace Tesmira.Features;

/// <summary>The closet as it is opened during a live.</summary>
public sealed class LiveClosetStatus
{
    public ReactiveProperty<bool> IsOpen { get; } = new();

    /// <summary>Whether the gacha panel covers the lower part of the live.</summary>
    public ReactiveProperty<bool> IsGachaOpen { get; } = new();

    /// <summary>The look that is selected again, and with it the looks that are restored, if the user leaves without saving.</summary>
    public int RestoreLookId { get; set; }
    public IReadOnlyList<AvatarPartsContainer> RestoreAvatarPartsContainers { get; set; } = [];

    /// <summary>Whether new items may have come since the looks were fetched.</summary>
    public bool NeedFetchUserAvatars { get; set; }

    /// <summary>Makes the currently saved looks the ones to restore.</summary>
    public void SaveRestorePoint(ClosetService closet)
    {
        closet.BackupAllAvatar();
        RestoreAvatarPartsContainers = closet.AvatarPartsContainers ?? [];
        RestoreLookId = closet.SelectedId;
    }

    /// <summary>Whether another look, or an added or deleted one, has yet to be saved.</summary>
    public bool DiffersFrom(ClosetService closet) =>
        RestoreLookId != closet.SelectedId || !RestoreAvatarPartsContainers.SequenceEqual(closet.AvatarPartsContainers ?? []);
}
