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
}
