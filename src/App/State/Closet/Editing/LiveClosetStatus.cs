namespace Tesmira.Features;

/// <summary>The state of the closet during a live.</summary>
public sealed class LiveClosetStatus
{
    public ReactiveProperty<bool> IsOpen { get; } = new();

    /// <summary>Whether the gacha panel covers the lower part of the live.</summary>
    public ReactiveProperty<bool> IsGachaOpen { get; } = new();

    /// <summary>The same for the panel of a furniture gacha.</summary>
    public ReactiveProperty<bool> IsFurnitureGachaOpen { get; } = new();

    /// <summary>Whether the closet or a gacha covers the live, and the world in it. That for furniture doesn't: one walks through its showroom.</summary>
    public bool CoversLive => IsOpen.Value || IsGachaOpen.Value;

    /// <summary>Whether the user is busy with the closet or any gacha, so that neither taps nor hints are about what is behind.</summary>
    public bool HasOpenPanel => CoversLive || IsFurnitureGachaOpen.Value;

    /// <summary>The look to select again if the user leaves without saving, and below it the looks to restore.</summary>
    public int RestoreLookId { get; set; }
    public IReadOnlyList<AvatarPartsContainer> RestoreAvatarPartsContainers { get; set; } = [];

    /// <summary>Whether the user may have received items since the looks were fetched.</summary>
    public bool NeedFetchUserAvatars { get; set; }

    /// <summary>Makes the currently saved looks the ones to restore.</summary>
    public void SaveRestorePoint(ClosetService closet)
    {
        closet.BackupAllAvatar();
        RestoreAvatarPartsContainers = closet.AvatarPartsContainers ?? [];
        RestoreLookId = closet.SelectedId;
    }

    /// <summary>Whether the selected look or the list of looks has changed since the restore point.</summary>
    public bool DiffersFrom(ClosetService closet) =>
        RestoreLookId != closet.SelectedId || !RestoreAvatarPartsContainers.SequenceEqual(closet.AvatarPartsContainers ?? []);
}
