namespace Tesmira.Features;

/// <summary>Looks that come with the app.</summary>
public static class ClosetUtil
{
    /// <summary>The looks that a new user of that body has.</summary>
    public static IReadOnlyList<UserAvatar> GetDefaultByOriginal(Original original)
    {
        var body = original == Original.M001 ? Original.M001 : Original.F001;
        var text = App.Assets.Load<TextAsset>($"Tesmira/Avatar/UserAvatar{body}Default");
        return (text is null ? null : ServerJson.Read<UserAvatars>(text.Text))?.Avatars ?? [];
    }

    private sealed record UserAvatars(IReadOnlyList<UserAvatar> Avatars);
}
