namespace Tesmira.Features;

/// <summary>An emote in its slot on the circle that a broadcaster taps.</summary>
public readonly record struct SelectedAvatarEmote(int Index, int PartsSetId, string Thumbnail)
{
    private static readonly SelectedAvatarEmote[] DefaultList =
    [
        new(0, 1070, "GE0003_Clap_GestureEmote"),
        new(1, 1071, "GE0004_Gassho_GestureEmote"),
        new(2, 1072, "GE0005_VSign_GestureEmote"),
        new(3, 1073, "GE0006_ByeByeHands_GestureEmote"),
    ];

    /// <summary>How many slots the circle has.</summary>
    public static int Max => DefaultList.Length;

    public bool IsValid => Index >= 0 && PartsSetId >= 1 && !string.IsNullOrEmpty(Thumbnail);

    /// <summary>
    /// Puts an emote into its slot. If it was in another one, the two change slots. A list that isn't full is first reset to
    /// the default emotes.
    /// </summary>
    public static void UpdateList(List<SelectedAvatarEmote> list, SelectedAvatarEmote newSelected)
    {
        if (!newSelected.IsValid || newSelected.Index >= Max)
            return;
        ResetIfNeeded(list);
        var oldIndex = list.FindIndex(emote => emote.PartsSetId == newSelected.PartsSetId);
        if (oldIndex >= 0)
            list[oldIndex] = list[newSelected.Index] with { Index = oldIndex };
        list[newSelected.Index] = newSelected;
    }

    public static void ResetIfNeeded(List<SelectedAvatarEmote> list)
    {
        if (list.Count >= Max)
            return;
        list.Clear();
        list.AddRange(DefaultList);
    }

    public static bool IsAlreadySelectedAtSameIndex(IReadOnlyList<SelectedAvatarEmote> list, SelectedAvatarEmote target) =>
        list.Any(emote => emote.PartsSetId == target.PartsSetId && emote.Index == target.Index);
}
