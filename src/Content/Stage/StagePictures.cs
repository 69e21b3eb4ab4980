/*
 * Writes three sprites for the stage, each as a PNG and a small XML file that refers to it. The
 * spot is computed here pixel by pixel, while the sky and the floor come from SkyPicture and
 * StageFloor, along with the numbers for their pivot and scale. These must match how the pictures
 * were painted, or the sprites appear shifted or in the wrong size.
 */
using System.Globalization;
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>The sky and the floor of the stage, and a soft round spot for all shadows and lights.</summary>
internal sealed class StagePictures : Generator
{
    private const int Size = 512;

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        using var spot = new SKBitmap(Size, Size, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        for (var y = 0; y < Size; y++)
        for (var x = 0; x < Size; x++)
        {
            // The half takes the middle of the pixel, so the spot is symmetric: the ends are
            // -0.998 and 0.998.
            var across = (x + 0.5f) / Size * 2 - 1;
            var up = (y + 0.5f) / Size * 2 - 1;
            // Without the limit the cosine would rise again beyond the circle and light up the
            // corners.
            var distance = Math.Min(MathF.Sqrt(across * across + up * up), 1);
            var strength = MathF.Pow(0.5f + 0.5f * MathF.Cos(distance * MathF.PI), 1.4f);
            // The cast cuts off fractions, so the grain decides whether a pixel is rounded up.
            // Using 254 leaves room for it within a byte.
            spot.SetPixel(x, y, SKColors.White.WithAlpha((byte)(strength * 254 + Grain(x, y))));
        }
        // As many pixels to the metre as the picture has make the spot one metre wide.
        AddSprite("Spot", Picture.Png(spot), 0.5f, Size);
        using var sky = SkyPicture.Paint();
        AddSprite("Sky", Picture.Png(sky), SkyPicture.Horizon, SkyPicture.PerMetre);
        using var floor = StageFloor.Paint();
        AddSprite("Floor", Picture.Png(floor), 0.5f, StageFloor.Size / StageFloor.Metres);

        void AddSprite(string name, byte[] png, float pivotY, float pixelsPerMetre)
        {
            output.WriteBuiltIn($"Stage/{name}.png", png);
            // The invariant culture keeps a point in numbers such as 0.5, whatever the language of
            // the machine.
            output.WriteBuiltIn(
                $"Stage/{name}.xml",
                string.Create(
                    CultureInfo.InvariantCulture,
                    $"""<Sprite texture="Stage/{name}.png" pivot="0.5 {pivotY}" pixelsPerUnit="{pixelsPerMetre}" />"""
                )
            );
        }
    }

    /// <summary>Interleaved gradient noise from 0 to 1. It hides the steps between the colours where the spot is drawn very large.</summary>
    private static float Grain(int x, int y)
    {
        var phase = 0.06711056f * x + 0.00583715f * y;
        var grain = 52.9829189f * (phase - MathF.Floor(phase));
        return grain - MathF.Floor(grain);
    }
}
