using SkiaSharp;

namespace Tesmira.Content;

/// <summary>Draws bitmaps, and encodes them as files.</summary>
internal static class Picture
{
    public static SKBitmap Draw(int width, int height, SKColor background, Action<SKCanvas> draw)
    {
        var alphaType = background.Alpha == 255 ? SKAlphaType.Opaque : SKAlphaType.Premul;
        var bitmap = new SKBitmap(width, height, SKColorType.Rgba8888, alphaType);
        using var canvas = new SKCanvas(bitmap);
        canvas.Clear(background);
        draw(canvas);
        return bitmap;
    }

    public static byte[] Png(SKBitmap bitmap)
    {
        using var data = bitmap.Encode(SKEncodedImageFormat.Png, 100);
        return data.ToArray();
    }

    /// <summary>For photographs without transparent parts: a tenth of the size of a PNG.</summary>
    public static byte[] Jpeg(SKBitmap bitmap)
    {
        using var data = bitmap.Encode(SKEncodedImageFormat.Jpeg, 88);
        return data.ToArray();
    }

    /// <summary>Draws and encodes in one step.</summary>
    public static byte[] Png(int width, int height, SKColor background, Action<SKCanvas> draw)
    {
        using var bitmap = Draw(width, height, background, draw);
        return Png(bitmap);
    }
}
