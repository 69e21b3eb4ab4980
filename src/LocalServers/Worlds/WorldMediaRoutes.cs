using System.Text;

namespace Tesmira.LocalServers;

/// <summary>What worlds request besides their static files: a live stream, and the settings of their textures through the API.</summary>
internal sealed class WorldMediaRoutes(GameCatalogue games, ServerOptions options) : IFeature
{
    private const int SegmentSeconds = 2;
    private const int ListedSegments = 6;

    public void Map(Routes routes)
    {
        routes.Open.MapGet("worlds/files/{service}/live/stream.m3u8", Playlist).AllowAnonymous();
        routes.Open.MapGet("worlds/api/v1/app/worlds/{gameId:int}/url_texture", TextureSettings).AllowAnonymous();
    }

    private string? FolderOf(CatalogueGame? world) =>
        world is null ? null : Path.Combine(options.ContentFolder, "master", "files", "worlds", world.ServiceName);

    private IResult TextureSettings(int gameId) =>
        FolderOf(games.Find(gameId)) is { } folder && Path.Combine(folder, "textures", "textures_settings.json") is var file && File.Exists(file)
            ? Results.File(file, "application/json")
            : Results.NotFound();

    /// <summary>An endless playlist that repeats the segments of the world's folder "live". It follows the wall clock, as players do.</summary>
    private IResult Playlist(string service)
    {
        if (
            FolderOf(games.All.FirstOrDefault(game => game.ServiceName == service)) is not { } folder
            || new DirectoryInfo(Path.Combine(folder, "live")) is not { Exists: true } live
            || live.GetFiles("*.ts").Length is not (> 0 and var count)
        )
            return Results.NotFound();
        // Each repetition begins with a discontinuity, and players must be told how many of these are no longer listed.
        var first = DateTimeOffset.UtcNow.ToUnixTimeSeconds() / SegmentSeconds;
        var list = new StringBuilder(
            $"#EXTM3U\n#EXT-X-VERSION:3\n#EXT-X-TARGETDURATION:{SegmentSeconds}\n#EXT-X-MEDIA-SEQUENCE:{first}\n#EXT-X-DISCONTINUITY-SEQUENCE:{(first - 1) / count}\n"
        );
        for (var segment = first; segment < first + ListedSegments; segment++)
            list.Append(segment % count == 0 ? "#EXT-X-DISCONTINUITY\n" : "").Append($"#EXTINF:{SegmentSeconds}.0,\n{segment % count}.ts\n");
        return Results.Text(list.ToString(), "application/vnd.apple.mpegurl");
    }
}
