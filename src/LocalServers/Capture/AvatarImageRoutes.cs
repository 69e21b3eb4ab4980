/*
 * Connects the upload calls for avatar images, and the host's calls for showing them, to
 * AvatarImages, which stores them. A start call answers with a signed URL for each image slot; the
 * matching end call rebuilds the same slots from the ids in the request and passes them with their
 * hashes to Accept. Start and end must therefore describe a slot alike, because its upload path is
 * made from user, kind, look, id and layer. The host lists new images and marks them as shown in
 * separate calls.
 */
using Minis = Tesmira.Tesmira.Api.MiniAvatarUploadStartResponse.Types;
using Reactions = Tesmira.Tesmira.Api.ClosedChatReactionStampUploadStartResponse.Types;
using Stamps = Tesmira.Tesmira.Api.ClosedChatAvatarStampUploadStartResponse.Types;

namespace Tesmira.LocalServers;

/// <summary>Stamps, reactions and mini avatars come in three steps: the program requests URLs, uploads its images, and sends their hashes.</summary>
internal sealed class AvatarImageRoutes(AvatarImages images, HashKeys hashKeys, Looks looks, Texts texts) : IFeature
{
    /// <summary>
    /// Shared by the call that lists new images and the one that marks them, so that both cover the
    /// same kinds.
    /// </summary>
    private static readonly string[] StampKinds = ["stamp", "pair", "reaction"];

    private static IResult Done => Gateway.Answer(new Api.EmptyResponse());

    public void Map(Routes routes)
    {
        routes.Gateway.MapPost("v2/closed_chat/avatar_stamp/upload/start", (HttpContext context) => StartStamps(Gateway.CurrentUser(context)));
        routes.Gateway.MapCall<Uploaded<StampHash>>("v2/closed_chat/avatar_stamp/upload/end", EndStamps);
        routes.Gateway.MapPost("v2/closed_chat/reaction/stamp/upload/start", (HttpContext context) => StartReactions(Gateway.CurrentUser(context)));
        routes.Gateway.MapCall<Uploaded<ReactionHash>>("v2/closed_chat/reaction/stamp/upload/end", EndReactions);
        routes.Gateway.MapCall<WantedMinis>("v2/mini_avatar/upload/start", StartMinis);
        routes.Gateway.MapCall<UploadedMinis>("v2/mini_avatar/upload/end", EndMinis);
        routes.Gateway.MapCall<DeletedLook>("v2/mini_avatar/delete_and_shift", DeleteMini);
        routes.Host.MapGet("users/{id}/new-stamps", (string id, string? language) => images.FindNew(id, texts.NearestTo(language ?? ""), StampKinds));
        // Needs no language, since only the front layer of a "pair" has words on it.
        routes.Host.MapGet("users/{id}/new-mini-avatars", (string id) => images.FindNew(id, "", "mini"));
        routes.Host.MapPost("users/{id}/new-stamps/shown", (string id) => images.MarkShown(id, StampKinds));
        routes.Host.MapPost("users/{id}/new-mini-avatars/shown", (string id) => images.MarkShown(id, "mini"));
    }

    private IResult StartStamps(User user)
    {
        // For a "pair" there are two URLs, one for each avatar. Order runs against the layer
        // number: the owner's layer 1 gets order 2 and the guest's layer 2 gets order 1, while a
        // single stamp has just layer 1 with order 1.
        var stamps = images
            .Of("stamp", "pair")
            .Select(stamp => new Stamps.UploadParam
            {
                StampMasterId = stamp.Id,
                StampType = stamp.Kind == "pair" ? Api.StampType.Collab : Api.StampType.Normal,
                UploadUrls =
                {
                    stamp.Layers.Select(layer => new Stamps.UploadParam.Types.UploadUrl
                    {
                        UploadUrl_ = images.Sign(new(user.Id, stamp, layer)),
                        LayerType = (Stamps.UploadParam.Types.LayerType)layer,
                        Order = stamp.Layers.Length + 1 - layer,
                    }),
                },
            });
        return Gateway.Answer(new Api.ClosedChatAvatarStampUploadStartResponse { UploadParams = { stamps } });
    }

    private IResult EndStamps(User user, Uploaded<StampHash> uploaded)
    {
        // This query runs only when Accept goes through it, so an unknown id is refused by Find
        // inside the database write, where Accept also checks the files.
        var stamps = uploaded.Hashes.Select(stamp =>
            (new AvatarImageSlot(user.Id, images.Find(stamp.StampMasterId, "stamp", "pair"), stamp.LayerType), stamp.Hash)
        );
        images.Accept(stamps, uploaded.Nonce, hashKeys.Keys.AvatarStamp);
        return Done;
    }

    private IResult StartReactions(User user)
    {
        // The slot keeps its defaults, the owner's layer and look 0. EndReactions relies on the
        // same defaults to arrive at the same upload path.
        var urls = images
            .Of("reaction")
            .Select(image => new Reactions.UploadUrl { ReactionMasterId = image.Id, UploadUrl_ = images.Sign(new(user.Id, image)) });
        return Gateway.Answer(new Api.ClosedChatReactionStampUploadStartResponse { UploadUrls = { urls } });
    }

    private IResult EndReactions(User user, Uploaded<ReactionHash> uploaded)
    {
        var reactions = uploaded.Hashes.Select(image => (new AvatarImageSlot(user.Id, images.Find(image.ReactionMasterId, "reaction")), image.Hash));
        // Each kind of upload has its own key, which goes into the hash after the nonce. With the
        // key of another kind, no hash would match.
        images.Accept(reactions, uploaded.Nonce, hashKeys.Keys.ReactionStamp);
        return Done;
    }

    /// <summary>Only looks that show the user get URLs: others could take the ready-made ones in their closet for other people.</summary>
    private IResult StartMinis(User user, WantedMinis request)
    {
        // Intersect also drops repeated ids: if 3, 3 and 7 are requested and only 3 shows the
        // user, there is one entry, for look 3. Count limits the images for each look, not the
        // number of looks; zero gives looks without URLs.
        var urls = request
            .AvatarIds.Intersect(looks.OwnFiguresOf(user.Id))
            .Select(look => new Minis.UploadUrl
            {
                AvatarID = look,
                MiniAvatarUploadURLs =
                {
                    images
                        .Of("mini")
                        .Take(request.Count)
                        .Select(image => new Minis.UploadUrlList { MasterID = image.Id, UploadURL = images.Sign(new(user.Id, image, Look: look)) }),
                },
            });
        return Gateway.Answer(new Api.MiniAvatarUploadStartResponse { UploadURLs = { urls } });
    }

    private IResult EndMinis(User user, UploadedMinis uploaded)
    {
        // Flattens the looks into one list, so that a single Accept takes them all or none: two
        // looks with three images each make six slots.
        var minis =
            from look in uploaded.DeployImageHashes
            from image in look.Hashes
            select (new AvatarImageSlot(user.Id, images.Find(image.MasterId, "mini"), Look: look.AvatarId), image.Hash);
        images.Accept(minis, uploaded.Nonce, hashKeys.Keys.MiniAvatar);
        return Done;
    }

    private IResult DeleteMini(User user, DeletedLook look)
    {
        // DeleteMiniAvatar moves rows by way of negative look numbers, so a negative id must not
        // get that far. A look without images is not refused: nothing is deleted, but later looks
        // still move up, as 3 becomes 2 when 2 is deleted.
        if (look.DeletedAvatarID < 0)
            throw new RefusedException(ErrorCode.LookRefused, $"There is no look {look.DeletedAvatarID}.");
        images.DeleteMiniAvatar(user.Id, look.DeletedAvatarID);
        return Done;
    }

    /// <summary>
    /// One nonce serves the whole list. Each hash must be the MD5 of the file's bytes followed by
    /// nonce and key, in lower-case hex, since Accept compares the text exactly.
    /// </summary>
    [CamelCase]
    private sealed record Uploaded<T>(string Nonce, IReadOnlyList<T> Hashes);

    [CamelCase]
    private sealed record StampHash(int StampMasterId, int LayerType, string Hash);

    [CamelCase]
    private sealed record ReactionHash(int ReactionMasterId, string Hash);

    [CamelCase]
    private sealed record WantedMinis(int Count, IReadOnlyList<int> AvatarIds);

    [CamelCase]
    private sealed record UploadedMinis(string Nonce, IReadOnlyList<LookHashes> DeployImageHashes);

    [CamelCase]
    private sealed record LookHashes(int AvatarId, IReadOnlyList<MiniHash> Hashes);

    [CamelCase]
    private sealed record MiniHash(int MasterId, string Hash);

    [CamelCase]
    private sealed record DeletedLook(int DeletedAvatarID);
}
