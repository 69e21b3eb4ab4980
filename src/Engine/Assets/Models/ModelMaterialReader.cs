namespace Engine;

/// <summary>Reads a model's materials and textures: plain surfaces with a colour and a texture. More needs a material file of our own.</summary>
internal sealed class ModelMaterialReader(Model model)
{
    private const string ShaderName = "Engine/Toon";

    public Material Make(ModelMaterial source)
    {
        var material = new Material(Shader.Find(ShaderName)!) { Name = source.Name ?? "Material" };
        if (source.PbrMetallicRoughness is not { } surface)
            return material;
        if (surface.BaseColorFactor is { Length: 4 } color)
            material.Set("_Color", new Color(ToSrgb(color[0]), ToSrgb(color[1]), ToSrgb(color[2]), color[3]));
        if (surface.BaseColorTexture is { } texture)
            material.Set("_MainTex", model.TextureAt(texture.Index));
        return material;
    }

    public Texture ReadTexture(int index)
    {
        var source = model.Json.Textures[index];
        var image = model.Json.Images.At(source.Source ?? -1, "image");
        var sampler = source.Sampler is { } samplerIndex ? model.Json.Samplers.At(samplerIndex, "sampler") : new ModelSampler();
        var texture = ImageTexture.Decode(model.Buffers.View(image.BufferView ?? -1).Span);
        texture.Name = model.NameOf(source) ?? $"Texture{index}";
        texture.Repeat = (sampler.WrapS ?? ModelSampler.Repeat) != ModelSampler.Clamp;
        texture.Smooth = sampler.MagFilter != ModelSampler.Nearest;
        return texture;
    }

    /// <summary>Converts a colour factor, which is linear in model files, to the sRGB value that everything else uses.</summary>
    public static float ToSrgb(float linear) => linear <= 0.0031308f ? linear * 12.92f : 1.055f * MathF.Pow(linear, 1 / 2.4f) - 0.055f;

    /// <summary>The reverse of <see cref="ToSrgb"/>.</summary>
    public static float ToLinear(float srgb) => srgb <= 0.04045f ? srgb / 12.92f : MathF.Pow((srgb + 0.055f) / 1.055f, 2.4f);
}
