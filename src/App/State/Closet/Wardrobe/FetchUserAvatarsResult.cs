namespace Tesmira.Features;

/// <summary>What other features ask of the server about avatars.</summary>
public interface IAvatarRepository
{
    /// <summary>The signed-in user's looks and items.</summary>
    Task<APIResponse<FetchUserAvatarsResult>> FetchUserAvatarsAsync(CancellationToken cancellationToken);

    /// <param name="requireAll">Also items that are not published yet.</param>
    Task<APIResponse<PartsMaster>> GetMasterAvatarAsync(bool requireAll, CancellationToken cancellationToken);

    /// <summary>What a user wears now.</summary>
    Task<APIResponse<UserAvatar>> GetAvatarAsync(string pumloId, CancellationToken cancellationToken);
}

/// <param name="CurrentId">The look that is worn.</param>
public sealed record FetchUserAvatarsResult(int CurrentId, IReadOnlyList<UserAvatar> Avatars, IReadOnlyList<UserItem> Items);
