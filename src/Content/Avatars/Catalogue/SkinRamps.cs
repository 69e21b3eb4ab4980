/*
 * Draws a ramp one pixel high for each row of the skin table and gathers the same colours into one
 * palette file. Make takes both from the same row, so a ramp and its palette entry agree. The
 * palette is written after the loop, when its list is complete.
 */
using System.Xml.Linq;
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>The ten skins: a ramp from deep shadow to light for each, and the palette that the closet shows.</summary>
internal sealed class SkinRamps : Generator
{
    private const string Table = "content/avatars/skin.csv";
    private const int Width = 256;

    public override IReadOnlyList<string> Sources => [Table];

    /// <summary>
    /// The folder F001 is fixed, so the path depends on the skin's id alone.
    /// </summary>
    public static string PathOf(string id) => $"{AssetPaths.Textures}F001/SkinColor/F001_SkinColor{id}.tga";

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        var palette = new XElement("SkinColorParamMaster");
        var list = new XElement("SkinColorParameters");
        palette.Add(list);
        foreach (var row in CsvRows.Read(Path.Combine(project.Root, Table)))
        {
            // The order matters, because Draw gives the tones their places by position in this
            // array.
            var tones = ((string[])["deep", "shadow", "light"]).Select(column => SKColor.Parse(row[column])).ToArray();
            output.WriteBundled("avatar/skin", PathOf(row["id"]) + ".png", Picture.Png(Width, 1, SKColors.White, canvas => Draw(canvas, tones)));
            list.Add(
                new XElement(
                    "Item",
                    new XAttribute("barColor", row["shown"]),
                    new XAttribute("skinColor1", row["deep"]),
                    new XAttribute("skinColor2", row["shadow"]),
                    new XAttribute("skinColor3", row["light"])
                )
            );
        }
        output.WriteBuiltIn("Tesmira/Avatar/SkinColor/SkinColorParamMaster.xml", Xml.Text(palette));
    }

    private static void Draw(SKCanvas canvas, SKColor[] tones)
    {
        // Deep lies at the left end, shadow at the middle, x = 128, and light at the right end.
        using var ramp = new SKPaint { Shader = SKShader.CreateLinearGradient(new(0, 0), new(Width, 0), tones, [0, .5f, 1], SKShaderTileMode.Clamp) };
        canvas.DrawPaint(ramp);
    }
}
