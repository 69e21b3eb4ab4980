/// <summary>Looks at single pixels of a picture.</summary>
internal static class Pixels
{
    /// <summary>The pixel as "RRGGBBAA", counted from the lower left.</summary>
    public static string At(this ImageTexture picture, int x, int y) => Convert.ToHexString(picture.Pixels.Slice((y * picture.Width + x) * 4, 4));
}
