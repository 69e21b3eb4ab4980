/*
 * Answers the gateway's calls about the catalogue and about saved looks. Map binds each path to
 * its handler; the handlers leave rules and storage to Looks and wrap what comes back as JSON.
 * They act on the looks of the current user, except Get, which shows the look of whichever user
 * the request names. A refusal travels as a RefusedException, so a handler that reaches its answer
 * has done its work.
 */
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;

namespace Tesmira.LocalServers;

/// <summary>The catalogue of items, and the looks that users save.</summary>
internal sealed class ClosetRoutes(Looks looks, Catalogue catalogue, CreatorItems creatorItems) : IFeature
{
    /// <summary>The largest request in bytes: as many looks as a user can have, each with as many items as it can hold.</summary>
    private const int MaxLooksBytes = 8 << 20;

    public void Map(Routes routes)
    {
        // The copy constructor clones the shared catalogue before the creator items are added.
        // Adding them to catalogue.Master itself would make it grow with each request. They are
        // read anew each time, so a new item shows up at once.
        routes.Gateway.MapGet(
            "v2/avatar/master",
            () => Gateway.Answer(new Api.AvatarMasterResponse(catalogue.Master) { Creators = { creatorItems.All() } })
        );
        routes.Gateway.MapCall<UserRequest>("v1/avatar/get", Get);
        routes.Gateway.MapPost("v1/avatar/list", (HttpContext context) => List(Gateway.CurrentUser(context)));
        routes.Gateway.MapCall<LookRequest>("v1/avatar/select", Select);
        routes.Gateway.MapCall<OneLook>("v1/avatar/update", Update);
        routes.Gateway.MapCall<AllLooks>("v1/avatar/update/multi", Replace).TakesUpTo(MaxLooksBytes);
        routes.Gateway.MapCall<LookRequest>("v1/avatar/delete", Delete);
    }

    private IResult Get(User currentUser, UserRequest user)
    {
        // A saved look wins over a sample user's. The node must not have a parent yet, since a
        // JsonNode can be put into one object only.
        var look =
            looks.Current(user.PumloId)
            ?? SampleUsers.LookOf(user.PumloId, catalogue)
            ?? throw new RefusedException(ErrorCode.NoLook, "This user has no look.");
        return Gateway.Answer(new JsonObject { ["pumloId"] = user.PumloId, ["avatar"] = look });
    }

    private IResult List(User currentUser)
    {
        var (all, current) = looks.Of(currentUser.Id);
        return Gateway.Answer(
            new JsonObject
            {
                ["pumloId"] = currentUser.Id,
                ["currentId"] = current,
                ["avatars"] = all,
                ["items"] = looks.ItemsOf(currentUser.Id),
            }
        );
    }

    private IResult Select(User currentUser, LookRequest look)
    {
        looks.Select(currentUser.Id, look.AvatarId);
        return Gateway.Done();
    }

    private IResult Update(User currentUser, OneLook look)
    {
        looks.Save(currentUser.Id, look.Avatar);
        return Gateway.Answer(new JsonObject { ["pumloId"] = currentUser.Id, ["avatar"] = look.Avatar.ToJson() });
    }

    private IResult Replace(User currentUser, AllLooks all)
    {
        looks.Replace(currentUser.Id, all.Avatars, all.SelectAvatarId, all.Changes);
        // Read back instead of echoing the request: merging with the stored looks can change the
        // order, the ids and the index of the selected look.
        var (saved, current) = looks.Of(currentUser.Id);
        return Gateway.Answer(new JsonObject { ["avatars"] = saved, ["currentId"] = current });
    }

    private IResult Delete(User currentUser, LookRequest look)
    {
        looks.Delete(currentUser.Id, look.AvatarId);
        return Gateway.Done();
    }

    private sealed record LookRequest([property: JsonPropertyName("avatarId")] int AvatarId);

    private sealed record OneLook(Look Avatar);

    /// <summary>
    /// Without Changes, Avatars replaces the whole list; with it, only the looks whose keys it
    /// names.
    /// </summary>
    private sealed record AllLooks(
        IReadOnlyList<Look> Avatars,
        [property: JsonPropertyName("selectAvatarId")] int SelectAvatarId,
        LookChanges? Changes = null
    );
}
