namespace Tesmira.Features;

/// <summary>Looks that come with the app, and the body that a look is made for.</summary>
public static class ClosetUtil
{
    /// <summary>The looks that a new user of that body has.</summary>
    public static IReadOnlyList<UserAvatar> GetDefaultByOriginal(Original original)
    {
        var body = original == Original.M001 ? Original.M001 : Original.F001;
        var text = App.Assets.Load<TextAsset>($"Tesmira/Avatar/UserAvatar{body}Default");
        return (text is null ? null : ServerJson.Read<UserAvatars>(text.Text))?.Avatars ?? [];
    }

    public static Original GetOriginalFromParts(IEnumerable<Part> parts) => OriginalUtil.EstimateAll(parts.Select(part => part.Name));

    public static Original GetOriginalFromPartsSets(IEnumerable<PartsSet> partsSets) =>
        OriginalUtil.EstimateAll(partsSets.Select(set => set.CodeName));

    private sealed record UserAvatars(IReadOnlyList<UserAvatar> Avatars);

    /// <summary>The number of a colour such as "0003", or -1.</summary>
    public static int ParseTextureName(string? indexString) =>
        int.TryParse(indexString, out var index) && index is >= 0 and <= PartsSet.MaxColors ? index : -1;

    /// <summary>Replaces items of another body by their counterparts, and keeps the colours that these have too. Changes both lists.</summary>
    public static bool ConvertOriginalIfNeeded(
        PartsMaster master,
        List<PartsSet> partsSets,
        Original original,
        List<SelectedTexture> selectedTextures
    )
    {
        var now = GetOriginalFromPartsSets(partsSets);
        if (partsSets.Count == 0 || original == now)
            return false;
        var previousSets = partsSets.ToArray();
        partsSets.Clear();
        foreach (var set in previousSets)
        {
            if (master.GetOriginalConverted(set, now, original) is not { } counterpart || partsSets.Exists(worn => worn.Id == counterpart.Id))
                continue;
            partsSets.Add(counterpart);
            var index = selectedTextures.FindIndex(texture => texture.PartsSetId == set.Id);
            if (index < 0 || counterpart.GetSelectColorFirstAvailable() is not { } first)
                continue;
            var color = selectedTextures[index].Texture;
            selectedTextures[index] = new(
                counterpart.CategoryEnum,
                counterpart.IsAvailableColorIndex(ParseTextureName(color.TextureName) - 1) ? color : first,
                counterpart.Id
            );
        }
        return true;
    }
}
