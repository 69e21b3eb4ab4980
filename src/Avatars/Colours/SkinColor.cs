using Tesmira.Core;

namespace Tesmira.Avatars;

/// <summary>
/// Skin is drawn through a ramp from shadow to light: a prepared one, or one made of three colours that the user has
/// mixed. As a component on an object, it gives the avatar there its own skin.
/// </summary>
public sealed class SkinColor : Component
{
    public const string Default0002 = "0002";

    /// <summary>A saved skin that begins with this is an old colour text, not an id.</summary>
    public const string OldSkinColorPrefix = "#";

    private const int RampWidth = 256;

    /// <summary>The position on the ramp of the colour that suits the shadows in hair.</summary>
    private const float HairTintPosition = 0.62f;

    private static readonly Color[] Fallbacks = [new(0.8f, 0.1f, 0.2f), new(0.8f, 0.5f, 0.6f), new(1, 0.8f, 0.9f)];

    [Authored]
    public bool IsOverrideSkinColor { get; set; }

    [Authored]
    public Gradient SkinColorGradient { get; set; } = CreateGradient("", "", "");

    /// <summary>The parts, with the component's skin if its <see cref="IsOverrideSkinColor"/> is set.</summary>
    public static IReadOnlyList<Part> Override(SkinColor? skinColor, IReadOnlyList<Part> parts)
    {
        if (skinColor == null || !skinColor.IsOverrideSkinColor || Part.GetPartBySlot(Slot.Rearhead, parts) is not { } head)
            return parts;
        var dyed = head with { Color1 = At(0), Color2 = At(0.5f), Color3 = At(1) };
        return [.. parts.Select(part => ReferenceEquals(part, head) ? dyed : part)];

        string At(float position) => ColorUtil.ToHex(skinColor.SkinColorGradient.At(position));
    }

    /// <summary>Whether these are colours that a user has mixed. White is what parts have before anyone has chosen.</summary>
    public static bool IsCustom(string? color1, string? color2, string? color3) => IsSet(color1) && IsSet(color2) && !string.IsNullOrEmpty(color3);

    public static bool IsCustomSelectColor(SelectColor color) => IsCustom(color.HexColor1, color.HexColor2, color.HexColor3);

    public static Texture CreateSkinTextureFromHexColor(string color1, string color2, string color3) =>
        CreateSkinTexture(CreateGradient(color1, color2, color3));

    /// <summary>The skin that the part asks for, or null when it cannot be loaded.</summary>
    internal static async Task<ApplySkinColor?> GetApplySkinColorAsync(
        Part? rearhead,
        AssetBundleMemoryUnLoader unLoader,
        CancellationToken cancellationToken
    )
    {
        if (rearhead == null)
            return null;
        if (GetCustomApplySkinColor(rearhead) is { } custom)
            return custom;
        var texture = await MyResources.LoadSkinTextureAsync(rearhead.Texture, unLoader, cancellationToken);
        return texture is null
            ? null
            : new ApplySkinColor(texture, ColorUtil.ExportedSkinTextureHairMultiplyAndOverlayColorMap.GetValueOrDefault(rearhead.Texture), false);
    }

    /// <summary>The skin of three mixed colours, or null when the part has none.</summary>
    internal static ApplySkinColor? GetCustomApplySkinColor(Part rearhead)
    {
        if (!rearhead.HasCustomSkinColor)
            return null;
        var gradient = CreateGradient(rearhead.Color1, rearhead.Color2, rearhead.Color3);
        return new ApplySkinColor(CreateSkinTexture(gradient), ColorUtil.ToHex(gradient.At(HairTintPosition)), true);
    }

    private static Gradient CreateGradient(params ReadOnlySpan<string> colors)
    {
        var keys = new (float, Color)[colors.Length];
        for (var i = 0; i < keys.Length; i++)
            keys[i] = (i / 2f, Color.TryParse(colors[i], out var color) ? color : Fallbacks[i]);
        return new Gradient(keys);
    }

    private static ImageTexture CreateSkinTexture(Gradient gradient)
    {
        var ramp = new ImageTexture(RampWidth, 1) { Name = "CustomSkinColor" };
        for (var x = 0; x < RampWidth; x++)
        {
            var color = gradient.At(x / (float)RampWidth);
            ReadOnlySpan<float> channels = [color.R, color.G, color.B, 1];
            for (var channel = 0; channel < channels.Length; channel++)
                ramp.Pixels[x * channels.Length + channel] = (byte)MathF.Round(channels[channel] * byte.MaxValue);
        }
        ramp.Apply();
        return ramp;
    }

    private static bool IsSet(string? color) => !string.IsNullOrEmpty(color) && !color.Equals("#ffffff", StringComparison.OrdinalIgnoreCase);
}

/// <summary>A skin ready to be put on.</summary>
/// <param name="HairMultiplyAndOverlayColor">The colour that is laid over hair, or null.</param>
/// <param name="IsOwn">Whether the ramp was made for this avatar alone, which then has to destroy it.</param>
internal sealed record ApplySkinColor(Texture SkinTexture, string? HairMultiplyAndOverlayColor, bool IsOwn);
