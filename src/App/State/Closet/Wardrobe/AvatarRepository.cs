/*
 * Sends the requests about looks, the item catalogue and image uploads. Loading one look,
 * selecting, updating and deleting go through PostAsync and come back in a Reply envelope, whose
 * payload may be missing; the methods that read it choose their own fallback. The catalogue comes
 * as protobuf instead, and images go to the storage server rather than the gateway.
 */
namespace Tesmira.Features;

/// <summary>The server's calls about looks and the catalogue of items.</summary>
public sealed partial class AvatarRepository(AppGatewayServer server, GoogleCloudStorageServer storageServer) : IImageUploadRepository
{
    /// <summary>The signed-in user's looks and items.</summary>
    public async Task<APIResponse<FetchUserAvatarsResult>> FetchUserAvatarsAsync(CancellationToken cancellationToken)
    {
        var uri = server.MakeAppGatewayRequestUri("api/v1/avatar/list");
        var response = await server.RequestServerAsync<Reply<ListPayload>>(uri, null, cancellationToken);
        // Without a payload the result has 0 as the current id and empty lists, so callers needn't
        // check for null.
        return response.Select(reply => new FetchUserAvatarsResult(
            reply.Payload?.CurrentId ?? 0,
            reply.Payload?.Avatars ?? [],
            reply.Payload?.Items ?? []
        ));
    }

    /// <param name="requireAll">Also items that are not published yet.</param>
    public async Task<APIResponse<PartsMaster>> GetMasterAvatarAsync(bool requireAll, CancellationToken cancellationToken)
    {
        var uri = server.MakeAppGatewayRequestUri("api/v2/avatar/master" + (requireAll ? "?requireAll=true" : ""));
        var response = await server.RequestGetProtobufAsync<Api.AvatarMasterResponse>(uri, cancellationToken);
        return response.Select(message => new PartsMaster(message));
    }

    /// <summary>The user's current look; a user without one gets the look of a new user.</summary>
    public async Task<APIResponse<UserAvatar>> GetAvatarAsync(string pumloId, CancellationToken cancellationToken)
    {
        var response = await PostAsync<Reply<AvatarPayload>>("get", new { pumloId }, cancellationToken);
        // The avatar is taken only if the reply also names the requested user.
        if (response.Ok && response.Result.Payload is { Avatar: { } avatar } payload && payload.PumloId == pumloId)
            return new APIResponse<UserAvatar>(avatar);
        // A successful reply without a usable avatar, and this one error code, both give the first
        // default look of F001 as a success. Other errors are passed on, so they aren't mistaken
        // for a user without a look.
        return response.Ok || response.Error.Code == ServerErrorCode.ErrUserAcoountDataGetFailed
            ? new APIResponse<UserAvatar>(ClosetUtil.GetDefaultByOriginal(Original.F001)[0])
            : new APIResponse<UserAvatar>(response.Error);
    }

    public async Task<APIResponse> SelectAvatarAsync(int avatarId, CancellationToken cancellationToken) =>
        await PostAsync<Reply<object>>("select", new { avatarId }, cancellationToken);

    /// <summary>
    /// If the reply has no avatar, the one that was sent is returned, so a success gives a look
    /// either way. SaveAvatars does the same with its list.
    /// </summary>
    public async Task<APIResponse<UserAvatar>> UpdateAvatarAsync(UserAvatar avatar, CancellationToken cancellationToken) =>
        (await PostAsync<Reply<AvatarPayload>>("update", new { avatar }, cancellationToken)).Select(reply => reply.Payload?.Avatar ?? avatar);

    /// <summary>Saves the looks, and selects one. Returns those that the user has then.</summary>
    /// <param name="changes">The looks that differ from the stored ones. Servers that don't know this replace all.</param>
    public async Task<APIResponse<IReadOnlyList<UserAvatar>>> SaveAvatars(
        IReadOnlyList<UserAvatar> avatars,
        int selectAvatarId,
        LookChanges changes,
        CancellationToken cancellationToken
    ) =>
        (
            await PostAsync<Reply<ListPayload>>(
                "update/multi",
                new
                {
                    avatars,
                    selectAvatarId,
                    changes,
                },
                cancellationToken
            )
        ).Select(reply => reply.Payload?.Avatars ?? avatars);

    public async Task<APIResponse> DeleteAvatar(int avatarId, CancellationToken cancellationToken) =>
        await PostAsync<Reply<object>>("delete", new { avatarId }, cancellationToken);

    /// <summary>The URL is signed for an empty content type.</summary>
    public Task<APIResponse> UploadImageAsync(string url, byte[] image, IProgress<float>? progress, CancellationToken cancellationToken) =>
        storageServer.PutAsync(url, image, new Dictionary<string, string> { ["Content-Type"] = "" }, progress, cancellationToken);

    /// <summary>
    /// The path is relative to the avatar calls: "update/multi" becomes
    /// "api/v1/avatar/update/multi".
    /// </summary>
    private Task<APIResponse<TReply>> PostAsync<TReply>(string path, object body, CancellationToken cancellationToken) =>
        server.RequestServerWithTypeAsync<object, TReply>(body, server.MakeAppGatewayRequestUri("api/v1/avatar/" + path), cancellationToken);

    /// <summary>
    /// Used with object as the payload type where the payload isn't read, as in selecting and
    /// deleting.
    /// </summary>
    private sealed record Reply<T>(T? Payload);

    /// <summary>
    /// PumloId is compared when a look is loaded; UpdateAvatarAsync reads just the avatar.
    /// </summary>
    private sealed record AvatarPayload(string? PumloId, UserAvatar? Avatar);

    /// <summary>
    /// Shared by the list call and SaveAvatars, which reads just Avatars from it.
    /// </summary>
    private sealed record ListPayload(int CurrentId, IReadOnlyList<UserAvatar>? Avatars, IReadOnlyList<UserItem>? Items);
}
