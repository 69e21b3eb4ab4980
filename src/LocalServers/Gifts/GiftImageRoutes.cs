/*
 * Lets a live's owner have a caption painted and stored as a PNG, and serves the images that
 * belong to a gift. Creating goes through the gateway, while both image routes admit anonymous
 * callers. The sender's icon is not stored here: its route redirects to the icon the user has now.
 */
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

/// <summary>The images that belong to one gift: its caption and its sender's icon.</summary>
[Schema("gifts-2", "CREATE TABLE captions (id INTEGER PRIMARY KEY, prefix TEXT NOT NULL, png BLOB NOT NULL) STRICT")]
internal sealed class GiftImageRoutes(Database database, CaptionPainter painter, ReceivedGifts gifts, Users users, Lives lives) : IFeature
{
    public void Map(Routes routes)
    {
        routes.Gateway.MapCall<CaptionPost>("v1/image/caption/create", CreateAsync);
        routes.Open.MapGet("images/api/v1/caption/{prefix}/{id:int}", (string prefix, int id) => Picture(FindCaption(prefix, id))).AllowAnonymous();
        routes
            .Open.MapGet(
                "images/api/v1/image/gift-profile/{mediaId:int}/{number:int}/512",
                (int mediaId, int number) =>
                    gifts.Find(mediaId, number) is { } gift ? Results.Redirect(users.Get(gift.Sender).IconUrl) : Results.NotFound()
            )
            .AllowAnonymous();
    }

    private static IResult Picture(byte[]? png) => png is null ? Results.NotFound() : Results.Bytes(png, "image/png");

    /// <summary>
    /// The id alone is unique, but the prefix has to match as well. Otherwise the result is null,
    /// which Picture turns into a 404.
    /// </summary>
    private byte[]? FindCaption(string prefix, int id) =>
        database.Read(connection =>
            connection.Select("SELECT png FROM captions WHERE id = ?1 AND prefix = ?2", row => (byte[])row[0], id, prefix).FirstOrDefault()
        );

    private async Task<IResult> CreateAsync(HttpContext context, User owner, CaptionPost post)
    {
        var prefix = post.Caption.Prefix;
        // The prefix "12_3" belongs to live 12, and one without a leading number counts as live 0.
        // The result is unused: the call is there for its check, ahead of painting and storing.
        lives.FindOwn(int.TryParse(prefix.Split('_')[0], out var mediaId) ? mediaId : 0, owner.Id);
        var png = await painter.PaintAsync(owner, post.Caption, context.RequestAborted);
        // Painting may wait for the user's turn, so it is finished before the write begins. The
        // insert returns one row, whose id the image route expects.
        var id = database.Write(connection =>
            connection.Select("INSERT INTO captions (prefix, png) VALUES (?1, ?2) RETURNING id", row => row.GetInt32(0), prefix, png)[0]
        );
        return Gateway.Answer(new JsonObject { ["caption"] = new JsonObject { ["id"] = id } });
    }

    [CamelCase]
    private sealed record CaptionPost(Caption Caption);
}
