/*
 * Answers the client's calls about people: profiles, pictures, follows and blocks. The handlers
 * find the users, pass changes on to the classes that store them, and build the JSON. Streamer
 * builds the public record, which Owner, Get and BlockList embed. Calls that change a follow or a
 * profile end in Get, so the client receives the state after its change. For an unknown target,
 * users.Get throws before a follow or block is changed.
 */
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;

namespace Tesmira.LocalServers;

/// <summary>The public record of each user with their picture, and what only the user sees.</summary>
internal sealed class PeopleRoutes(
    Users users,
    Profiles profiles,
    Follows follows,
    Database database,
    Portraits portraits,
    Lives lives,
    ServerAddress address,
    Developers developers
) : IFeature
{
    /// <summary>
    /// Shared by the route and the address that UploadAddress hands out, so that the two can't
    /// drift apart.
    /// </summary>
    private const string Upload = "v1/streamer/image/upload";

    public void Map(Routes routes)
    {
        // The version only gives each new picture a new address. Old addresses show the current picture too.
        routes.Open.MapGet("images/people/{user}/{version}.png", (string user) => Picture(portraits.Find(user))).AllowAnonymous();
        routes.Gateway.MapPost("v1/streamer/image/upload_url/get", () => Gateway.Answer(UploadAddress()));
        routes.Gateway.MapPost(Upload, (Delegate)ReceivePictureAsync).TakesUpTo(Portraits.MaxBytes);
        routes.Gateway.MapPost("v1/streamer/owner/get", (HttpContext context) => Gateway.Answer(Owner(Gateway.CurrentUser(context))));
        routes.Gateway.MapCall<UserRequest>("v1/streamer/get", Get);
        routes.Gateway.MapCall<Target>("v1/streamer/block", (currentUser, target) => Block(currentUser, target, isBlocked: true));
        routes.Gateway.MapCall<Target>("v1/streamer/unblock", (currentUser, target) => Block(currentUser, target, isBlocked: false));
        routes.Gateway.MapPost("v1/streamer/block/list", (HttpContext context) => BlockList(Gateway.CurrentUser(context)));
        routes.Gateway.MapCall<Target>("v1/streamer/follow", (currentUser, target) => ChangeFollow(currentUser, target, follows.Follow));
        routes.Gateway.MapCall<Target>("v1/streamer/unfollow", (currentUser, target) => ChangeFollow(currentUser, target, follows.Unfollow));
        routes.Gateway.MapCall<Profile>("v1/streamer/profile/update", Update);
    }

    /// <summary>
    /// Blocking also ends follows in both directions, through the trigger that Follows puts on the
    /// blocks table. Unblocking doesn't bring them back.
    /// </summary>
    private IResult Block(User currentUser, Target target, bool isBlocked)
    {
        profiles.SetBlocked(currentUser, users.Get(target.TargetPumloId), isBlocked);
        return Gateway.Done();
    }

    private IResult ChangeFollow(User currentUser, Target target, Action<User, User> change)
    {
        change(currentUser, users.Get(target.TargetPumloId));
        return Get(currentUser, new UserRequest(target.TargetPumloId));
    }

    /// <summary>Responds with all blocked users on a single page.</summary>
    private IResult BlockList(User currentUser)
    {
        var blocked = new JsonArray([.. profiles.BlockedBy(currentUser.Id).Select(id => Streamer(users.Get(id)))]);
        return Gateway.Answer(
            new JsonObject
            {
                ["pagination"] = new JsonObject
                {
                    ["current"] = 1,
                    ["next"] = 0,
                    ["currentItems"] = blocked.Count,
                },
                ["streamers"] = blocked,
            }
        );
    }

    /// <summary>Changes the fields that the request contains.</summary>
    private IResult Update(User currentUser, Profile profile)
    {
        // Rename and Describe call Write themselves, so this relies on writes that can be nested.
        // A field missing from the request is null and is skipped, but an empty one is not: an
        // empty description is stored, while an empty name is refused.
        database.Write(_ =>
        {
            if (profile.Nickname is { } name)
                users.Rename(currentUser.Id, name);
            if (profile.Description is { } description)
                profiles.Describe(currentUser.Id, description);
        });
        return Get(currentUser, new UserRequest(currentUser.Id));
    }

    /// <summary>
    /// The two flags look in opposite directions: isFollowed says whether the requested user
    /// follows the current one, isFollowing whether the current one follows the requested. If A
    /// follows B and asks about B, isFollowing is true, and isFollowed is false unless B follows
    /// back.
    /// </summary>
    private IResult Get(User currentUser, UserRequest request)
    {
        var user = users.Get(request.PumloId);
        return Gateway.Answer(
            new JsonObject
            {
                ["enableNotification"] = false,
                ["isFollowed"] = follows.FollowedBy(user.Id).Contains(currentUser.Id),
                ["isFollowing"] = follows.FollowedBy(currentUser.Id).Contains(user.Id),
                ["streamer"] = Streamer(user),
            }
        );
    }

    private static IResult Picture(byte[]? png) => png is null ? Results.NotFound() : Results.Bytes(png, "image/png");

    private JsonObject UploadAddress() => new() { ["uploadURL"] = $"{address.Http}gateway/api/{Upload}" };

    /// <summary>
    /// A form without a file leaves an empty array, which Portraits.Put refuses because it is no
    /// PNG. The route limits the size of the request, while Put checks the format and that each
    /// side has at most 1024 pixels.
    /// </summary>
    private async Task<IResult> ReceivePictureAsync(HttpContext context)
    {
        var form = await Calls.ReadFormAsync(context);
        var png = new MemoryStream();
        if (form.Files["file"] is { } file)
            await file.CopyToAsync(png, context.RequestAborted);
        portraits.Put(Gateway.CurrentUser(context).Id, png.ToArray());
        return Gateway.Done();
    }

    /// <summary>
    /// Meant for the user themselves, as it also tells whether they are a developer: internalType
    /// is 2 if the developers' file lists them, otherwise 0. That file is read again at each call,
    /// so a newly added user needs no restart.
    /// </summary>
    private JsonObject Owner(User user) =>
        new()
        {
            ["avatarCameraShareUrl"] = "",
            ["followCount"] = follows.FollowedBy(user.Id).Count,
            ["followerCount"] = follows.FollowersOf(user.Id).Count,
            ["iconShotShareUrl"] = 0,
            ["internalType"] = developers.Include(user) ? 2 : 0,
            ["isRtmpRevealed"] = true,
            ["isUnavailableCollab"] = false,
            ["qrCodeUrl"] = "",
            ["shareUrl"] = "",
            ["streamer"] = Streamer(user),
            ["totalBroadcastStatus"] = new JsonObject { ["achieved"] = false, ["today"] = lives.DayOf(user.Id) },
            ["rankInfo"] = new JsonObject
            {
                ["rank"] = "A", // the rank that hand tracking needs
                ["isAggregating"] = false,
                ["showRankUpMessage"] = false,
                ["rankIconUrl"] = "",
                ["rankFrameImageUrl"] = "",
                ["isEnabled"] = false,
            },
            ["birthDay"] = new JsonObject { ["isBirthday"] = false },
        };

    [CamelCase]
    private sealed record Target(string TargetPumloId);

    [CamelCase]
    private sealed record Profile(string? Nickname = null, string? Description = null);

    /// <summary>
    /// The icon address is filled even for a user without a picture of their own: Users then takes
    /// the face of their first look, so hasAvatarIconUrl can stay true. Both profileId and pumloId
    /// carry the user's id, which clients send back to name this user in other calls.
    /// </summary>
    private JsonObject Streamer(User user) =>
        new()
        {
            ["description"] = profiles.DescriptionOf(user.Id),
            ["followCount"] = follows.FollowedBy(user.Id).Count,
            ["followerCount"] = follows.FollowersOf(user.Id).Count,
            ["hasAvatarIconUrl"] = true,
            ["iconUrl"] = user.IconUrl,
            ["likes"] = lives.LikesOf(user.Id),
            ["nickname"] = user.Name,
            ["official"] = 0,
            ["profileId"] = user.Id,
            ["region"] = "",
            ["snsProps"] = new JsonObject
            {
                ["sns_facebook_url"] = "",
                ["sns_twitter_url"] = "",
                ["sns_youtube_url"] = "",
            },
            ["visibleSnsTwitterUrl"] = false,
            ["pumloId"] = user.Id,
        };
}

/// <summary>A request about any user, the current one or somebody else.</summary>
internal sealed record UserRequest([property: JsonPropertyName("pumloId")] string PumloId);
