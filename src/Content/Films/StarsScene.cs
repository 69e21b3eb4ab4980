/*
 * Lets stars, a moon and two planets drift to the left behind a rocket that only hovers, which
 * makes it seem to fly. Passing gives the three large bodies their place: each enters on the right
 * at its own start time, crosses once and jumps back 40 units outside the picture, so they must
 * stay smaller than that margin. A comet crosses the other way for a short while. The rocket comes
 * last and covers them all.
 */
namespace Tesmira.Content;

/// <summary>A small rocket flies past planets, and a moon winks at it.</summary>
internal sealed class StarsScene() : FilmScene("Star Voyage")
{
    public override void Draw(FilmBrush brush, float time)
    {
        brush.Sky(Ink.Rgb(0x1d1d3a), Ink.Rgb(0x2e4585), Ink.Rgb(0x9b83e3));
        for (var star = 0; star < 90; star++)
        {
            // The layer sets speed, size and brightness together: stars of layer 3 pass three
            // times a film and look nearest. Adding 3 keeps the remainder from going negative.
            var layer = 1 + star % 3;
            var x = (Spread(star) + 3 - time * layer) % 1 * brush.Width;
            brush.Disc(x, star * star * 0.137f % 1 * 100, 0.25f * layer + 0.15f * Wave(time, 8, star), Ink.Rgb(0xfff4de, 0.4f + 0.2f * layer));
        }
        DrawMoon(brush, Passing(brush, time, 0.1f), time);
        DrawRinged(brush, Passing(brush, time, 0.45f));
        DrawComet(brush, time);
        // The block ends this placement before the rocket is drawn, which would otherwise move and
        // shrink with the planet.
        using (brush.At(Passing(brush, time, 0.75f), 74, 0.8f))
        {
            brush.Light(0, 0, 14, 0x62d3e0);
            brush.Shape("M-13 -3C-6 -8 0 2 13 -4C14 2 10 8 6 12C-2 4 -8 10 -13 4Z", Ink.Rgb(0x74c473));
        }
        DrawRocket(brush, time);
    }

    /// <summary>Where something is that crosses the picture once, from right to left.</summary>
    private static float Passing(FilmBrush brush, float time, float start) => brush.Width + 40 - (time - start + 1) % 1 * (brush.Width + 80);

    private static void DrawMoon(FilmBrush brush, float x, float time)
    {
        using var place = brush.At(x, 30, 1, 6 * Wave(time, 2));
        brush.Light(0, 0, 15, 0xffe88a);
        brush.Disc(-6, -8, 2.5f, Ink.Rgb(0xffc83d));
        brush.Disc(8, 7, 1.8f, Ink.Rgb(0xffc83d));
        brush.Disc(-5, 0, 1.4f, Ink.Rgb(0x2c2c4a));
        // In the middle 30% of the picture's width, a curved line replaces the right eye: the
        // wink.
        if (x < brush.Width * 0.65f && x > brush.Width * 0.35f)
            brush.Line("M3.4 0Q5 -1.6 6.6 0", 0.9f, Ink.Rgb(0x2c2c4a));
        else
            brush.Disc(5, 0, 1.4f, Ink.Rgb(0x2c2c4a));
        brush.Line("M-3 5Q0 8 3 5", 0.9f, Ink.Rgb(0x2c2c4a));
    }

    private static void DrawRinged(FilmBrush brush, float x)
    {
        using var place = brush.At(x, 36, 1.1f, -16);
        // The far half of the ring comes before the planet and the near half after it, so that the
        // ring seems to go around.
        brush.Line("M-17 -1C-24 -6 24 -6 17 -1", 2, Ink.Rgb(0xffcfae));
        brush.Disc(0, 0, 11, Ink.Rgb(0xff8f73));
        brush.Shape("M-10.6 -3C-4 0 4 0 10.6 -3L11 1C4 4 -4 4 -11 1Z", Ink.Rgb(0xffb08f));
        brush.Line("M-17 -1C-26 6 26 6 17 -1", 2, Ink.Rgb(0xffcfae));
    }

    private static void DrawComet(FilmBrush brush, float time)
    {
        var age = (time - 0.3f) / 0.12f;
        for (var spark = 0; age is > 0 and < 1 && spark < 24; spark++)
        {
            // Each spark repeats the head's path 0.012 later, smaller and fainter. Early on, the
            // tail's part is negative and lies outside on the left.
            var part = age - 0.012f * spark;
            brush.Disc(brush.Width * part, 8 + 40 * part * part, 1.6f - 0.06f * spark, Ink.Rgb(0xfff4de, 1 - spark / 24f));
        }
    }

    private static void DrawRocket(FilmBrush brush, float time)
    {
        using var place = brush.At(brush.Width * (0.36f + 0.06f * Wave(time, 1)), 56 + 8 * Wave(time, 2, 1), 1.1f, 6 * Wave(time, 2, 2.6f));
        // The tip flickers between -26 and -31. It is formatted once with a decimal point, as path
        // data needs, and used for both sides of the flame.
        var flame = FormattableString.Invariant($"{-26 - 5 * MathF.Abs(Wave(time, 64))}");
        brush.Shape($"M-15 -4C-20 -5 {flame} 0 {flame} 0C{flame} 0 -20 5 -15 4Z", Ink.Rgb(0xff8f73));
        brush.Shape("M-15 -2C-19 -2 -21 0 -21 0C-21 0 -19 2 -15 2Z", Ink.Rgb(0xffe88a));
        brush.Shape("M-14 -5L-20 -12L-4 -7ZM-14 5L-20 12L-4 7Z", Ink.Rgb(0xf7789c));
        brush.Shape("M-15 -5C-4 -10 10 -8 19 0C10 8 -4 10 -15 5Z", Ink.Rgb(0xffffff));
        brush.Shape("M11 -5.2C14 -3.8 17 -2 19 0C17 2 14 3.8 11 5.2Z", Ink.Rgb(0xf7789c));
        brush.Disc(3, 0, 4.2f, Ink.Rgb(0x2e4585));
        brush.Shape("M0.4 1.4L0.6 -2.6L2.2 -1.2H3.8L5.4 -2.6L5.6 1.4C5.6 4 0.4 4 0.4 1.4Z", Ink.Rgb(0xffa347));
        brush.Disc(2, 0.8f, 0.45f, Ink.Rgb(0x2c2c4a));
        brush.Disc(4, 0.8f, 0.45f, Ink.Rgb(0x2c2c4a));
    }
}
