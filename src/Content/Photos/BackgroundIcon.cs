/*
 * Paints a closet icon on a grid of 256 units, scaled to the requested size and clipped to a
 * rounded square. Draw lays down a base colour and then chooses by the item's name: a crop of the
 * full picture through Show or ShowMiddle, or simple shapes for lamps and carpets. An item that
 * matches no case keeps just the base colour.
 */
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>The closet's icon for a background or a floor: a piece of what it shows.</summary>
internal static class BackgroundIcon
{
    private static readonly uint[] Lamps = [0xff8fa8, 0xffc27a, 0xfff08a, 0x9be8a4, 0x8ad8ff, 0xa9a4ff, 0xe79bff];

    /// <param name="swatch">The colour of the circle with which the closet offers it.</param>
    public static SKBitmap Draw(AvatarItem item, int size, int color, SKColor swatch) =>
        Picture.Draw(
            size,
            size,
            SKColors.Transparent,
            canvas =>
            {
                // All coordinates below are in 256ths of the icon: at size 128 the square from 18
                // to 238 covers pixels 9 to 119.
                canvas.Scale(size / 256f);
                canvas.ClipRoundRect(new SKRoundRect(new SKRect(18, 18, 238, 238), 36), antialias: true);
                // Colours count from 1. The first keeps the pale default, and later ones of a
                // background fill the square with their swatch.
                var isPlain = item.Category == "Background" && color > 1;
                canvas.Clear(isPlain ? swatch : Ink.Rgb(0xdfe7f8));
                // Names are tested before the category, so a floor with a case of its own does not
                // end as a carpet.
                if (item.Name == "Gallery")
                    Show(canvas, GalleryWall.Paint(), SKRect.Create(630, 170, 790, 790));
                else if (item.Name == "Oak")
                    Show(canvas, OakFloor.Paint(color - 1), SKRect.Create(800, 800, 450, 450));
                else if (item.Name == "Sky")
                    ShowMiddle(canvas, SkyPicture.Paint());
                else if (item.Name == "Glass")
                    ShowMiddle(canvas, StageFloor.Paint());
                else if (item.Name is "Night" or "Blossom")
                    Show(canvas, item.Name == "Night" ? Scenery.Night() : Scenery.Blossom(), SKRect.Create(530, 500, 480, 480));
                else if (item.Name == "Tiles")
                    Show(canvas, Scenery.Tiles(), SKRect.Create(576, 576, 384, 384));
                else if (item.Name == "PartyParrot")
                    DrawLamps(canvas);
                else if (item.Category == "Floor")
                    DrawCarpet(canvas, color > 1 ? swatch : Ink.Rgb(0xb9c3e6));
            }
        );

    /// <summary>
    /// Takes over the picture and disposes of it, so callers pass a freshly painted one. The piece
    /// is in the picture's own pixels; mipmaps keep a strong reduction, such as 790 pixels to 220
    /// units, from flickering into noise.
    /// </summary>
    private static void Show(SKCanvas canvas, SKBitmap picture, SKRect piece)
    {
        using var image = SKImage.FromBitmap(picture);
        canvas.DrawImage(image, piece, new SKRect(18, 18, 238, 238), new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
        picture.Dispose();
    }

    private static void ShowMiddle(SKCanvas canvas, SKBitmap picture)
    {
        // The largest centred square: from 1000 by 600 it takes 600 by 600, starting at x 200 and
        // y 0.
        var side = Math.Min(picture.Width, picture.Height);
        Show(canvas, picture, SKRect.Create((picture.Width - side) / 2f, (picture.Height - side) / 2f, side, side));
    }

    private static void DrawLamps(SKCanvas canvas)
    {
        foreach (var (index, color) in Lamps.Index())
        {
            // Seven lamps stand about 51 degrees apart, the first at the right. Neighbouring
            // centres are about 53.8 units apart and the radius is 27, so the circles just touch;
            // another lamp or a larger radius would make them overlap.
            var (sin, cos) = MathF.SinCos(index * MathF.Tau / Lamps.Length);
            using var light = Ink.Fill(Ink.Rgb(color), 9);
            canvas.DrawCircle(128 + 62 * cos, 128 + 62 * sin, 27, light);
        }
    }

    private static void DrawCarpet(SKCanvas canvas, SKColor color)
    {
        using var carpet = Ink.Fill(color, 9);
        // Centre, then radii: the oval spans 44 to 212 across and 134 to 202 down, inside the
        // clipped square.
        canvas.DrawOval(128, 168, 84, 34, carpet);
    }
}
