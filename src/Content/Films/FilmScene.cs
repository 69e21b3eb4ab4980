using SkiaSharp;

namespace Tesmira.Content;

/// <summary>A balloon that drifts over hills or waves. All movement repeats, so a film of it loops without a seam.</summary>
/// <param name="Sky">Its colours, from the top.</param>
/// <param name="Ridges">From the furthest to the nearest.</param>
internal sealed record FilmScene(string Title, uint[] Sky, uint Sun, uint[] Ridges, uint Balloon, bool HasStars = false)
{
    public static readonly FilmScene Sunrise = new(
        "Over the Hills",
        [0x8ad4f5, 0xffdbe2, 0xffcfae],
        0xffe88a,
        [0xa9ebd3, 0x74c473, 0x3c9273],
        0xf7789c
    );
    public static readonly FilmScene Sea = new("Blue Holiday", [0x35a5dc, 0x8ad4f5, 0xfff4de], 0xffffff, [0x62d3e0, 0x35a5dc, 0x4c7fdc], 0xffc83d);
    public static readonly FilmScene Night = new(
        "Star Voyage",
        [0x2c2c4a, 0x2e4585, 0x9b83e3],
        0xfff4de,
        [0x6b4b9e, 0x2e4585, 0x2c2c4a],
        0xff8f73,
        true
    );

    /// <summary>Draws the scene 100 units high, whatever the frame's height.</summary>
    /// <param name="turn">From 0 to 1 over the film.</param>
    public void Draw(SKCanvas canvas, float width, float turn)
    {
        using var paint = new SKPaint { IsAntialias = true };
        using (var sky = SKShader.CreateLinearGradient(default, new(0, 80), [.. Sky.Select(color => Ink.Rgb(color))], SKShaderTileMode.Clamp))
        using (var gradient = new SKPaint { Shader = sky })
            canvas.DrawPaint(gradient);
        // Multiples of the golden ratio spread evenly and form no rows.
        for (var star = 0; HasStars && star < 50; star++)
            canvas.DrawCircle(star * 0.618f % 1 * width, star * star * 0.137f % 1 * 60, 0.45f + 0.25f * Wave(6, star), SetColor(0xfff4de));
        foreach (var (radius, strength) in new[] { (20, 0.15f), (15, 0.25f), (10, 1f) })
            canvas.DrawCircle(width * 0.76f, 44 - 9 * Wave(1), radius, SetColor(Sun, strength));
        for (var cloud = 0; cloud < 4; cloud++)
        {
            var x = (cloud * 0.27f + 2 - turn * (1 + cloud % 2)) % 1 * (width + 60) - 30;
            var y = 16 + cloud * 23 % 34;
            SetColor(HasStars ? 0x565d7cu : 0xffffffu);
            canvas.DrawRoundRect(x - 14, y, 28, 7, 3.5f, 3.5f, paint);
            canvas.DrawCircle(x - 4, y, 6, paint);
            canvas.DrawCircle(x + 5, y + 1, 4.5f, paint);
        }
        foreach (var (index, color) in Ridges.Index())
        {
            var crest = Enumerable
                .Range(0, 91)
                .Select(step => step * width / 90)
                .Select(x =>
                    FormattableString.Invariant(
                        $"L{x:0.##} {68 + 10 * index + 4 * Wave(1 + index, x / 17 + 2 * index) + 1.5f * Wave(2 + 2 * index, x / 8.5f):0.##}"
                    )
                );
            using var ridge = SKPath.ParseSvgPathData(FormattableString.Invariant($"M0 100{string.Concat(crest)}V100Z"));
            canvas.DrawPath(ridge, SetColor(color));
        }
        canvas.Save();
        canvas.Translate(width * (0.38f + 0.08f * Wave(1, 2)), 38 + 4 * Wave(3));
        canvas.RotateDegrees(4 * Wave(4));
        Fill("M-5 17L-3 24H-2.4L-4.4 17ZM5 17L3 24H2.4L4.4 17ZM-4 23H4L3 29H-3Z", 0x94603f);
        Fill("M-5 18C-24 0 -16 -17 0 -17C16 -17 24 0 5 18Z", Balloon);
        Fill("M-3 18C-14 0 -10 -17 0 -17C10 -17 14 0 3 18Z", 0xfff4de);
        Fill("M-1 18C-5 0 -4 -17 0 -17C4 -17 5 0 1 18Z", Balloon);
        canvas.Restore();

        float Wave(int times, float phase = 0) => MathF.Sin(MathF.Tau * times * turn + phase);

        SKPaint SetColor(uint color, float strength = 1)
        {
            paint.Color = Ink.Rgb(color, strength);
            return paint;
        }

        void Fill(string outline, uint color)
        {
            using var path = SKPath.ParseSvgPathData(outline);
            canvas.DrawPath(path, SetColor(color));
        }
    }
}
