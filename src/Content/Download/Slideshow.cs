/*
 * Stages, photographs and composes the slides, then writes them with a JSON list of their names.
 * For each slide, Photograph dresses and poses one person at a time in a single shared studio, and
 * Draw lays the photos and bubbles over the background. Positions are in window units and are
 * scaled to pixels only when drawn.
 */
using System.Text.Json;
using Engine;
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>The images that the Download window shows during a download: what awaits the user, without any text to translate.</summary>
internal sealed class Slideshow : Generator
{
    private const string Folder = "app_image/download_content/";

    /// <summary>In units of the window. Short windows show only the upper 500.</summary>
    private const int Width = 375;
    private const int Height = 720;
    /// <summary>
    /// Pictures are 1125 by 2160 pixels. The studio has the same size, so a photo's pixels fall one
    /// to one on the slide's.
    /// </summary>
    private const int Scale = 3;

    /// <summary>
    /// The order counts: slides are listed in it, the first is also built in, and people who come
    /// later in a slide stand in front of earlier ones.
    /// </summary>
    private static readonly Slide[] Slides =
    [
        new(
            "hello",
            0xcfe0f6,
            [new("Lila", "Hello", Second: 1.0f, UnitsPerMetre: 478, Top: 1.85f, Turn: -10)],
            [new(28, 62, "heart_fill", 0xcf1f3f)]
        ),
        new(
            "dress",
            0xf9dbe2,
            [
                new("Yuna To0005:1 Bo0002:2 Sh0002:1", "", 0.5f, 301, 2.02f, 16, -106),
                new("Yuna Ha0005:#c08a68#62342a#f6d6b4 To0007:1 Bo0003:1 Sh0003:1 AH0003:1", "", 0.5f, 301, 2.02f, -16, 106),
                new("Yuna", "VSign", 1.2f, 332, 1.90f, 0),
            ],
            [new(34, 52, "coathanger_fill", 0x14264a)]
        ),
        new(
            "live",
            0xdcd9f5,
            [new("Kai", "VSign", 1.2f, 433, 2.01f, 12, 18)],
            [new(20, 330, "chat_3_fill", 0x4dc0eb, Words: 5), new(20, 394, "heart_fill", 0xcf1f3f, Words: 3), new(28, 62, "radar_fill", 0x14264a)]
        ),
        new(
            "friends",
            0xffe9b8,
            [
                new("Sora", "ByeBye", 1.0f, 310, 2.03f, -14, 90),
                new("Ren", "Clap", 1.0f, 310, 2.03f, 14, -100),
                new("Mio", "VSign", 1.2f, 339, 1.88f, 0),
            ],
            [new(34, 52, "game_2_fill", 0x14264a)]
        ),
    ];

    public override bool RunsLast => true;

    public override IReadOnlyList<string> Sources => ["content/avatars/items.csv", FirstLooks.Table];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        using var studio = new Studio(project, Width * Scale, Height * Scale);
        // Names must be unique in the table, as ToDictionary throws on a second one.
        var looks = CsvRows.Read(Path.Combine(project.Root, FirstLooks.Table)).ToDictionary(look => look["name"]);
        foreach (var slide in Slides)
        {
            // All photos of a slide exist before it is drawn; Draw takes them over and disposes
            // them.
            using var bitmap = Draw(project, slide, [.. slide.People.Select(person => Photograph(studio, person, looks))]);
            var file = Picture.Jpeg(bitmap);
            output.WriteServed($"{Folder}{slide.Name}.jpg", file);
            if (slide == Slides[0])
                output.WriteBuiltIn($"Tesmira/Images/Download/{slide.Name}.jpg", file); // built in, because it is shown before anything is downloaded
        }
        // Gives {"images":["hello.jpg","dress.jpg","live.jpg","friends.jpg"]}, names without the
        // folder.
        output.WriteServed(
            Folder + "slideshow_master.json",
            JsonSerializer.SerializeToUtf8Bytes(new { images = Slides.Select(slide => slide.Name + ".jpg") })
        );
    }

    private static SKBitmap Draw(ProjectFolder project, Slide slide, SKBitmap[] people) =>
        Picture.Draw(
            Width * Scale,
            Height * Scale,
            Ink.Rgb(slide.Background),
            canvas =>
            {
                // From here on everything is in window units, so the bubbles need no scaling of
                // their own.
                canvas.Scale(Scale);
                // It begins at 96 and is as high as the window, so it ends at 816 and its lower
                // corners lie outside the picture.
                Bubble.DrawShape(canvas, SKRect.Create(24, 96, Width - 48, Height), 72, Ink.Rgb(0xffffff, .5f));
                foreach (var (person, photo) in slide.People.Zip(people))
                {
                    using var image = SKImage.FromBitmap(photo);
                    canvas.DrawImage(image, SKRect.Create(person.Aside, 0, Width, Height), SKSamplingOptions.Default);
                    photo.Dispose();
                }
                foreach (var bubble in slide.Bubbles)
                {
                    using var icon = SKBitmap.Decode(IconPictures.Draw(project, bubble.Icon));
                    bubble.Draw(canvas, icon);
                }
            }
        );

    private static SKBitmap Photograph(Studio studio, Person person, IReadOnlyDictionary<string, IReadOnlyDictionary<string, string>> looks)
    {
        // The first word names the row of the table; an unknown name throws.
        var look = looks[person.Look.Split(' ')[0]];
        // What follows the name keeps its leading space, which separates it from the row's items:
        // "Yuna To0005:1" adds " To0005:1".
        using var mannequin = studio.Dress(look["body"], look["skin"], look["items"] + person.Look[look["name"].Length..]);
        // Without a motion the person only stands there, with a weaker smile.
        mannequin.Smile(person.Motion == "" ? .6f : 1);
        if (person.Motion != "")
            mannequin.Play(studio.Motion(person.Motion, look["body"]));
        // Comes after Play, so that the motion has run for this many seconds when the photo is
        // taken.
        studio.Simulate(person.Second);
        // The metres that the picture covers from top to bottom. For "hello" that is 720 / 478 =
        // 1.51, and with the top at 1.85 the middle lies at 1.10.
        var height = Height / person.UnitsPerMetre;
        var middle = new System.Numerics.Vector3(0, person.Top - height / 2, 0);
        // The clear background lets the large bubble show around the person.
        return studio.Photograph(middle, height, person.Turn, 3, Color.Clear);
    }
}
