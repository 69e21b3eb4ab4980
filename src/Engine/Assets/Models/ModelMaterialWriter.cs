/*
 * Adds materials, and the textures, images and samplers they need, to the JSON of a model.
 * Describe returns the index of a material and adds it at first sight, after the textures of its
 * shader. The public lists grow in step with the JSON lists, so an item's position here is its
 * index in the file. This holds as long as nothing else adds to those JSON lists.
 */
namespace Engine;

/// <summary>Describes materials as plain surfaces, and all the textures that they use.</summary>
internal sealed class ModelMaterialWriter(ModelJson json, ModelPacker packer)
{
    private static readonly NameHash ColorProperty = "_Color";
    private static readonly NameHash TextureProperty = "_MainTex";
    /// <summary>
    /// The first queue written as MASK: 2449 still gives OPAQUE.
    /// </summary>
    private const int CutOutQueue = 2450;

    public List<Material> Materials { get; } = [];
    public List<Texture> Textures { get; } = [];

    public int[] Describe(IReadOnlyList<Material> materials) => [.. materials.Select(Describe)];

    private int Describe(Material material)
    {
        var known = Materials.IndexOf(material);
        if (known >= 0)
            return known;
        // Takes in textures under any property, not just the main one, so that Textures holds them
        // all although the JSON material refers to the main one alone.
        foreach (var property in material.Shader.Properties.Where(property => property.Kind == ShaderPropertyKind.Texture))
            if (material.GetTexture(property.Name) is { } texture)
                Describe(texture);

        // White leaves the texture's colours unchanged when the shader has no colour.
        var color = material.Has(ColorProperty) ? material.GetColor(ColorProperty) : Color.White;
        Materials.Add(material);
        // The queue is tested from the highest limit down, as a blended queue would also pass the
        // test for MASK. Describing the main texture in here touches no material list, so the
        // index returned below stays right.
        json.Materials.Add(
            new ModelMaterial
            {
                Name = material.Name,
                AlphaMode = material.Queue switch
                {
                    >= DrawList.FirstBlendedQueue => "BLEND",
                    >= CutOutQueue => "MASK",
                    _ => "OPAQUE",
                },
                PbrMetallicRoughness = new ModelSurface
                {
                    BaseColorFactor =
                    [
                        ModelMaterialReader.ToLinear(color.R),
                        ModelMaterialReader.ToLinear(color.G),
                        ModelMaterialReader.ToLinear(color.B),
                        color.A,
                    ],
                    BaseColorTexture = material.GetTexture(TextureProperty) is { } main ? new ModelTextureUse { Index = Describe(main) } : null,
                    // Without this factor, the format treats a material as metal.
                    MetallicFactor = 0,
                },
            }
        );
        return Materials.Count - 1;
    }

    /// <summary>
    /// Gives each new texture its own image and sampler, and returns its index.
    /// </summary>
    private int Describe(Texture texture)
    {
        var known = Textures.IndexOf(texture);
        if (known >= 0)
            return known;
        // What is not an image must be a render target, or the cast throws; its content is copied
        // so that it can be encoded.
        var image = texture as ImageTexture ?? ImageTexture.CopyOf((RenderTarget)texture);
        // Remembers the given texture rather than the copy, so that the same render target is
        // found again.
        Textures.Add(texture);
        json.Images.Add(
            new ModelImage
            {
                Name = texture.Name,
                MimeType = "image/png",
                BufferView = packer.Add(() => image.Encode(ImageFormat.Png)),
            }
        );
        json.Samplers.Add(
            new ModelSampler
            {
                MagFilter = texture.Smooth ? ModelSampler.Linear : ModelSampler.Nearest,
                WrapS = texture.Repeat ? ModelSampler.Repeat : ModelSampler.Clamp,
                WrapT = texture.Repeat ? ModelSampler.Repeat : ModelSampler.Clamp,
            }
        );
        // The image and the sampler were added just before, so they are the last in their lists.
        json.Textures.Add(
            new ModelTexture
            {
                Name = texture.Name,
                Source = json.Images.Count - 1,
                Sampler = json.Samplers.Count - 1,
            }
        );
        return Textures.Count - 1;
    }
}
