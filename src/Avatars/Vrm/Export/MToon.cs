namespace Tesmira.Avatars;

/// <summary>A surface as the toon shader of VRM files draws it. Light and shadow are baked, so all that differs is textures and blending.</summary>
internal sealed record MToon(string Name, ImageTexture Main, ImageTexture OutlineWidth)
{
    public const string ShaderName = "VRM/MToon";
    public const string UnlitExtension = "KHR_materials_unlit";

    public bool IsTransparent { get; init; }
    public ImageTexture? SphereAdd { get; init; }

    /// <summary>How far its texture moves in a second.</summary>
    public Vector2 Scroll { get; init; }

    /// <summary>The colour of the hair that it was baked from, or null.</summary>
    public Color? HairColor { get; init; }

    /// <summary>True for shirts with the user's own picture, which keeps its full size.</summary>
    public bool IsCostumeTshirt { get; init; }

    private int Queue => IsTransparent ? 3000 : 2000;

    /// <summary>The material that brings its textures into the model file.</summary>
    public Material MakeMaterial(Material template)
    {
        var material = template.Copy();
        material.Name = Name;
        material.Queue = Queue;
        material.Set("_MainTex", Main);
        material.Set("_OutlineWidthTexture", OutlineWidth);
        material.Set("_SphereAdd", SphereAdd);
        return material;
    }

    public VrmMaterial Describe(Func<Texture, int> indexOf)
    {
        var textures = new Dictionary<string, int>
        {
            ["_MainTex"] = indexOf(Main),
            ["_ShadeTexture"] = indexOf(Main),
            ["_OutlineWidthTexture"] = indexOf(OutlineWidth),
        };
        if (SphereAdd != null)
            textures["_SphereAdd"] = indexOf(SphereAdd);
        var vectors = textures.Keys.ToDictionary(texture => texture, float[] (_) => [0, 0, 1, 1]);
        vectors["_Color"] = vectors["_ShadeColor"] = [1, 1, 1, 1];
        vectors["_EmissionColor"] = vectors["_RimColor"] = [0, 0, 0, 1];
        vectors["_OutlineColor"] = [0.2f, 0.2f, 0.2f, 1];
        var keywords = new Dictionary<string, bool> { ["MTOON_OUTLINE_WIDTH_SCREEN"] = true, ["MTOON_OUTLINE_COLOR_FIXED"] = true };
        if (IsTransparent)
            keywords["_ALPHABLEND_ON"] = true;
        return new VrmMaterial
        {
            Name = Name,
            Shader = ShaderName,
            RenderQueue = Queue,
            FloatProperties = new Dictionary<string, float>
            {
                ["_BlendMode"] = IsTransparent ? 2 : 0,
                // Blend factors are numbers in the format: 0 is zero, 1 is one, 5 the source's alpha, and 10 one minus that.
                ["_SrcBlend"] = IsTransparent ? 5 : 1,
                ["_DstBlend"] = IsTransparent ? 10 : 0,
                ["_ZWrite"] = IsTransparent ? 0 : 1,
                // Clothes are open shells, whose inside is visible.
                ["_CullMode"] = 0,
                // Front faces are left out: an outline is the back of a slightly larger shell.
                ["_OutlineCullMode"] = 1,
                ["_OutlineWidthMode"] = 2,
                ["_OutlineWidth"] = 0.25f,
                ["_OutlineScaledMaxDistance"] = 1,
                ["_OutlineColorMode"] = 0,
                ["_ShadeShift"] = 0,
                ["_ShadeToony"] = 0.9f,
                ["_IndirectLightIntensity"] = 0.1f,
                ["_UvAnimScrollX"] = Scroll.X,
                ["_UvAnimScrollY"] = Scroll.Y,
            },
            VectorProperties = vectors,
            TextureProperties = textures,
            KeywordMap = keywords,
            TagMap = new Dictionary<string, string> { ["RenderType"] = IsTransparent ? "Transparent" : "Opaque" },
        };
    }
}
