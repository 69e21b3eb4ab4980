namespace Tesmira.Features;

/// <param name="CurrentId">The look that is worn.</param>
public sealed record FetchUserAvatarsResult(int CurrentId, IReadOnlyList<UserAvatar> Avatars, IReadOnlyList<UserItem> Items);
