namespace Tesmira.Features;

/// <summary>Gives the VRM file of a look: from the storage when the look is named "…-vrm", else made on the spot.</summary>
public sealed class VrmAvatarRepository(AdhocVrmExportService exportService, DebugVrmConfig debugVrmConfig, IHttpClient httpClient)
{
    private const string Extension = ".vrm";

    /// <summary>For files that can be made again.</summary>
    internal static string CacheFolder => Path.Combine(AppHost.Current.DataFolder, "cache");

    /// <summary>The options for every file that is exported here.</summary>
    public ExportOption ExportOption { get; } = ExportOption.SpecifyForCluster;

    public async Task<APIResponse<VrmAvatarInfo>> FindVrmAsync(string pumloId, AvatarPartsWithInfo parts, CancellationToken cancellationToken)
    {
        var worn = parts.Parts ?? [];
        if ((parts.IsSpecialVrmAvatar || debugVrmConfig.EnableVrmCache) && HasPathTraversal(pumloId))
            return new(
                ErrorHandler.MakePumloError(
                    ClientErrorCode.FileRead,
                    Localizer.GetString(Label.ServerErrorNetworkDataError),
                    "This is no user id.",
                    ShowType.CodeAndMessage
                )
            );
        if (parts.IsSpecialVrmAvatar)
        {
            var address = $"{ConfigurationCdn.TesmiraPublicUrlPrefix}app_image/vrm/{Uri.EscapeDataString(pumloId)}/{parts.Id}{Extension}";
            return (await httpClient.GetBinaryAsync(address, null, cancellationToken)).Select(InfoOf);
        }
        var cache = debugVrmConfig.EnableVrmCache ? Path.Combine(CacheFolder, pumloId + Extension) : null;
        if (cache != null && TryRead(cache) is { } cachedFile)
            return new(InfoOf(cachedFile));
        var export = await exportService.ExportAsync(pumloId, worn, ExportOption, cancellationToken);
        if (cache != null && export.Data is { } file)
        {
            cancellationToken.ThrowIfCancellationRequested();
            Directory.CreateDirectory(CacheFolder);
            File.WriteAllBytes(cache, file);
        }
        return new(export);

        VrmAvatarInfo InfoOf(byte[] data) => new(pumloId, ClosetUtil.GetOriginalFromParts(worn), data);
    }

    public void ClearCache()
    {
        try
        {
            foreach (var file in Directory.GetFiles(CacheFolder, "*" + Extension))
                File.Delete(file);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // Cached files that can't be deleted do no harm.
        }
    }

    /// <summary>Whether the id would lead out of the cache folder. Ids of other users come over the network, so they aren't trusted.</summary>
    private static bool HasPathTraversal(string pumloId) => pumloId is "." or ".." || pumloId.AsSpan().ContainsAny("/\\:\0");

    private static byte[]? TryRead(string file)
    {
        try
        {
            return File.ReadAllBytes(file);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return null;
        }
    }
}
