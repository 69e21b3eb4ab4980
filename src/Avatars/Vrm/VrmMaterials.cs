/*
 * Replaces the materials of a loaded model with filled copies of two base materials, one solid and
 * one blended. Values come from the VRM description first, then mostly from the file's own JSON or
 * the material already read. One index ties together model.Materials, the VRM MaterialProperties
 * and the JSON's "materials", so all three must keep the same order.
 */
using System.Text.Json.Nodes;
using Tesmira.Core;

namespace Tesmira.Avatars;

/// <summary>Gives a VRM model surfaces that look like those of our own characters.</summary>
internal sealed class VrmMaterials(ModelFile model, VrmFile vrm)
{
    /// <summary>Materials with a higher render queue are blended.</summary>
    private const int MaxSolidQueue = 2500;

    public async Task ApplyAsync(CancellationToken cancellationToken)
    {
        var solid = await LoadAsync("VrmSolid", cancellationToken);
        var blended = await LoadAsync("VrmBlended", cancellationToken);
        // Each material gets one copy, so renderers that shared a material share its replacement.
        var replacements = model
            .Materials.Select((material, index) => (material, Made: Make(index, solid, blended)))
            .ToDictionary(pair => pair.material, pair => pair.Made);
        // Inactive renderers count too, because the factory runs this before it activates the
        // model's root. Materials that are not the model's own stay as they are.
        foreach (var renderer in model.Root.GetAllBelow<Renderer>(inactiveToo: true))
            renderer.Materials = [.. renderer.SharedMaterials.Select(material => replacements.GetValueOrDefault(material, material))];
    }

    internal static async Task<Material> LoadAsync(string name, CancellationToken cancellationToken) =>
        await MyResources.LoadMaterialAsync("Avatar/" + name, MyResources.FixedUnLoader, cancellationToken)
        ?? throw new InvalidOperationException($"The material '{name}' is missing.");

    /// <summary>The factor is linear in the file.</summary>
    private static Color EmissionOf(JsonNode? surface) =>
        surface?["emissiveFactor"]?.AsArray().Select(channel => MathF.Pow((float)channel!, 1 / 2.2f)).ToArray() is [var r, var g, var b]
            ? new Color(r, g, b)
            : Color.Black;

    private Material Make(int index, Material solid, Material blended)
    {
        var plain = model.Materials[index];
        // A missing entry becomes an empty description, so the fallbacks below apply.
        var source = vrm.MaterialProperties.ElementAtOrDefault(index) ?? new VrmMaterial();
        var surface = model.Json["materials"]?[index];
        var mode = (string?)surface?["alphaMode"];
        // A render queue from the description decides first: 3000 is blended, and 2000 is solid
        // even when the mode is "BLEND". The alpha mode counts only when the queue is missing or
        // negative.
        var isBlended = source.RenderQueue > MaxSolidQueue || (source.RenderQueue is null or < 0 && mode == "BLEND");
        var material = (isBlended ? blended : solid).Copy();
        material.Name = plain.Name;
        // A material that is blended only by its alpha mode has no usable queue, so none is set.
        if (isBlended && source.RenderQueue is { } queue and > MaxSolidQueue)
            material.Queue = queue;
        material.Set("_MainTex", TextureOf("_MainTex") ?? plain.GetTexture("_MainTex"));
        material.Set("_Color", ColorOf("_Color") ?? plain.GetColor("_Color"));
        if (ColorOf("_ShadeColor") is { } shade)
            material.Set("_ShadeColor", shade);
        // Only masked surfaces get a cutoff: the description's value, else the file's alphaCutoff,
        // else 0.5, which is glTF's default.
        if (mode == "MASK")
            material.Set("_Cutoff", source.FloatProperties.GetValueOrDefault("_Cutoff", (float?)surface?["alphaCutoff"] ?? 0.5f));
        // A property that the description lacks is set to 0.
        foreach (var property in (string[])["_OutlineWidthMode", "_OutlineWidth", "_OutlineColorMode"])
            material.Set(property, source.FloatProperties.GetValueOrDefault(property));
        material.Set("_OutlineColor", ColorOf("_OutlineColor") ?? Color.Black);
        material.Set("_OutlineWidthTexture", TextureOf("_OutlineWidthTexture"));
        material.Set("_SphereAdd", TextureOf("_SphereAdd"));
        // The description's colour is used as it stands, while the file's factor is raised to
        // 1/2.2, so .5 becomes about .73.
        material.Set("_EmissionColor", ColorOf("_EmissionColor") ?? EmissionOf(surface));
        // A missing index becomes -1, for which ElementAtOrDefault gives null.
        material.Set(
            "_EmissionMap",
            TextureOf("_EmissionMap") ?? model.Textures.ElementAtOrDefault((int?)surface?["emissiveTexture"]?["index"] ?? -1)
        );
        // Toon materials are marked as unlit, too, for programs that do not know the toon shader.
        var isUnlit =
            source.Shader != MToon.ShaderName && (source.Shader?.Contains("Unlit") == true || surface?["extensions"]?[MToon.UnlitExtension] != null);
        material.Set("_Unlit", isUnlit ? 1f : 0f);
        return material;

        Texture? TextureOf(string property) =>
            source.TextureProperties.TryGetValue(property, out var textureIndex) ? model.Textures.ElementAtOrDefault(textureIndex) : null;

        // Needs at least four numbers; a shorter vector counts as missing, and the caller's
        // fallback applies.
        Color? ColorOf(string property) =>
            source.VectorProperties.GetValueOrDefault(property) is [var r, var g, var b, var a, ..] ? new Color(r, g, b, a) : null;
    }
}
