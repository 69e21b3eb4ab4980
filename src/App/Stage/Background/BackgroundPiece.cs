namespace Tesmira.Features;

/// <summary>A background or floor on stage: its object, and the assets that the object needs.</summary>
internal sealed class BackgroundPiece(Part part) : IDisposable
{
    private static readonly NameHash MainTex = "_MainTex";
    private static readonly NameHash MainTexScale = "_MainTex_ST";
    private static readonly NameHash Tint = "_Color";

    private readonly AssetBundleMemoryUnLoader _unLoader = new();
    private readonly List<ShaderValues> _surfaces = [];
    private SceneObject? _object;
    private Texture? _creatorImage;

    public Part Part => part;

    /// <summary>The chosen colour of the few pieces that take one; all others have a texture for each colour.</summary>
    public Color? Color => TakesColor(part) && Engine.Color.TryParse(part.Color1, out var color) ? color : null;

    public ShaderValues? Surface => _surfaces.FirstOrDefault();

    /// <summary>False if its template or its creator's image could not be loaded.</summary>
    public bool IsComplete => _object != null && (_creatorImage == null || !NetworkImageFileCacheService.IsDummy(_creatorImage));

    /// <summary>Whether any colour can be chosen for it.</summary>
    public static bool TakesColor(Part part) =>
        part.Id is Part.ID_Bg0001_Mono0001_Background or Part.ID_Bg9999_PartyParrot_Background or Part.ID_Fl0001_Mono0001_Floor;

    /// <summary>Creates the piece, still hidden. One whose template is missing stays empty.</summary>
    public static async Task<BackgroundPiece> LoadAsync(
        Part part,
        SceneObject parent,
        NetworkImageFileCacheService images,
        IConfiguration configuration,
        CancellationToken cancellationToken
    )
    {
        var piece = new BackgroundPiece(part);
        try
        {
            await piece.CreateAsync(parent, cancellationToken);
            if (part.GetParamUrlValue(AvatarCreatorVariantParam.TypeMainTex, configuration) is not "" and var url)
                piece.ShowCreatorImage(await images.GetTextureAsync(url, cancellationToken));
            cancellationToken.ThrowIfCancellationRequested();
            return piece;
        }
        catch
        {
            piece.Dispose();
            throw;
        }
    }

    public bool Shows(Part other) =>
        (part.Name, part.Texture, part.Color1, part.IsCreator) == (other.Name, other.Texture, other.Color1, other.IsCreator)
        && (!part.IsCreator || Part.IsSameCreatorVariantParams(part, other));

    public void Show()
    {
        if (_object != null)
            _object.Active = true;
    }

    /// <summary>How often the texture repeats; 0 leaves an axis as it is.</summary>
    public void Tile(int x, int y)
    {
        foreach (var surface in _surfaces)
        {
            var scale = surface.GetVector(MainTexScale);
            surface.Set(MainTexScale, scale with { X = x != 0 ? x : scale.X, Y = y != 0 ? y : scale.Y });
        }
    }

    public void Dispose()
    {
        if (_object != null)
        {
            _object.Active = false;
            _object.Destroy();
        }
        _surfaces.ForEach(surface => surface.Destroy());
        if (_creatorImage != null)
            _creatorImage.Destroy();
        _unLoader.Dispose();
    }

    private async Task CreateAsync(SceneObject parent, CancellationToken cancellationToken)
    {
        if (await MyResources.LoadBackground(part.Name, part.Slot, _unLoader, cancellationToken) is not { } template)
            return;
        _object = new SceneObject(part.Name, parent) { Active = false };
        template.Create(_object);
        _object.SetLayerRecursively(LayerValue.BackgroundLayer);
        if (part.Id == Part.ID_Bg9999_PartyParrot_Background && _object.GetBelow<PartyParroter>(inactiveToo: true) == null)
            _object.Add<PartyParroter>();
        foreach (var renderer in _object.GetAllBelow<Renderer>(inactiveToo: true))
        {
            // The plain background is only the colour to which the camera clears.
            renderer.Enabled &= part.Id != Part.ID_Bg0001_Mono0001_Background;
            _surfaces.AddRange(SurfacesOf(renderer));
        }
        // So that other surfaces can show a plain colour too.
        if (_surfaces.Count == 0)
            _surfaces.Add(new ShaderValues());
        foreach (var surface in _surfaces)
        {
            if (Color is { } color)
                surface.Set(Tint, color);
            // The template comes with the texture of the first colour.
            if (part.Texture is not ("" or "0001") && surface.GetTexture(MainTex) is { } preset)
                surface.Set(
                    MainTex,
                    await MyResources.LoadBackgroundTextureAsync(preset.Name, part.Texture, part.Slot, _unLoader, cancellationToken) ?? preset
                );
        }
    }

    private void ShowCreatorImage(ImageTexture image)
    {
        _creatorImage = image;
        image.Repeat = true;
        _surfaces.ForEach(surface => surface.Set(MainTex, image));
        Tile(part.GetParamValue(AvatarCreatorVariantParam.TypeTilingX), part.GetParamValue(AvatarCreatorVariantParam.TypeTilingY));
    }

    /// <summary>The values that change texture and colour of this renderer alone. A sprite has no material of its own and gets overrides.</summary>
    private static IEnumerable<ShaderValues> SurfacesOf(Renderer renderer)
    {
        if (renderer is not SpriteRenderer sprites || sprites.Sprite == null)
            return renderer.Materials;
        renderer.Overrides = new ShaderValues();
        renderer.Overrides.Set(MainTex, sprites.Sprite.Texture);
        renderer.Overrides.Set(MainTexScale, new Vector4(1, 1, 0, 0));
        return [renderer.Overrides];
    }
}
