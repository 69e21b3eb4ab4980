namespace Tesmira.Avatars;

/// <summary>
/// Bakes what our shaders make of colours, masks, decals and vertex data into plain textures: a base colour and an outline mask for
/// every material of every renderer. The meshes get texture coordinates to match, and lose their vertex colours.
/// </summary>
internal static class AvatarTextureExporter
{
    /// <summary>Texels across half a lock of hair, and for each metre of its height. Hair has no texture: its shader colours it.</summary>
    private static readonly Vector2 HairDensity = new(48, 768);

    /// <summary>All locks share one part of the texture, so it shows a single lock, without shadow.</summary>
    private static readonly Vector2 SharedLockUv = new(0, 0.5f);

    public static async Task ExportAllTexturesAsync(AvatarCopy avatar, CancellationToken cancellationToken)
    {
        var template = await VrmMaterials.LoadAsync("VrmSolid", cancellationToken);
        foreach (var renderer in avatar.Renderers)
        {
            var mesh = renderer.GetMesh()!;
            var vertices = new Dictionary<(int Vertex, int Part, Vector2 Uv), int>();
            var parts = new List<int[]>();
            var materials = new List<Material>();
            foreach (var (corners, source) in mesh.Parts.Zip(renderer.Materials).Where(part => part.First.Length > 0))
            {
                await App.Frame.WaitForBudget(cancellationToken);
                var name = $"{renderer.Owner.Name}_{parts.Count}";
                var (surface, uvs) = await BakeAsync(name, mesh, corners, source, renderer.Overrides, cancellationToken);
                parts.Add([.. corners.Select((vertex, i) => NumberOf((vertex, parts.Count, uvs[i])))]);
                materials.Add(surface.MakeMaterial(template));
                avatar.Surfaces[materials[^1]] = surface;
            }
            var baked = mesh.Pick([.. vertices.Keys.Select(key => key.Vertex)], parts);
            baked.Uvs = [.. vertices.Keys.Select(key => key.Uv)];
            baked.Uvs2 = [];
            baked.Colors = [];
            renderer.SetMesh(baked);
            renderer.SharedMaterials = materials;

            int NumberOf((int, int, Vector2) vertex) => vertices.TryAdd(vertex, vertices.Count) ? vertices.Count - 1 : vertices[vertex];
        }
    }

    /// <summary>Gives the surface, and the new texture coordinates of each corner.</summary>
    private static async Task<(MToon, Vector2[])> BakeAsync(
        string name,
        Mesh mesh,
        int[] corners,
        Material source,
        ShaderValues? overrides,
        CancellationToken cancellationToken
    )
    {
        var scroll = new Vector2(ReadAndClear(source, "_UvAnimScrollXSpeed"), ReadAndClear(source, "_UvAnimScrollYSpeed"));
        source.Set("_RimColor", Color.Black);
        var isHair = source.Has("_Tips");
        var isTransparent = source.Shader.Name.Contains("Transparent") || source.Queue > 2500;
        var textureSize = TextureSizeOf(source) ?? (isHair ? HairDensity : null);
        var layout = await App.Frame.Background(() => new UvLayout(mesh, corners, textureSize), cancellationToken);

        var flat = await App.Frame.Background(layout.Flatten, cancellationToken);
        if (isHair)
            Array.Fill(flat.Uvs2, SharedLockUv);
        var main = Draw(layout.Width, layout.Height, target => DrawFlat(flat, target, source, overrides));
        var hasOutline = source.Has("_OutlineWidth");
        flat.Colors = Array.ConvertAll(flat.Colors, color => hasOutline ? new Color(color.A, color.A, color.A) : Color.Black);
        var mask = Draw(layout.Width / 2, layout.Height / 2, target => DrawFlat(flat, target, Tinted(Color.White), null));
        flat.DestroyNow();
        var uvs = Array.ConvertAll(layout.Texels, texel => texel / new Vector2(layout.Width, layout.Height));
        if (scroll != default && source.GetTexture(CharacterView.MainTex) is { } texture)
        {
            // A texture that scrolls over the mesh is needed whole, with its own coordinates.
            main = Draw(texture.Width, texture.Height, target => App.Graphics.Draw(texture, target, source, 0));
            mask = Draw(2, 2, target => App.Graphics.Draw(null, target, Tinted(hasOutline ? Color.White : Color.Black)));
            main.Repeat = true;
            uvs = Array.ConvertAll(corners, vertex => mesh.Uvs[vertex]);
        }
        main.Name = name;
        mask.Name = name + "_OutlineMask";
        await Task.WhenAll(
            Task.Run(() => Texels.ExtendBorders(main, keepAlpha: isTransparent), cancellationToken),
            Task.Run(() => Texels.ExtendBorders(mask, keepAlpha: false), cancellationToken)
        );
        var surface = new MToon(name, main, mask)
        {
            IsTransparent = isTransparent,
            Scroll = scroll,
            SphereAdd = ExportMatCapTexture(name, source),
            HairColor = isHair ? source.GetColor(CharacterView.BaseHairColor) : null,
            IsCostumeTshirt = source.Shader.Name.EndsWith("Costume Tshirt"),
        };
        return (surface, uvs);
    }

    private static ImageTexture? ExportMatCapTexture(string name, Material source)
    {
        if (!source.HasKeyword("_MATCAP_ON") || !source.Has("_MatCapColor") || source.GetTexture("_MatCapTex") is not { } matCap)
            return null;
        var tinted = Draw(matCap.Width, matCap.Height, target => App.Graphics.Draw(matCap, target, Tinted(source.GetColor("_MatCapColor"))));
        tinted.Name = name + "_SphereAdd";
        return tinted;
    }

    /// <summary>The size of the largest texture that is laid over the mesh, which the ramp of skin tones is not.</summary>
    private static Vector2? TextureSizeOf(Material material) =>
        material
            .Shader.Properties.Where(property => property.Kind == ShaderPropertyKind.Texture && property.Name != "_GradationMap1")
            .Select(property => material.GetTexture(property.Name))
            .OfType<Texture>()
            .MaxBy(texture => texture.Width * texture.Height)
            is { } largest
            ? new Vector2(largest.Width, largest.Height)
            : null;

    /// <summary>Gives the value and sets it to zero.</summary>
    private static float ReadAndClear(Material material, string property)
    {
        var value = material.Has(property) ? material.GetFloat(property) : 0;
        material.Set(property, 0f);
        return value;
    }

    private static Material Tinted(Color color)
    {
        var material = new Material(Shader.Find("Engine/Unlit")!);
        material.Set("_Color", color);
        return material;
    }

    private static void DrawFlat(Mesh flat, RenderTarget target, Material material, ShaderValues? overrides)
    {
        flat.Apply();
        App.Graphics.Bake(flat, target, material, overrides);
    }

    private static ImageTexture Draw(int width, int height, Action<RenderTarget> draw)
    {
        var target = new RenderTarget(width, height);
        var texture = new ImageTexture(width, height);
        try
        {
            draw(target);
            texture.ReadFrom(target, new Rect(0, 0, width, height));
            return texture;
        }
        finally
        {
            target.DestroyNow();
        }
    }
}
