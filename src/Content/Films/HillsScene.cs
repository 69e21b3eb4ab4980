/*
 * Paints a moment from back to front: sky, stars, sun, moon, rainbow, fireworks and clouds, then
 * two rows of hills, the houses, the balloon and the nearest hill. Nothing is kept between calls,
 * as all follows from the time and the brush's width. Draw works out one night value from 0 to 1
 * and hands it to whatever darkens. Hills, clouds and houses make whole numbers of turns or
 * passes, so that time 1 joins time 0.
 */
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>A cat travels a whole day in a balloon: over a village at dawn, past a rainbow, and into a night of fireworks.</summary>
internal sealed class HillsScene() : FilmScene("Over the Hills")
{
    /// <summary>
    /// Hue reads Tops and Bottoms at the same time, so they need equal lengths, or the two ends of
    /// the sky would fall out of step. Equal neighbours hold a colour still.
    /// </summary>
    private static readonly uint[] Tops = [0x9b83e3, 0x8ad4f5, 0x62b8f0, 0x62b8f0, 0x7fa6e8, 0x6b5fb8, 0x2c2c4a, 0x2c2c4a];
    private static readonly uint[] Bottoms = [0xffcfae, 0xffffff, 0xd3f0fb, 0xd3f0fb, 0xffe0b8, 0xff9f8a, 0x5b4b90, 0x6b4b9e];
    private static readonly uint[] Sparks = [0xffe88a, 0xf7789c, 0x8ad4f5, 0xa9ebd3];

    public override void Draw(FilmBrush brush, float time)
    {
        // The smaller of two ramps: night rises from time 0.58 to 0.7, stays at 1 until 0.92 and
        // is gone at 1. At 0.64 it is 0.5.
        var night = Math.Clamp(MathF.Min((time - 0.58f) / 0.12f, (1 - time) / 0.08f), 0, 1);
        brush.Sky(Hue(Tops, time), Hue(Bottoms, time));
        for (var star = 0; night > 0 && star < 60; star++)
            brush.Disc(Spread(star) * brush.Width, star * star * 0.137f % 1 * 60, 0.45f + 0.25f * Wave(time, 24, star), Ink.Rgb(0xfff4de, night));
        // Half a circle in the first 0.62 of the film: the sun starts on the right at height 72,
        // is highest in the middle at 16 and sinks on the left.
        var arc = MathF.PI * (time / 0.62f);
        if (time < 0.62f)
            brush.Light(brush.Width * (0.5f + 0.42f * MathF.Cos(arc)), 72 - 56 * MathF.Sin(arc), 8, 0xffe88a);
        brush.Light(brush.Width * 0.8f, 22 + 60 * (1 - night), 6, 0xfff4de);
        DrawRainbow(brush, Between(time, 0.3f, 0.52f));
        DrawFireworks(brush, time);
        // Clouds pass once or twice, by their parity. Adding 2 keeps the remainder from going
        // negative, and the margin of 30 on both sides hides the jump back.
        for (var cloud = 0; cloud < 5; cloud++)
            brush.Cloud(
                (Spread(cloud) + 2 - time * (1 + cloud % 2)) % 1 * (brush.Width + 60) - 30,
                14 + cloud * 23 % 30,
                0.7f + 0.15f * (cloud % 3),
                Shade(0xffffff, night * 0.75f)
            );

        brush.Ground(x => Far(x, time), Shade(0xa9ebd3, night));
        brush.Ground(x => Middle(x, time), Shade(0x74c473, night));
        for (var house = 0; house < 5; house++)
            DrawHouse(brush, house, time, night);
        DrawBalloon(brush, time);
        brush.Ground(x => 92 + 3 * MathF.Sin(x / 14 + MathF.Tau * 6 * time), Shade(0x3c9273, night));
    }

    /// <summary>
    /// Hills move left by their wavelength times their turns: about 160 units a film here, 427 for
    /// Middle and 528 for the nearest, which gives depth.
    /// </summary>
    private static float Far(float x, float time) => 68 + 5 * MathF.Sin(x / 25 + MathF.Tau * time) + 2 * MathF.Sin(x / 9 + MathF.Tau * 3 * time);

    private static float Middle(float x, float time) => 79 + 4 * MathF.Sin(x / 17 + MathF.Tau * 4 * time);

    private static void DrawRainbow(FilmBrush brush, float strength)
    {
        // Each band is 2 thick and its radius 2 smaller than the last, so they touch without gaps.
        // All share the centre 70: the first runs from 8 to 132, the sixth from 18 to 122.
        foreach (var (index, color) in new uint[] { 0xf7789c, 0xffc27a, 0xfff08a, 0x9be8a4, 0x8ad8ff, 0xa9a4ff }.Index())
        {
            var radius = FormattableString.Invariant($"{62 - 2 * index}");
            brush.Line($"M{-62 + 2 * index + 70} 90A{radius} {radius} 0 0 1 {132 - 2 * index} 90", 2, Ink.Rgb(color, 0.6f * strength));
        }
    }

    private static void DrawFireworks(FilmBrush brush, float time)
    {
        for (var rocket = 0; rocket < 9; rocket++)
        {
            // Rocket 0 bursts from 0.7 to 0.75, and each next one 0.022 later, so that up to three
            // overlap.
            var age = (time - 0.7f - 0.022f * rocket) / 0.05f;
            if (age is <= 0 or >= 1)
                continue;
            for (var spark = 0; spark < 36; spark++)
            {
                // Sparks 18 to 35 repeat the angles of the first 18 with a shorter reach, which
                // makes an inner ring. The root lets them shoot out fast and slow down: half the
                // reach is covered at age 0.25.
                var (sin, cos) = MathF.SinCos(MathF.Tau * spark / 18);
                var reach = (spark < 18 ? 19 : 11) * MathF.Sqrt(age);
                brush.Disc(
                    brush.Width * (0.15f + 0.7f * Spread(rocket)) + reach * cos,
                    30 + 14 * Spread(3 * rocket) + reach * sin + 8 * age * age,
                    1.1f * (1 - age) + 0.3f,
                    Ink.Rgb(Sparks[rocket % Sparks.Length], 1 - age * age)
                );
            }
        }
    }

    /// <summary>It goes by with the hill on which it stands. Its window is lit at night.</summary>
    private static void DrawHouse(FilmBrush brush, int index, float time, float night)
    {
        // Two wavelengths of Middle. A house crosses this span twice in a film while Middle moves
        // by four wavelengths, so it stays on its spot of the hill, and the jump back lands at the
        // same height. Change these numbers only together with Middle's.
        const float span = MathF.Tau * 17 * 2;
        var x = (index / 5f + 4 - 2 * time) % 1 * span - 16;
        using var place = brush.At(x, Middle(x, time) + 2, 0.8f + 0.2f * (index % 2));
        brush.Shape("M-6 0V-8H6V0Z", Shade(0xfff4de, night));
        brush.Shape("M-8 -7.5L0 -14L8 -7.5Z", Shade(index % 2 == 0 ? 0xf7789cu : 0xff8f73, night));
        brush.Shape("M-4 -6H-1V-3H-4Z", night > 0.4f ? Ink.Rgb(0xffe88a) : Ink.Rgb(0x8ad4f5));
        brush.Shape("M1.5 0V-5H4.5V0Z", Shade(0x94603f, night));
    }

    private static void DrawBalloon(FilmBrush brush, float time)
    {
        using var place = brush.At(brush.Width * (0.42f + 0.1f * Wave(time, 1, 2)), 42 + 8 * Wave(time, 2, 1), 1.15f, 4 * Wave(time, 6));
        brush.Shape("M-5 17L-3 24H-2.4L-4.4 17ZM5 17L3 24H2.4L4.4 17Z", Ink.Rgb(0x94603f));
        // The cat looks out, and waves now and then.
        var paw = 3 + 2 * MathF.Abs(Wave(time, 48)) * MathF.Ceiling(Wave(time, 5));
        // The invariant format keeps a decimal point, which path data needs in any culture.
        brush.Line(FormattableString.Invariant($"M2 22L4.5 {22 - paw}"), 1.3f, Ink.Rgb(0xffa347));
        brush.Shape("M-3 20.5L-2.8 16.2L-1 18H1L2.8 16.2L3 20.5C3 23.5 -3 23.5 -3 20.5Z", Ink.Rgb(0xffa347));
        brush.Disc(-1.1f, 20, 0.45f, Ink.Rgb(0x2c2c4a));
        brush.Disc(1.1f, 20, 0.45f, Ink.Rgb(0x2c2c4a));
        brush.Shape("M-4 23H4L3 29H-3Z", Ink.Rgb(0x94603f));
        brush.Shape("M-5 18C-24 0 -16 -17 0 -17C16 -17 24 0 5 18Z", Ink.Rgb(0xf7789c));
        brush.Shape("M-3 18C-14 0 -10 -17 0 -17C10 -17 14 0 3 18Z", Ink.Rgb(0xfff4de));
        brush.Shape("M-1 18C-5 0 -4 -17 0 -17C4 -17 5 0 1 18Z", Ink.Rgb(0xf7789c));
    }

    private static SKColor Shade(uint color, float night) => Mix(Ink.Rgb(color), Ink.Rgb(0x2e3360), 0.72f * night);

    /// <summary>The colour of this time of the day.</summary>
    private static SKColor Hue(uint[] colors, float time)
    {
        // At time 0.3 the place is 2.4: colour 2 goes 0.4 of the way to colour 3. The remainders
        // lead the last colour back to the first.
        var place = time * colors.Length;
        return Mix(Ink.Rgb(colors[(int)place % colors.Length]), Ink.Rgb(colors[((int)place + 1) % colors.Length]), place % 1);
    }

    private static SKColor Mix(SKColor from, SKColor to, float part) =>
        new((byte)float.Lerp(from.Red, to.Red, part), (byte)float.Lerp(from.Green, to.Green, part), (byte)float.Lerp(from.Blue, to.Blue, part));
}
