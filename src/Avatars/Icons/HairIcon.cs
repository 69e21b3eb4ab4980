namespace Tesmira.Avatars;

/// <summary>Icons of hair in any colour. Two icons of the same hair tell which of their pixels are hair, and how much light falls on it.</summary>
public static class HairIcon
{
    public static SelectColor Darkest => ColorUtil.HairColors[0];
    public static SelectColor Lightest => ColorUtil.HairColors[^1];

    /// <param name="dark">The icon in the <see cref="Darkest"/> colour, which changes to the new one.</param>
    /// <param name="light">The icon in the <see cref="Lightest"/> colour.</param>
    public static void Dye(ImageTexture dark, ImageTexture light, Color color)
    {
        Color.TryParse(Darkest.HexColor1, out var from);
        Color.TryParse(Lightest.HexColor1, out var to);
        ReadOnlySpan<float> shares =
        [
            (color.R - from.R) / (to.R - from.R),
            (color.G - from.G) / (to.G - from.G),
            (color.B - from.B) / (to.B - from.B),
            0,
        ];
        var pixels = dark.Pixels;
        var lit = light.Pixels;
        for (var i = 0; i < pixels.Length; i++)
            pixels[i] = (byte)Math.Clamp(MathF.Round(float.Lerp(pixels[i], lit[i], shares[i % 4])), 0, 255);
        dark.Apply();
    }
}
