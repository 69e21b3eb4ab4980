using Engine;
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>Photographs every item for the closet, alone where it can stand alone, and gives every emote a sign.</summary>
internal sealed class ClosetIcons : Generator
{
    public const int Size = 256;
    private const float Filled = .86f;

    private static readonly View Face = new(new(0, .042f, .10f), .170f, 0);

    /// <summary>
    /// Where the camera looks for a category or one item, from the head, and what is worn besides. Without a height the whole item is framed.
    /// </summary>
    private static readonly Dictionary<string, View> Views = new()
    {
        ["Hair"] = new(default, 0, -18, "FE0001:1 FM0002"),
        ["Wig"] = new(default, 0, -38, "FE0001:1 FM0002 Ha0001:3"),
        ["ColorContact"] = new(new(0, .078f, .10f), .160f, 0),
        ["DecalCheek"] = Face,
        ["DecalMole"] = Face,
        ["DecalTattoo"] = Face,
        ["Beard"] = Face,
        ["AccessoryEars"] = new(new(.110f, .035f, 0), .120f, -42),
        ["AccessoryBody"] = new(default, 0, 160),
        ["AB0003"] = new(default, 0, 110),
        ["AA0001"] = new(default, 0, 70),
        ["Ea0003"] = new(new(.125f, .075f, 0), .140f, -32),
        ["Bo0006"] = new(new(0, -.60f, 0), .54f, -18),
        ["SC0003"] = new(new(0, -.44f, 0), .90f, -18),
        ["Eyes"] = new(new(0, .078f, .10f), .160f, 0),
        ["Eyebrows"] = new(new(0, .098f, .10f), .160f, 0, "FE0004:1"),
        ["FaceMouth"] = new(new(0, .012f, .09f), .090f, 0),
        ["Ears"] = new(new(.110f, .067f, 0), .120f, -62),
        ["Bo0001"] = new(new(0, -.525f, 0), .36f, -18), // without the socks
        ["Bo0002"] = new(new(0, -.525f, 0), .42f, -18),
        ["Bo0005"] = new(new(0, -.59f, 0), .50f, -18),
        ["SC0001"] = new(new(0, -.395f, 0), .82f, -18),
    };

    private static readonly string[] OnFace =
    [
        "Eyes",
        "Eyebrows",
        "FaceMouth",
        "Ears",
        "ColorContact",
        "DecalCheek",
        "DecalMole",
        "DecalTattoo",
        "Beard",
        "AccessoryEars",
    ];
    private static readonly string[] HeadSlots = ["Rearhead", "Ears", "FaceEyes", "Eyebrows", "FaceMouth"];

    private static readonly Dictionary<string, string> EmoteSigns = new()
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

    public override bool IsLast => true;

    public override IReadOnlyList<string> Sources => ["content/avatars/items.csv"];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        using var studio = new Studio(project, Size, Size);
        foreach (var item in AvatarItem.ReadAll(project).Where(item => item.IsInCloset))
        {
            using var icon = Draw(project, studio, item, item.Category == "Hair" ? 10 : 1);
            output.Bundled("closet-icons", $"{AssetPaths.Root}Images/ClosetIcon/{item.Thumbnail}.png", Picture.Png(icon));
        }
    }

    public static SKBitmap Draw(ProjectFolder project, Studio studio, AvatarItem item, int color) =>
        item.IsBlank ? Nothing()
        : item.Category == "AvatarEmote" ? Sign(project, EmoteSigns[item.Code])
        : Photograph(studio, item, color);

    private static SKBitmap Photograph(Studio studio, AvatarItem item, int color)
    {
        if (item.Category is "Background" or "Floor")
            return BackgroundIcon.Draw(item, Size);
        var view = Views.GetValueOrDefault(item.Code) ?? Views.GetValueOrDefault(item.Category) ?? new View(default, 0, -18);
        using var mannequin = studio.Dress("F001", "0002", $"{view.Worn} {item.Code}:{color}".Trim());
        if (item.Slots.Contains("LeftNails"))
            return PhotographHand(studio, mannequin);
        var isHair = item.Category is "Hair" or "Wig";
        if (OnFace.Contains(item.Category))
            mannequin.ShowOnly([.. HeadSlots, .. item.Slots], withSkin: true);
        else
            mannequin.ShowOnly(isHair ? [.. HeadSlots, .. item.Slots] : item.Slots, withSkin: isHair);
        mannequin.Hold(upright: OnFace.Contains(item.Category));
        var (target, height) = view.Height > 0 ? (mannequin.Head + view.Target, view.Height) : mannequin.Frame();
        using var picture = studio.Photograph(target, height, view.Turn, OnFace.Contains(item.Category) ? 0 : 6, Color.Clear);
        return Fit(picture) ?? throw new ContentException($"The icon of {item.Code} {item.Name} shows nothing.");
    }

    /// <summary>The back of the left hand, from above.</summary>
    private static SKBitmap PhotographHand(Studio studio, Mannequin mannequin)
    {
        mannequin.ShowOnly(["LeftArm", "LeftHand", "LeftNails"], withSkin: true);
        mannequin.Hold(upright: true);
        using var picture = studio.Photograph(mannequin.PlaceOf("LeftHandMiddle2"), .11f, -60, 65, Color.Clear);
        return Fit(picture) ?? throw new ContentException("The icon of nails shows nothing.");
    }

    /// <summary>Cuts the empty border off and puts the rest in the middle, with round corners; null when nothing is left.</summary>
    private static SKBitmap? Fit(SKBitmap picture)
    {
        var (left, top, right, bottom) = (picture.Width, picture.Height, 0, 0);
        foreach (var (place, pixel) in picture.Pixels.Index())
            if (pixel.Alpha > 8)
            {
                var (x, y) = (place % picture.Width, place / picture.Width);
                (left, top, right, bottom) = (Math.Min(left, x), Math.Min(top, y), Math.Max(right, x + 1), Math.Max(bottom, y + 1));
            }
        if (right <= left)
            return null;
        var scale = Size * Filled / Math.Max(right - left, bottom - top);
        var (width, height) = ((right - left) * scale, (bottom - top) * scale);
        return Picture.Draw(
            Size,
            Size,
            SKColors.Transparent,
            canvas =>
            {
                var place = SKRect.Create((Size - width) / 2, (Size - height) / 2, width, height);
                canvas.ClipRoundRect(new SKRoundRect(place, 28), antialias: true);
                using var image = SKImage.FromBitmap(picture);
                canvas.DrawImage(image, new SKRect(left, top, right, bottom), place, new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
            }
        );
    }

    /// <summary>The icon of this name in the colour of texts.</summary>
    private static SKBitmap Sign(ProjectFolder project, string name)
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
    private static SKBitmap Nothing() =>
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

    private sealed record View(Vector3 Target, float Height, float Turn, string Worn = "");
}
