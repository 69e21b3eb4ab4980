namespace Tesmira.Avatars;

/// <param name="H">Hue in degrees, below 360.</param>
/// <param name="S">Saturation from 0 to 1.</param>
/// <param name="V">Value from 0 to 1.</param>
public readonly record struct HsvColor(double H, double S, double V);

/// <summary>HSV as the colour editor uses it: on 8-bit channels and in double precision, so that a saved colour comes back the same.</summary>
public static class HsvUtil
{
    public static HsvColor ConvertRgbToHsv(Color color) => ConvertRgbToHsv((int)(color.R * 255), (int)(color.G * 255), (int)(color.B * 255));

    /// <summary>Takes channels from 0 to 255.</summary>
    public static HsvColor ConvertRgbToHsv(double r, double g, double b)
    {
        var max = Math.Max(r, Math.Max(g, b));
        var range = max - Math.Min(r, Math.Min(g, b));
        if (range == 0)
            return new HsvColor(0, 0, max / 255);
        var hue =
            max == r ? 60 * (g - b) / range
            : max == b ? 240 + 60 * (r - g) / range
            : 120 + 60 * (b - r) / range;
        return new HsvColor(hue < 0 ? hue + 360 : hue, range / max, max / 255);
    }

    public static Color ConvertHsvToRgb(double h, double s, double v, float alpha)
    {
        var sector = (h % 360 + 360) / 60;
        return new Color(Channel(5), Channel(3), Channel(1), alpha);

        float Channel(int offset)
        {
            var position = (offset + sector) % 6;
            return (float)(v * (1 - s * Math.Clamp(Math.Min(position, 4 - position), 0, 1)));
        }
    }
}
