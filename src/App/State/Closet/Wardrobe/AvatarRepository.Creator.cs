/*
 * Adds the item creator's requests to AvatarRepository. The list of bases is read with a GET,
 * while the others build an anonymous body and send it through PostCreatorAsync; both ways take
 * their address from CreatorUri. The two thumbnail calls mark the start and the end of an upload
 * and carry no image bytes themselves.
 */
using Google.Protobuf;

namespace Tesmira.Features;

// The calls of the item creator.
public sealed partial class AvatarRepository
{
    public Task<APIResponse<Api.AvatarCreatorBaseAllListResponse>> GetCreatorBaseAllListAsync(CancellationToken cancellationToken) =>
        server.RequestGetProtobufAsync<Api.AvatarCreatorBaseAllListResponse>(CreatorUri("base/all_list"), cancellationToken);

    public Task<APIResponse<Api.AvatarCreatorItemCreateResponse>> CreateCreatorItemAsync(
        int baseId,
        string name,
        PartsSet basePartsSet,
        CancellationToken cancellationToken
    )
    {
        // A new item takes its external use and closet colours from the base item, but its type is
        // fixed to Reward.
        var creatorAvatar = new
        {
            creatorAvatarBaseId = baseId,
            externalUse = basePartsSet.ExternalUse,
            type = nameof(PartsSetType.Reward),
            internalName = name,
            closetColors = basePartsSet.ClosetColors,
        };
        // The cast is needed because an anonymous type can't infer a member's type from a bare
        // null.
        return PostCreatorAsync<Api.AvatarCreatorItemCreateResponse>(
            "item/create",
            new { creatorAvatar, creatorAvatarVariantParams = (object?)null },
            cancellationToken
        );
    }

    public Task<APIResponse<Api.AvatarCreatorItemUpdateResponse>> UpdateCreatorItemAsync(PartsSet partsSet, CancellationToken cancellationToken)
    {
        // Here the type and the variant parameters come from the item itself, unlike on creation.
        var creatorAvatar = new
        {
            creatorAvatarID = partsSet.Id,
            externalUse = partsSet.ExternalUse,
            type = partsSet.Type,
            internalName = partsSet.InternalName,
            closetColors = partsSet.ClosetColors,
        };
        return PostCreatorAsync<Api.AvatarCreatorItemUpdateResponse>(
            "item/update",
            new { creatorAvatar, creatorAvatarVariantParams = partsSet.VariantParams },
            cancellationToken
        );
    }

    /// <summary>Requests as many upload addresses as the item has icons.</summary>
    public Task<APIResponse<Api.AvatarCreatorItemThumbnailUploadStartResponse>> StartUploadCreatorItemThumbnailAsync(
        int creatorAvatarId,
        int count,
        CancellationToken cancellationToken
    ) =>
        PostCreatorAsync<Api.AvatarCreatorItemThumbnailUploadStartResponse>(
            "item/thumbnail/upload/start",
            new { creatorAvatarId, count },
            cancellationToken
        );

    public Task<APIResponse<Api.AvatarCreatorItemThumbnailUploadEndResponse>> EndUploadCreatorItemThumbnailAsync(
        int creatorAvatarId,
        int count,
        CancellationToken cancellationToken
    ) =>
        PostCreatorAsync<Api.AvatarCreatorItemThumbnailUploadEndResponse>(
            "item/thumbnail/upload/end",
            new { creatorAvatarId, count },
            cancellationToken
        );

    /// <summary>
    /// The path comes without a leading slash: "item/create" gives
    /// "/api/v2/avatar/creator/item/create".
    /// </summary>
    private Uri CreatorUri(string path) => server.MakeAppGatewayRequestUri("/api/v2/avatar/creator/" + path);

    /// <summary>
    /// The body is typed as object so that the anonymous types above can be passed. The reply has
    /// to be a protobuf message with a parameterless constructor.
    /// </summary>
    private Task<APIResponse<TReply>> PostCreatorAsync<TReply>(string path, object body, CancellationToken cancellationToken)
        where TReply : class, IMessage, new() => server.RequestProtobufAsync<object, TReply>(body, CreatorUri(path), null, cancellationToken);
}
