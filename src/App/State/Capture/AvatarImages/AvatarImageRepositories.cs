/*
 * Asks the app gateway for upload URLs and reports finished uploads, for chat stamps, reaction
 * stamps and mini avatars. Each kind has a start call, whose protobuf reply is turned into the
 * records declared here, and a finish call, which sends a nonce with the hashes of the images. The
 * order is start, upload to the given URLs, then finish with the nonce that went into the hashes.
 * The repositories hold no state between the calls, so the caller must carry nonce and hashes.
 */
namespace Tesmira.Features;

/// <summary>
/// The server's number is cast straight to this enum, so the order of the members is part of the
/// protocol: 0, 1, 2. An unlisted number casts without an error, and its URLs are then matched by
/// layer type, as for Collab.
/// </summary>
public enum AvatarStampType
{
    Unknown,
    Normal,

    /// <summary>For two avatars: each user uploads only their own layers, and the chat combines them.</summary>
    Collab,
}

public sealed record AvatarStampUploadParam(int StampMasterId, AvatarStampType StampType, IReadOnlyList<AvatarStampUploadParam.LayerUrl> UploadUrls)
{
    /// <summary>
    /// A Normal stamp takes its first URL whatever the layer type. Otherwise the types must be
    /// equal: with URLs for Owner and Background, asking for Guest gives null, and
    /// AvatarImageUploadRun skips a layer without a valid URL.
    /// </summary>
    public string? GetUploadUrlByLayerType(AvatarImageLayer.LayerType type) =>
        UploadUrls.FirstOrDefault(url => StampType == AvatarStampType.Normal || url.LayerType == type)?.UploadUrl;

    public sealed record LayerUrl(string UploadUrl, AvatarImageLayer.LayerType LayerType, int Order);
}

public sealed record ReactionStampUploadUrl(int ReactionMasterId, string UploadUrl);

/// <summary>The upload URLs for the images of one look, in the order of their parameters.</summary>
public sealed record MiniAvatarUploadUrl(int AvatarId, IReadOnlyList<(int MasterId, string UploadUrl)> UploadUrlList);

/// <summary>
/// Only the master id and the hash of each entry are sent on; the layer type is dropped.
/// </summary>
public sealed record MiniAvatarUploadedIdWithHash(int AvatarId, IReadOnlyList<AvatarImageHash> Hashes);

public sealed class AvatarStampRepository(AppGatewayServer server)
{
    /// <summary>
    /// Ends with a slash because "start" and "end" are appended directly.
    /// </summary>
    private const string BasePath = "api/v2/closed_chat/avatar_stamp/upload/";

    public async Task<APIResponse<AvatarStampUploadParam[]>> StartAvatarStampUploadAsync(CancellationToken cancellationToken)
    {
        var uri = server.MakeAppGatewayRequestUri(BasePath + "start");
        var response = await server.RequestProtobufAsync<Api.ClosedChatAvatarStampUploadStartResponse>(uri, cancellationToken);
        // ToArray converts the reply once, here; a lazy sequence would build new records on each
        // enumeration.
        return response.Select(static reply =>
            reply
                .UploadParams.Select(static stamp => new AvatarStampUploadParam(
                    (int)stamp.StampMasterId,
                    (AvatarStampType)stamp.StampType,
                    [
                        .. stamp.UploadUrls.Select(static url => new AvatarStampUploadParam.LayerUrl(
                            url.UploadUrl_,
                            (AvatarImageLayer.LayerType)url.LayerType,
                            (int)url.Order
                        )),
                    ]
                ))
                .ToArray()
        );
    }

    /// <summary>
    /// The nonce must be the one given to AvatarImageUploadObject.ComputeHash, because it is part
    /// of the hashed bytes. The layer type goes along since a Collab stamp can have several hashes
    /// under one stampMasterId.
    /// </summary>
    public Task<APIResponse> FinishAvatarStampUploadAsync(string nonce, IEnumerable<AvatarImageHash> hashes, CancellationToken cancellationToken) =>
        server.RequestProtobufAsync(
            new
            {
                nonce,
                hashes = hashes.Select(static image => new
                {
                    stampMasterId = image.MasterId,
                    layerType = (int)image.LayerType,
                    hash = image.Hash,
                }),
            },
            server.MakeAppGatewayRequestUri(BasePath + "end"),
            cancellationToken
        );
}

public sealed class ReactionStampRepository(AppGatewayServer server)
{
    private const string BasePath = "api/v2/closed_chat/reaction/stamp/upload/";

    public async Task<APIResponse<ReactionStampUploadUrl[]>> StartReactionStampUploadAsync(CancellationToken cancellationToken)
    {
        var uri = server.MakeAppGatewayRequestUri(BasePath + "start");
        // Start takes no parameters, but this overload needs a request object, hence the empty
        // one.
        var response = await server.RequestProtobufAsync<object, Api.ClosedChatReactionStampUploadStartResponse>(new { }, uri, cancellationToken);
        return response.Select(static reply =>
            reply.UploadUrls.Select(static url => new ReactionStampUploadUrl((int)url.ReactionMasterId, url.UploadUrl_)).ToArray()
        );
    }

    public Task<APIResponse> FinishReactionStampUploadAsync(string nonce, IEnumerable<AvatarImageHash> hashes, CancellationToken cancellationToken) =>
        server.RequestProtobufAsync(
            new { nonce, hashes = hashes.Select(static image => new { reactionMasterId = image.MasterId, hash = image.Hash }) },
            server.MakeAppGatewayRequestUri(BasePath + "end"),
            cancellationToken
        );
}

public sealed class MiniAvatarRepository(AppGatewayServer server)
{
    private const string BasePath = "api/v2/mini_avatar/";

    /// <param name="count">Images of each look.</param>
    public async Task<APIResponse<MiniAvatarUploadUrl[]>> StartMiniAvatarUploadAsync(
        int count,
        IReadOnlyList<int> avatarIds,
        CancellationToken cancellationToken
    )
    {
        var uri = server.MakeAppGatewayRequestUri(BasePath + "upload/start");
        // The count applies to each look: count 3 with avatarIds [1, 2] asks for six URLs, grouped
        // in the reply under two avatar ids.
        var response = await server.RequestProtobufAsync<object, Api.MiniAvatarUploadStartResponse>(new { count, avatarIds }, uri, cancellationToken);
        return response.Select(static reply =>
            reply
                .UploadURLs.Select(static look => new MiniAvatarUploadUrl(
                    (int)look.AvatarID,
                    [.. look.MiniAvatarUploadURLs.Select(static url => ((int)url.MasterID, url.UploadURL))]
                ))
                .ToArray()
        );
    }

    public Task<APIResponse> FinishMiniAvatarUploadAsync(
        string nonce,
        IEnumerable<MiniAvatarUploadedIdWithHash> looks,
        CancellationToken cancellationToken
    )
    {
        // Hashes stay grouped by look, so that each master id is read together with its avatarId.
        // Look 1 with images 5 and 6 becomes one entry with avatarId 1 and two hashes.
        var deployImageHashes = looks.Select(static look => new
        {
            avatarId = look.AvatarId,
            hashes = look.Hashes.Select(static image => new { masterId = image.MasterId, hash = image.Hash }),
        });
        return server.RequestProtobufAsync(
            new { nonce, deployImageHashes },
            server.MakeAppGatewayRequestUri(BasePath + "upload/end"),
            cancellationToken
        );
    }

    /// <summary>
    /// Only the deleted id is sent and no new ids come back, so a caller that holds ids of other
    /// looks gets no update from this call.
    /// </summary>
    public Task<APIResponse> MiniAvatarDeleteAndShiftAsync(int deletedAvatarID, CancellationToken cancellationToken) =>
        server.RequestProtobufAsync(new { deletedAvatarID }, server.MakeAppGatewayRequestUri(BasePath + "delete_and_shift"), cancellationToken);
}
