using System.Text.Json.Nodes;
using System.Text.Json.Serialization;

namespace Tesmira.LocalServers;

/// <summary>The public record of each user with their picture, and what only the user sees.</summary>
internal sealed class PeopleRoutes(Users users, Portraits portraits, ServerAddress address) : IFeature
{
    private const string Upload = "v1/streamer/image/upload";

    public void Map(Routes routes)
    {
        // Whichever version is asked for, the present one is the best answer.
        routes.Open.MapGet("images/people/{user}/{version}.png", (string user) => Picture(portraits.Find(user))).AllowAnonymous();
        routes.Gateway.MapPost("v1/streamer/image/upload_url/get", () => Gateway.Answer(UploadAddress()));
        routes.Gateway.MapPost(Upload, (Delegate)TakePictureAsync);
        routes.Gateway.MapPost("v1/streamer/owner/get", (HttpContext context) => Gateway.Answer(Owner(Gateway.Asker(context))));
        routes.Gateway.MapCall<SomeUser>("v1/streamer/get", Get);
    }

    private IResult Get(User asker, SomeUser wanted)
    {
        var user = users.Get(wanted.PumloId);
        return Gateway.Answer(
            new JsonObject
            {
                ["enableNotification"] = false,
                ["isFollowed"] = false,
                ["isFollowing"] = false,
                ["streamer"] = Streamer(user),
            }
        );
    }

    private static IResult Picture(byte[]? png) => png is null ? Results.NotFound() : Results.Bytes(png, "image/png");

    private JsonObject UploadAddress() => new() { ["uploadURL"] = $"{address.Http}gateway/api/{Upload}" };

    private async Task<IResult> TakePictureAsync(HttpContext context)
    {
        var form = await Calls.ReadFormAsync(context);
        var png = new MemoryStream();
        if (form.Files["file"] is { } file)
            await file.CopyToAsync(png, context.RequestAborted);
        portraits.Put(Gateway.Asker(context).Id, png.ToArray());
        return Gateway.Done();
    }

    private static JsonObject Owner(User user) =>
        new()
        {
            ["avatarCameraShareUrl"] = "",
            ["followCount"] = 0,
            ["followerCount"] = 0,
            ["iconShotShareUrl"] = 0,
            ["internalType"] = 0,
            ["isRtmpRevealed"] = false,
            ["isUnavailableCollab"] = false,
            ["qrCodeUrl"] = "",
            ["shareUrl"] = "",
            ["streamer"] = Streamer(user),
            ["totalBroadcastStatus"] = new JsonObject { ["achieved"] = false, ["today"] = 0 },
            ["rankInfo"] = new JsonObject
            {
                ["rank"] = "A", // the rank that may have its hands tracked
                ["isAggregating"] = false,
                ["showRankUpMessage"] = false,
                ["rankIconUrl"] = "",
                ["rankFrameImageUrl"] = "",
                ["isEnabled"] = false,
            },
            ["birthDay"] = new JsonObject { ["isBirthday"] = false },
        };

    private static JsonObject Streamer(User user) =>
        new()
        {
            ["description"] = "",
            ["followCount"] = 0,
            ["followerCount"] = 0,
            ["hasAvatarIconUrl"] = true,
            ["iconUrl"] = user.IconUrl,
            ["likes"] = 0,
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

/// <summary>A call about any user, the asker or somebody else.</summary>
internal sealed record SomeUser([property: JsonPropertyName("pumloId")] string PumloId);
