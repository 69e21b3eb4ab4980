using SkiaSharp;
using Tesmira.Avatars;

namespace Tesmira.Content;

/// <summary>
/// Photographs every item for the closet, alone where it can stand alone, and gives every emote an icon. The servers have an image of each
/// item in each of its colours, for the closet, gachas and shops.
/// </summary>
internal sealed class ClosetIcons : Generator
{
    public const int Size = ClosetIconImage.IconSize;
    private const float ScaleRatio = .86f;

    /// <summary>Eyes are blue: their first colour is a grey that looks lifeless.</summary>
    private const int EyeColor = 8;

    /// <summary>What the mannequin wears besides an item of the category.</summary>
    private static readonly Dictionary<string, string> WornBesides = new()
    {
        ["Hair"] = $"FE0001:{EyeColor} FM0002",
        ["Wig"] = $"FE0001:{EyeColor} FM0002 Ha0001:3",
        ["Eyebrows"] = "FE0004:1",
    };

    private static readonly Dictionary<string, string> EmoteIcons = new()
    {
        ["GE0003"] = "hands_clapping_fill",
        ["GE0004"] = "pray_fill",
        ["GE0005"] = "finger_victory_fill",
        ["GE0006"] = "wave_hand_fill",
        ["GE0007"] = "thumb_up_2_fill",
        ["GE0008"] = "celebrate_fill",
        ["GE0009"] = "thought_fill",
        ["GE0010"] = "question_fill",
        ["GE0011"] = "fitness_fill",
        ["GE0012"] = "heart_fill",
        ["WE0001"] = "flower_2_fill",
        ["WE0002"] = "run_fill",
        ["WE0003"] = "music_2_fill",
        ["WE0004"] = "yoga_fill",
    };

    public override bool RunsLast => true;

    public override IReadOnlyList<string> Sources => ["content/avatars/items.csv", ItemColors.Table];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        using var studio = new Studio(project, Size, Size);
        var colors = new ItemColors(project);
        foreach (var item in AvatarItem.ReadAll(project).Where(item => item.IsInCloset))
        {
            IReadOnlyList<string> shown = item.Category is "Hair" or "Eyes"
                ? ColorUtil.Default10Colors
                : [.. colors.SwatchesFor(item.Code).DefaultIfEmpty("#ffffff")];
            var png = Draw(item, item.Category == "Eyes" ? EyeColor : 1, shown[0]);
            output.WriteBundled(BundleOf(item), $"{AssetPaths.Root}Images/ClosetIcon/{item.Thumbnail}.png", png);
            if (item.IsBlank)
                continue;
            foreach (var (index, circle) in shown.Index())
            {
                var image = index == 0 ? png : Draw(item, index + 1, circle);
                foreach (var body in item.Bodies)
                    output.WriteServed($"parts_set_thumbnail/{item.CodeName(body)}_{index + 1:0000}.png", image);
            }
        }

        byte[] Draw(AvatarItem item, int color, string shown)
        {
            using var icon =
                item.IsBlank ? CrossedCircle()
                : item.Category == "AvatarEmote" ? Icon(project, EmoteIcons[item.Code])
                : item.Category is "Background" or "Floor" ? BackgroundIcon.Draw(item, Size, color, SKColor.Parse(shown))
                : Photograph(studio, item, color);
            return Picture.Png(icon);
        }
    }

    /// <summary>Emotes have their own bundle: the stage keeps their icons in memory for good, and with them the rest of that bundle.</summary>
    private static string BundleOf(AvatarItem item) => item.Category == "AvatarEmote" ? "emote-icons" : "closet-icons";

    private static SKBitmap Photograph(Studio studio, AvatarItem item, int color)
    {
        using var mannequin = studio.Dress("F001", "0002", $"{WornBesides.GetValueOrDefault(item.Category)} {item.Code}:{color}".Trim());
        using var model = new IconModel(mannequin.Character, item.Code, Enum.Parse<PartsSetCategory>(item.Category), item.Slots);
        model.Isolate();
        // Open eyes are so large that all of these would look alike.
        if (item.Category.StartsWith("Decal", StringComparison.Ordinal))
            model.CloseEyes();
        try
        {
            return Studio.UprightCopy(model.Photograph(ScaleRatio).ToTexture());
        }
        catch (InvalidDataException)
        {
            throw new ContentException($"The icon of {item.Code} {item.Name} shows nothing.");
        }
    }

    /// <summary>The icon of this name in the text colour.</summary>
    private static SKBitmap Icon(ProjectFolder project, string name)
    {
        using var white = SKBitmap.Decode(IconPictures.Draw(project, name));
        using var ink = new SKPaint { ColorFilter = SKColorFilter.CreateBlendMode(Ink.Rgb(0x14264a), SKBlendMode.SrcIn) };
        return Picture.Draw(
            white.Width,
            white.Height,
            SKColors.Transparent,
            canvas => canvas.DrawBitmap(white, 0, 0, SKSamplingOptions.Default, ink)
        );
    }

    /// <summary>A crossed circle.</summary>
    private static SKBitmap CrossedCircle() =>
        Picture.Draw(
            Size,
            Size,
            SKColors.Transparent,
            canvas =>
            {
                var ink = Ink.Line(Ink.Rgb(0xb4b2c4), 12);
                canvas.DrawCircle(128, 128, 66, ink);
                canvas.DrawLine(82, 174, 174, 82, ink);
            }
        );
}
