/*
 * Writes the shared face and mouth textures, then goes through the items that have a paint kind
 * and are not blank. For each item it draws one picture per swatch through FaceDrawings and writes
 * the set for each body, together with an XML parameter file. Whether the category is ColorContact
 * decides the canvas units, the texture folder and the kind of parameter.
 */
using System.Xml.Linq;
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>
/// Face and mouth, and items that are only a picture on the face or the iris: a texture for each colour, and the parameter file that names
/// the first.
/// </summary>
internal sealed class FacePaints : Generator
{
    private const int Size = 512;

    public override IReadOnlyList<string> Sources => ["content/avatars/items.csv", ItemColors.Table];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        output.WriteBundled("avatar/materials", AssetPaths.Materials + "Face0001.png", FacePictures.Face());
        output.WriteBundled("avatar/materials", AssetPaths.Materials + "Mouth0001.png", FacePictures.Mouth());
        var colors = new ItemColors(project);
        foreach (var item in AvatarItem.ReadAll(project).Where(item => item is { PaintKind: not null, IsBlank: false }))
        {
            var isLens = item.Category == "ColorContact";
            // A beard is grey: the program dyes it like the hair.
            var pictures = colors.SwatchesFor(item.Code).DefaultIfEmpty("#707070").Select(color => Draw(item, isLens, SKColor.Parse(color))).ToList();
            // The pictures do not depend on the body, so the list above is drawn once and written
            // for each one. Null entries in Bodies are skipped.
            foreach (var body in item.Bodies.OfType<string>())
            {
                var bundle = $"avatar/{body}/{item.Code}_{item.Name}".ToLowerInvariant();
                // Throws unless the item has exactly one part for this body.
                var name = item.Parts(body).Single().Name;
                var texture = $"{AssetPaths.Textures}{body}/{(isLens ? "ColorContact" : "Decal")}/{name}";
                foreach (var (index, picture) in pictures.Index())
                    output.WriteBundled(bundle, $"{texture}{index + 1:0000}.png", picture);
                var parameter = isLens ? Lens(item) : Decal(item);
                // Number 0001 exists even for an item without swatches, because the default grey
                // yields one picture.
                parameter.Add(new XAttribute("tex", texture + "0001.png"));
                output.WriteBundled(bundle, AssetPaths.Parameter(body, item.PaintKind!, name) + ".xml", Xml.Text(parameter));
            }
        }
    }

    /// <summary>
    /// The slit pupil of OddLens goes on one eye; other lenses go on both.
    /// </summary>
    private static XElement Lens(AvatarItem item) => new("ColorContactParameter", new XAttribute("type", item.Recipe == "OddLens" ? "Left" : "Both"));

    /// <summary>The second position, which cheeks use, is the mirror image of the first.</summary>
    private static XElement Decal(AvatarItem item) =>
        item.Recipe == "Sticker"
            ? Xml.Element(
                "FaceDecalParameter",
                ("type", "Tattoo"),
                ("uv1Left", "8 8 -0.2 0.25"),
                ("uv2Enabled", true),
                ("uv2Right", "11 11 0.2 0.25")
            )
            : new("FaceDecalParameter", new XAttribute("type", item.Category.Replace("Decal", "")), new XAttribute("uv2Right", "-1 1 0 0"));

    private static byte[] Draw(AvatarItem item, bool isLens, SKColor color) =>
        Picture.Png(
            Size,
            Size,
            SKColors.Transparent,
            canvas =>
            {
                if (!isLens)
                {
                    // Scale has to come before Translate, so that the shift is in millimetres too.
                    // A point lands at ((x + 120) * 512 / 240, (240 - y) * 512 / 240): the chin
                    // (0, 0) at (256, 512), the bottom middle, which agrees with Face.UvAt.
                    canvas.Scale(Size / 240f, -Size / 240f);
                    canvas.Translate(120, -240);
                }
                var draw =
                    FaceDrawings.All.GetValueOrDefault(item.Recipe) ?? throw new ContentException($"{item.Code}: there is no drawing {item.Recipe}.");
                draw(canvas, color);
            }
        );
}
