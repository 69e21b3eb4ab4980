/*
 * Composes the gacha banners from a photographed avatar, a gradient, stars and the name. Make
 * first checks the item codes in the goods tables, so a wrong code stops it before the engine
 * starts. Each gacha is then photographed once, and DrawBanner paints that transparent photo into
 * the banner of each language.
 */
using Engine;
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>A banner for each gacha in English and Japanese. <see cref="ClosetIcons"/> pictures the prizes.</summary>
internal sealed class GachaPictures : Generator
{
    private const string Gachas = "content/tables/gachas.csv";
    private const int Width = 686;
    private const int Height = 280;
    private const int Stars = 46;

    /// <summary>A wider line would cover the avatar.</summary>
    private const float MaxLineWidth = 360;

    /// <summary>
    /// Read only to check their codes against the items; nothing in them is painted.
    /// </summary>
    private static readonly string[] Goods = ["content/tables/gacha-prizes.csv", "content/tables/gacha-steps.csv", "content/tables/shop-goods.csv"];

    public override bool RunsLast => true;

    public override IReadOnlyList<string> Sources => ["content/avatars/items.csv", "content/palette.csv", StampArt.Font, Gachas, .. Goods];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        var items = AvatarItem.ReadAll(project).Select(item => item.Code).ToHashSet();
        foreach (var table in Goods)
        foreach (var (line, row) in CsvRows.ReadNumbered(Path.Combine(project.Root, table)).Where(row => row.Fields["code"] != ""))
            if (!items.Contains(row["code"]))
                throw ContentException.At(table, line, $"There is no item {row["code"]}.");

        using var studio = new Studio(project, Width, Height);
        var palette = CsvRows
            .Read(Path.Combine(project.Root, "content/palette.csv"))
            .ToDictionary(row => row["name"], row => SKColor.Parse(row["color"]));
        foreach (var gacha in CsvRows.Read(Path.Combine(project.Root, Gachas)))
        {
            // The look comes after the outfit because a later item replaces an earlier one in the
            // same slot.
            using var mannequin = studio.Dress("F001", "0002", $"{gacha["outfit"]} {gacha["look"]}");
            mannequin.Freeze(upright: false);
            // The highest value at which the jaw's blend shape stays at 0, so the mouth remains
            // closed.
            mannequin.Smile(.7f);
            using var model = studio.Photograph(mannequin.Head + new Vector3(0, .045f, 0), .68f, -14, 2, Color.Clear);
            SKColor[] colors = [.. gacha["colors"].Split(' ').Select(name => palette[name])];
            // Pairs by position, English before the bar and Japanese after it. Zip ends with the
            // shorter list, so a name without a bar gives only the English banner.
            foreach (var (language, name) in ((string[])["en", "ja"]).Zip(gacha["name"].Split('|')))
                output.WriteServed(
                    $"gacha/{gacha["group"]}.{language}.png",
                    Picture.Png(Width, Height, colors[0], canvas => DrawBanner(canvas, project, name, colors, model))
                );
        }
    }

    private static void DrawBanner(SKCanvas canvas, ProjectFolder project, string name, SKColor[] colors, SKBitmap model)
    {
        using var sky = new SKPaint { Shader = SKShader.CreateLinearGradient(new(120, 0), new(Width, Height), colors, SKShaderTileMode.Clamp) };
        canvas.DrawPaint(sky);
        foreach (var radius in (int[])[250, 190, 130])
            canvas.DrawCircle(510, 130, radius, Ink.Fill(Ink.Rgb(0xffffff, .13f)));
        // A four-pointed star whose tips lie one unit from its centre, so the scale below is its
        // radius in pixels.
        using var star = SKPath.ParseSvgPathData("M0 -1Q0 0 1 0Q0 0 0 1Q0 0 -1 0Q0 0 0 -1Z");
        // A seed taken from the name makes the stars fall in the same places on each run. Names of
        // equal length share a pattern.
        var random = new Random(name.Length);
        for (var i = 0; i < Stars; i++)
        {
            canvas.Save();
            canvas.Translate(random.Next(Width), random.Next(Height));
            // Every sixth star is large; the others get 4 to 8, as the upper bound is exclusive.
            canvas.Scale(i % 6 == 0 ? 17 : random.Next(4, 9));
            canvas.DrawPath(star, Ink.Fill(Ink.Rgb(i % 2 == 0 ? 0xffe88au : 0xffffff, .8f)));
            canvas.Restore();
        }
        // The photo is as wide as the banner, with the avatar in its middle at 343. Moving it
        // right by 167 centres the avatar on the circles at 510.
        canvas.DrawBitmap(model, 510 - Width / 2, 0, SKSamplingOptions.Default);

        using var typeface = SKTypeface.FromFile(Path.Combine(project.Root, StampArt.Font));
        using var font = new SKFont(typeface, 62);
        string[] words = name.Split(' ');
        // Each word has its own line, and the widest sets the size for all. If it measures 450,
        // the factor is .8 and the size 49.6; shorter names stay at 62.
        font.Size *= Math.Min(1, MaxLineWidth / words.Max(word => font.MeasureText(word)));
        foreach (var (line, word) in words.Index())
        {
            // The blurred copy goes first and 4 pixels lower, so that it lies as a shadow beneath
            // the white word.
            canvas.DrawText(word, 36, 136 + line * 68, SKTextAlign.Left, font, Ink.Fill(Ink.Rgb(0x14264a, .45f), blur: 5));
            canvas.DrawText(word, 36, 132 + line * 68, SKTextAlign.Left, font, Ink.Fill(SKColors.White));
        }
    }
}
