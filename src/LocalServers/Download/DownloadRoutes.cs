using Microsoft.Extensions.FileProviders;

namespace Tesmira.LocalServers;

/// <summary>Serves asset bundles, and the plain files at the other addresses in the configuration.</summary>
internal sealed class DownloadRoutes(ServerOptions options, ServerAddress address) : IFeature
{
    public void Map(Routes routes) =>
        routes.Gateway.MapGet("v2/asset_bundle/url_list", () => Gateway.Answer(ListAddress(Path.Combine(options.ContentFolder, "bundles"))));

    public static void ServeFiles(WebApplication app, string contentFolder)
    {
        Serve(app, Path.Combine(contentFolder, "bundles"), "/bundles");
        // Older bundles, for programs that read the list before the content was rebuilt.
        Serve(app, Path.Combine(contentFolder, "replaced-bundles"), "/bundles");
        app.Use(ServeResized);
        // Production and development have the same files under different names.
        foreach (var requestPath in new[] { "/origin", "/tesmira-assets", "/pumlo-lab-public-origin", "/pumlo-lab-assets", "/images" })
            Serve(app, Path.Combine(contentFolder, "master", "files"), requestPath);
        Serve(app, Path.Combine(contentFolder, "master", "files", "notice"), "/notice");
        foreach (var requestPath in new[] { "/worlds/files", "/worlds/cdn" })
            Serve(app, Path.Combine(contentFolder, "master", "files", "worlds"), requestPath);
        // For the pages in worlds, on machines that lack a Japanese font.
        Serve(app, Path.Combine(contentFolder, "built-in", "Fonts"), "/worlds/fonts");
    }

    /// <summary>The newest list; content that was built again has another version and so another address.</summary>
    private Api.AssetBundleUrlListResponse ListAddress(string bundles)
    {
        var reply = new Api.AssetBundleUrlListResponse();
        var versions = new DirectoryInfo(Path.Combine(bundles, "main_assets", "Android"));
        if (versions.Exists && versions.EnumerateDirectories().MaxBy(version => version.LastWriteTimeUtc) is { } newest)
            reply.ListUrls.Add($"{address.Http}bundles/main_assets/Android/{newest.Name}/main_assets.json");
        return reply;
    }

    /// <summary>A picture's address may end with a size. It is ignored here, and the picture is sent in its full size.</summary>
    private static Task ServeResized(HttpContext context, RequestDelegate next)
    {
        var path = context.Request.Path.Value!;
        var end = path.LastIndexOf('/');
        if (path.StartsWith("/images/") && !path.StartsWith("/images/api/") && int.TryParse(path[(end + 1)..], out _))
            context.Request.Path = path[..end];
        return next(context);
    }

    private static void Serve(WebApplication app, string folder, string requestPath)
    {
        Directory.CreateDirectory(folder);
        app.UseStaticFiles(
            new StaticFileOptions
            {
                FileProvider = new PhysicalFileProvider(folder),
                RequestPath = requestPath,
                ServeUnknownFileTypes = true,
            }
        );
    }
}
