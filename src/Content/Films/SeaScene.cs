/*
 * Layers the picture so that water hides what should be under it: the whale lies between the first
 * and second waves, the boat between the second and third. Sea gives the surface of each layer,
 * both for filling the water and for floating the boat. LeapStart and LeapEnd time the whale as
 * well as its two splashes, whose places in Draw must match the whale's path. Everything follows
 * from the time, and waves, clouds and gulls close their loops.
 */
namespace Tesmira.Content;

/// <summary>A sailing boat rocks on the waves, and a whale leaps over them to have a look.</summary>
internal sealed class SeaScene() : FilmScene("Blue Holiday")
{
    private const float LeapStart = 0.3f;
    private const float LeapEnd = 0.55f;

    public override void Draw(FilmBrush brush, float time)
    {
        brush.Sky(Ink.Rgb(0x35a5dc), Ink.Rgb(0x8ad4f5), Ink.Rgb(0xfff4de));
        brush.Light(brush.Width * 0.78f, 24, 9, 0xfff08a);
        for (var cloud = 0; cloud < 4; cloud++)
            brush.Cloud((Spread(cloud) + 1 - time) % 1 * (brush.Width + 60) - 30, 12 + cloud * 23 % 26, 0.9f, Ink.Rgb(0xffffff));
        brush.Shape("M-4 66C4 54 16 50 26 54C36 58 40 64 46 66Z", Ink.Rgb(0x9be8a4));
        brush.Line("M22 54Q24 46 21 40", 1.4f, Ink.Rgb(0x94603f));
        brush.Line("M21 40Q14 36 10 41M21 40Q28 35 33 40M21 40Q18 33 13 33M21 40Q25 32 30 33", 1.8f, Ink.Rgb(0x3c9273));
        for (var gull = 0; gull < 3; gull++)
            DrawGull(brush, gull, time);

        brush.Ground(x => Sea(x, time, 0), Ink.Rgb(0x62d3e0));
        DrawWhale(brush, time);
        brush.Ground(x => Sea(x, time, 1), Ink.Rgb(0x35a5dc));
        DrawSplash(brush, time, LeapStart, brush.Width * 0.5f);
        DrawSplash(brush, time, LeapEnd, brush.Width * 0.85f);
        DrawBoat(brush, time);
        brush.Ground(x => Sea(x, time, 2), Ink.Rgb(0x4c7fdc));
    }

    /// <summary>
    /// Layers lie around heights 65, 75 and 85 and make 2, 3 and 4 whole turns; the nearer, the
    /// higher and longer the waves.
    /// </summary>
    private static float Sea(float x, float time, int layer) =>
        65 + 10 * layer + (1.5f + layer) * MathF.Sin(x / (10 + 4 * layer) + MathF.Tau * (2 + layer) * time);

    private static void DrawGull(FilmBrush brush, int index, float time)
    {
        // Adding the time moves gulls to the right, against the clouds; they jump back 10 units
        // outside the picture.
        using var place = brush.At((Spread(index + 1) + time) % 1 * (brush.Width + 20) - 10, 18 + 9 * index + 3 * Wave(time, 3, index), 0.9f);
        var wing = FormattableString.Invariant($"{-2 - 2 * Wave(time, 16, index)}");
        brush.Line($"M-6 {wing}Q-3 {wing} 0 0Q3 {wing} 6 {wing}", 1.1f, Ink.Rgb(0xffffff));
    }

    private static void DrawWhale(FilmBrush brush, float time)
    {
        // Runs from 0 to 1 during the leap, and is drawn a little beyond both ends, so that the
        // whale does not appear or vanish right at the surface. The clamp holds it at height 84
        // there, below the second wave. Halfway, at 0.5, it is level at height 32.
        var part = (time - LeapStart) / (LeapEnd - LeapStart);
        if (part is <= -0.1f or >= 1.1f)
            return;
        using var place = brush.At(
            brush.Width * (0.5f + 0.35f * part),
            84 - 52 * MathF.Sin(MathF.PI * Math.Clamp(part, 0, 1)),
            1.1f,
            -55 + 110 * part
        );
        brush.Shape("M-16 0C-22 -2 -26 -8 -27 -12C-22 -11 -20 -9 -19 -6C-18 -9 -15 -12 -11 -12C-12 -8 -13 -4 -12 -2Z", Ink.Rgb(0x2e4585));
        brush.Shape("M-18 0C-8 -13 14 -14 20 0C18 11 -4 12 -18 0Z", Ink.Rgb(0x2e4585));
        brush.Shape("M-8 5C4 4 14 3 20 0C18 11 2 11 -8 5Z", Ink.Rgb(0xfff4de));
        brush.Shape("M2 4C0 10 -4 13 -8 13C-7 9 -5 6 -3 4Z", Ink.Rgb(0x233566));
        brush.Disc(12, -2.5f, 1.3f, Ink.Rgb(0xffffff));
        brush.Disc(12.3f, -2.5f, 0.7f, Ink.Rgb(0x1d1d3a));
    }

    private static void DrawSplash(FilmBrush brush, float time, float start, float x)
    {
        var age = (time - start) / 0.1f;
        for (var drop = 0; age is > 0 and < 1 && drop < 16; drop++)
        {
            // Drops spread from -19.5 to 19.5, and those near the middle fly highest. Each follows
            // a parabola that peaks at age 0.5: drop 7 rises by 24.7, drop 0 by 6.5.
            var reach = (drop - 7.5f) * 2.6f;
            brush.Disc(x + reach * age, 74 - (26 - MathF.Abs(reach)) * 4 * age * (1 - age), 1.6f * (1 - age) + 0.4f, Ink.Rgb(0xffffff, 1 - age));
        }
    }

    private static void DrawBoat(FilmBrush brush, float time)
    {
        var x = brush.Width * 0.28f;
        // Takes its height from the second wave, and rocks 3 times a film as that wave does, so a
        // change to one needs the other.
        using var place = brush.At(x, Sea(x, time, 1) + 3, 1.15f, 7 * Wave(time, 3, 1));
        brush.Shape("M-0.6 -32H0.6V-3H-0.6Z", Ink.Rgb(0x94603f));
        brush.Shape("M2 -31C12 -22 15 -13 15 -7H2Z", Ink.Rgb(0xfff4de));
        brush.Shape("M-2 -27C-8 -19 -11 -13 -11 -7H-2Z", Ink.Rgb(0xf7789c));
        brush.Shape("M0 -32L7 -34.5L0 -37Z", Ink.Rgb(0xffc83d));
        brush.Shape("M-15 -4H17C15 3 11 5 7 5H-7C-11 5 -14 1 -15 -4Z", Ink.Rgb(0xffffff));
        brush.Shape("M-14.4 -1.6H16.2L15.4 0.2H-13.6Z", Ink.Rgb(0xff8f73));
    }
}
