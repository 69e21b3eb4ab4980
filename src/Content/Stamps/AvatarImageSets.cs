/*
 * Builds the assets from which images of avatars are put together. Make reads the table once and,
 * for each product, passes the rows of its kinds to a new Set. Set.Add writes the artwork of a
 * row, then for each body the poses and a parameter that names poses and textures by their asset
 * names, so these names must agree. Add also notes the parameter's path and any lettering, and
 * Finish writes both lists into the product's bundle parameter; it therefore has to run last.
 */
using System.Globalization;
using System.Xml.Linq;
using Tesmira.Core;

namespace Tesmira.Content;

/// <summary>Stamps, reactions and mini avatars: for each row of the table its poses, its artwork, and the parameter that puts them together.</summary>
internal sealed class AvatarImageSets : Generator
{
    private const string Table = "content/tables/avatar-images.csv";
    private const string Motions = "content/avatars/motion";

    /// <summary>Metres from the middle of a stamp to each of two avatars.</summary>
    private const float PairOffset = .2f;

    private static readonly BodyShape[] Bodies = [BodyShape.F001, BodyShape.M001];

    /// <summary>
    /// Kinds decides which rows of the table a product takes; a row whose kind is in none of these
    /// lists produces nothing. Only the first takes pairs.
    /// </summary>
    private static readonly Product[] Products =
    [
        new("AvatarStamp", "AS", "PS", ["stamp", "pair"], Size: 512, "Head", Above: -.075f, Distance: 2.05f),
        new("ReactionStamp", "ReactionStamp", "ReactionStamp", ["reaction"], Size: 256, "Head", Above: .02f, Distance: 1.5f),
        new("MiniAvatar", "MiniAvatar", "MiniAvatar", ["mini"], Size: 512, "Hips", Above: .04f, Distance: 4.7f, Width: 256),
        new("AvatarPrint", "AP", "AP", ["print"], Size: 1000, "Hips", Above: .04f, Distance: 4.7f, Folder: "Debug/AvatarPrint"),
    ];

    public override IReadOnlyList<string> Sources => [Table, StampArt.Translations, Motions, Palette.Table, FontFiles.Folder];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        var rows = CsvRows.Read(Path.Combine(project.Root, Table));
        using var art = new StampArt(project);
        foreach (var product in Products)
        {
            // A new Set for each product, because its lists end up in that product's own parameter
            // bundle.
            var set = new Set(product, project, output);
            foreach (var row in rows.Where(row => product.Kinds.Contains(row["kind"])))
                set.Add(row, art);
            set.Finish();
        }
    }

    /// <param name="Folder">The folder of its parameter bundle.</param>
    /// <param name="Width">For images that are not square.</param>
    /// <param name="Above">From the focused bone to the middle of the image, in metres.</param>
    private sealed record Product(
        string Name,
        string Prefix,
        string PosePrefix,
        string[] Kinds,
        int Size,
        string Focus,
        float Above,
        float Distance,
        string Folder = "AvatarImage",
        int? Width = null
    );

    private sealed class Set(Product product, ProjectFolder project, ContentOutput output)
    {
        private readonly List<string> _parameters = [];
        private readonly List<XElement> _lettering = [];

        public void Add(IReadOnlyDictionary<string, string> row, StampArt art)
        {
            // Padded to four digits, so id 7 of the first product becomes AS0007; an id that is
            // not a number throws.
            var number = $"{int.Parse(row["id"]):0000}";
            var name = product.Prefix + number;
            var isPair = row["kind"] == "pair";
            var hasWords = row["en"] != "";
            // A row without light has no artwork: its three names are empty, nothing is painted,
            // and Layer leaves the attributes out. With words, the front refers to the English
            // texture; the other languages are reached through the lettering list.
            var (back, mask, front) =
                row["light"] == "" ? ("", "", "") : (name + "_Back", name + "_Mask", name + (hasWords ? "_Front_en" : "_Front"));
            if (back != "")
            {
                // Only pairs get a name for the servers, made from the id as the table has it,
                // without padding.
                Paint(back, art.Back(row), isPair ? $"{row["id"]}_back" : null);
                Paint(mask, art.Mask(row), null);
                // With words there is one front per language, such as AS0007_Front_en. Otherwise
                // the loop runs once with an empty language, and TrimEnd drops the underscore left
                // over, giving AS0007_Front as above.
                foreach (var language in hasWords ? Localizer.AvailableLanguageList : [""])
                    Paint($"{name}_Front_{language}".TrimEnd('_'), art.Front(row, language), isPair ? $"{row["id"]}_{language}" : null);
            }
            foreach (var body in Bodies)
            {
                // The body code is part of the name because the same motion is worked out
                // separately for each body.
                var pose = $"{product.PosePrefix}{number}_{row["name"]}_{body.Code}";
                var turn = float.Parse(row["turn"], CultureInfo.InvariantCulture);
                Pose(pose, row, body, mirrored: false);
                if (isPair)
                    Pose(pose + "_Guest", row, body, mirrored: true);
                // A pair has its artwork in layers of its own, behind and in front of two avatars.
                // The guest uses the mirrored pose with opposite turn and offset: a turn of 15
                // gives camera angles of 195 for the owner and 165 for the guest. A non-zero
                // offset also moves the camera 15 percent further away. A single avatar carries
                // back and front as attributes of its one layer.
                XElement[] layers = isPair
                    ?
                    [
                        Layer("Background", 0, ("backgroundTextureNameList", back)),
                        Avatar("Guest", 1, pose + "_Guest", mask, -turn, -PairOffset),
                        Avatar("Owner", 2, pose, mask, turn, PairOffset),
                        Layer("Foreground", 3, ("foregroundTextureNameList", front)),
                    ]
                    : [Avatar("Owner", 1, pose, mask, turn, 0, ("backgroundTextureNameList", back), ("foregroundTextureNameList", front))];
                // Kept without the ".xml" that Put adds to the name of the written file, so the
                // bundle parameter lists the assets' own paths.
                _parameters.Add($"{AssetPaths.Root}Parameters/AvatarImage/{product.Name}/{name}_{row["name"]}_{body.Code}.asset");
                Put(
                    _parameters[^1],
                    new XElement(
                        "AvatarImageParameter",
                        new XAttribute("resolution", $"{product.Width ?? product.Size} {product.Size}"),
                        new XElement("AvatarImageLayerList", layers)
                    )
                );
                // Runs once per body, so a row with words adds an item for each body, and both
                // list the same textures in all languages.
                if (hasWords)
                    _lettering.Add(
                        Xml.Element(
                            "Item",
                            ("id", row["id"]),
                            ("original", body.Code),
                            ("textureNames", string.Join(' ', Localizer.AvailableLanguageList.Select(language => $"{name}_Front_{language}")))
                        )
                    );
            }
        }

        /// <summary>
        /// Call once, after the last Add: paths and lettering added later would be missing from the
        /// bundle parameter.
        /// </summary>
        public void Finish() =>
            Put(
                $"{AssetPaths.Root}Parameters/{product.Folder}/{product.Name}ParameterBundle.asset",
                new XElement(
                    "AvatarImageParameterBundle",
                    new XAttribute("parameters", string.Join(' ', _parameters)),
                    new XElement("SupportedLanguageTextureList", _lettering)
                )
            );

        private string Bundle => "avatar/images/" + product.Name.ToLowerInvariant();

        /// <summary>
        /// Attributes with an empty string are dropped, which is how rows without artwork end up
        /// without texture and mask names. Numbers and booleans pass the test, even 0 and false.
        /// </summary>
        private static XElement Layer(string type, int order, params (string Name, object Value)[] more) =>
            Xml.Element("Item", [("type", type), ("order", order), .. more.Where(attribute => attribute.Value is not "")]);

        /// <param name="aside">How far the camera looks past the avatar, to the right.</param>
        private XElement Avatar(string type, int order, string pose, string mask, float turn, float aside, params (string, object)[] more) =>
            Layer(
                type,
                order,
                [
                    ("focusType", product.Focus),
                    ("focusTargetOffset", FormattableString.Invariant($"{aside} {product.Above} 0")),
                    ("cameraRotation", FormattableString.Invariant($"2 {180 + turn} 0")),
                    ("cameraDistance", product.Distance * (aside == 0 ? 1 : 1.15f)),
                    ("poseName", pose),
                    ("avatarMaskTextureName", mask),
                    ("isThickOutline", true),
                    .. more,
                ]
            );

        /// <summary>The weights of a face in the order of its blend shapes, from "mouthSmile=100 eyeBlink_L=100".</summary>
        private static string Weights(IEnumerable<string> shapes, string face)
        {
            // A pair applies to a shape whose name contains a point followed by the pair's name,
            // and the first match wins. Because this is a search within the text, "mouthSmile"
            // also matches a longer name that starts so after the point. Shapes that no pair
            // matches get "0", so the result has one weight per shape.
            var weights = face.Split(' ').Select(pair => pair.Split('=')).ToArray();
            return string.Join(' ', shapes.Select(shape => Array.Find(weights, pair => shape.Contains('.' + pair[0]))?[1] ?? "0"));
        }

        private void Pose(string name, IReadOnlyDictionary<string, string> row, BodyShape body, bool mirrored)
        {
            // The column must hold exactly two words, separated by one space; anything else stops
            // the run with the name of the row.
            if (row["pose"].Split(' ') is not [var motion, var time])
                throw new ContentException($"{Table}: the pose of {row["name"]} is a motion and a time.");
            // The motion is mirrored while it is read, before it is fitted to the skeleton of this
            // body.
            var clip = new MotionClip(Motion.Read(Path.Combine(project.Root, Motions), motion, mirrored), new BodySkeleton(body));
            var pose = clip.MakePose(float.Parse(time, CultureInfo.InvariantCulture));
            // Mirroring must also swap the sides of the face. The detour over "_?" is needed
            // because turning "_L" straight into "_R" would mix it with the "_R" already there,
            // and the next step would make both left. So "eyeBlink_L=100" becomes
            // "eyeBlink_R=100".
            var face = mirrored ? row["face"].Replace("_L", "_?").Replace("_R", "_L").Replace("_?", "_R") : row["face"];
            // The weights carry no names, only positions, so they depend on the order of the lists
            // in FaceShapes. The eyebrows use the first two shapes of the eyes.
            pose.Add(
                new XAttribute("faceEyesWeights", Weights(FaceShapes.Eyes, face)),
                new XAttribute("faceMouthWeights", Weights(FaceShapes.Mouth, face)),
                new XAttribute("eyebrowsWeights", Weights(FaceShapes.Eyes[..2], face))
            );
            Put($"{AssetPaths.Root}Parameters/Pose/{body.Code}/AvatarImage/{product.Name}/{name}.asset", pose);
        }

        /// <param name="served">Its name on the servers, which combine the stamps of two users.</param>
        private void Paint(string name, byte[] png, string? served)
        {
            output.WriteBundled(Bundle, $"{AssetPaths.Root}Textures/AvatarImage/{product.Name}/{name}.png", png);
            // Null means that the picture goes into the bundle only.
            if (served != null)
                output.WriteServed($"stamps/{served}.png", png);
        }

        private void Put(string path, XElement asset) => output.WriteBundled(Bundle, path + ".xml", Xml.Text(asset));
    }
}
