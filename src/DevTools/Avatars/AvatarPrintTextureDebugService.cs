namespace Tesmira.DevTools;

/// <summary>Renders an avatar in the poses for print, at twice their resolution, and scales the last image down when it is saved.</summary>
public sealed class AvatarPrintTextureDebugService(
    AvatarImageExporterHolder.Factory exporterFactory,
    IAppPumloIdHolder pumloIdHolder,
    AvatarRepository avatarRepository,
    DebugScreenshotService screenshots
)
{
    private const string BundlePath = MyResources.Root + "Parameters/Debug/AvatarPrint/AvatarPrintParameterBundle.asset";
    private const int Oversampling = 2;

    private readonly AssetBundleMemoryUnLoader _unLoader = new();
    private AvatarImageParameterBundle? _parameterBundle;
    private AvatarImageExporterHolder? _exporter;

    public bool IsShotMode => _exporter != null;

    /// <summary>The last image.</summary>
    public ImageTexture? Texture { get; private set; }

    /// <summary>The bundle has each pose twice, once for each body.</summary>
    public int PoseCount => _parameterBundle == null ? 0 : _parameterBundle.Parameters.Count / 2;

    public async Task<bool> LoadAvatarPrintParameterBundle(CancellationToken cancel)
    {
        _parameterBundle = await MyResources.LoadAssetBundleAsync<AvatarImageParameterBundle>(BundlePath, _unLoader, cancel);
        return _parameterBundle != null;
    }

    /// <summary>Shows the user's avatar, or none when the gateway fails.</summary>
    public async Task EnableShotMode(CancellationToken cancel)
    {
        if (IsShotMode)
            return;
        _exporter = exporterFactory.Create();
        _exporter.SetHighResolutionRenderTexture();
        if (await avatarRepository.GetAvatarAsync(pumloIdHolder.PumloId, cancel) is { Ok: true, Result: var look })
            await _exporter.LoadAvatarAsync(look, cancel);
    }

    /// <summary>Loads the look on the clipboard. Anything else there ends the shot mode, and so does a look that cannot be loaded.</summary>
    public async Task UpdateAvatarAsync(CancellationToken cancel)
    {
        try
        {
            if (_exporter != null && LookDebugUI.ReadClipboard() is { } look)
            {
                await _exporter.LoadAvatarAsync(look, cancel);
                return;
            }
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            App.Log.Warning($"The look on the clipboard cannot be worn: {error.Message}");
        }
        DisposeAvatarImageExporter();
        await LoadAvatarPrintParameterBundle(cancel);
    }

    public async Task ShotAvatarPrintTextureAsync(int index, CancellationToken cancel)
    {
        var parameter = _parameterBundle!.GetParameters(_exporter!.Original)[index].Copy();
        parameter.Resolution *= Oversampling;
        var results = await _exporter.ExportAsync(parameter, new AvatarImageExportOptions(), cancel);
        if (Texture != null)
            Texture.Destroy();
        Texture = results[0].Texture;
        UnifiedAssetBundleMemoryUnLoader.Shared.UnloadUnusedAssets();
    }

    /// <returns>The file's path.</returns>
    public async Task<string> SaveAvatarPrintTexture()
    {
        using var collage = new Collage(Texture!.Width / Oversampling, Texture.Height / Oversampling);
        collage.DrawStretched(Texture);
        return await screenshots.SaveAndDestroyAsync(collage.Read());
    }

    public void DisposeAvatarImageExporter()
    {
        if (_exporter == null)
            return;
        _exporter.Owner.Destroy();
        _exporter = null;
        _unLoader.UnloadAll();
    }
}
