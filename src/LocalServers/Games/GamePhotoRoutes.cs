using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

/// <summary>
/// The players' photos for a web game. A live's owner sends their own and their guests'; users who may watch that live can fetch them while it lasts.
/// </summary>
internal sealed class GamePhotoRoutes(Lives lives, Guests guests, GameCatalogue games, Uploads uploads, ServerAddress address) : IFeature
{
    /// <summary>The folder of the uploads, followed by the live's id. <see cref="EndedLivesCleanup"/> empties it.</summary>
    public const string Folder = "game-photos/";

    private const string Upload = "v1/avatar/image/upload";
    private const int MaxBytes = 4 << 20;

    public void Map(Routes routes)
    {
        routes.Gateway.MapCall<PhotoUploadRequest>("v1/avatar/image/upload_url/gets", Addresses);
        routes.Gateway.MapPost(Upload + "/{pumloId}", ReceiveAsync).TakesUpTo(MaxBytes);
        routes.SignedIn.MapGet($"storage/{Folder}{{mediaId:int}}/{{name}}", Show);
    }

    private IResult Addresses(User owner, PhotoUploadRequest request)
    {
        // Without duplicates, there are never more addresses than people on stage and kinds of photos.
        var users = request
            .PumloIds.Distinct()
            .Select(user => new JsonObject
            {
                ["pumloId"] = user,
                ["uploadUrls"] = new JsonArray([.. request.ImageTypes.Distinct().Select(type => Address(owner, user, type))]),
            });
        return Gateway.Answer(new JsonObject { ["userUploadUrls"] = new JsonArray([.. users]) });
    }

    private JsonObject Address(User owner, string user, int type) =>
        new()
        {
            ["imageType"] = type,
            ["url"] = $"{address.Http}gateway/api/{Upload}/{user}",
            ["requireUpdate"] = !uploads.Has(PathOf(owner, user, type)),
        };

    private async Task<IResult> ReceiveAsync(string pumloId, HttpContext context)
    {
        var form = await Calls.ReadFormAsync(context);
        if (form.Files["file"] is not { Length: > 0 } file || !int.TryParse(form["imageType"], out var type))
            throw new RefusedException(ErrorCode.NotUnderstood, "This is no photo.");
        var png = new MemoryStream();
        await file.CopyToAsync(png, context.RequestAborted);
        uploads.Put(PathOf(Gateway.CurrentUser(context), pumloId, type), png.ToArray());
        return Gateway.Done();
    }

    private IResult Show(HttpContext context, int mediaId, string name) =>
        uploads.Read($"{Folder}{lives.FindOnAir(mediaId, Gateway.CurrentUser(context)).Id}/{name}") is { } photo
            ? Results.Bytes(photo, "image/png")
            : Results.NotFound();

    private string PathOf(User owner, string user, int type) =>
        lives.OnAirOf(owner) is var live
        && (user == owner.Id || guests.StateOf(live.Id, user) == GuestState.Joined)
        && games.All.Any(game => game.ImageType == type)
            ? $"{Folder}{live.Id}/{user}-{type}.png"
            : throw new RefusedException(ErrorCode.NotFound, "No game in your live shows this photo.");

    [CamelCase]
    private sealed record PhotoUploadRequest(string[] PumloIds, int[] ImageTypes);
}
