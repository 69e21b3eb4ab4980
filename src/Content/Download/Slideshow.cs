using System.Text.Json;
using Engine;
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>The pictures that the Download window shows meanwhile: what awaits the user, without a word to translate.</summary>
internal sealed class Slideshow : Generator
{
    private const string Folder = "app_image/download_content/";

    /// <summary>In units of the window. Low windows show the upper 500 of them.</summary>
    private const int Width = 375;
    private const int Height = 720;
    private const int Scale = 3;

    private static readonly Slide[] Slides =
    [
        new(
            "hello",
            0xcfe0f6,
            [new("F001 0002 Ha0003:6 FE0001:5 Eb0001:6 FM0002 To0004:1 Bo0002:1 AH0001:1", "ByeBye", 1.0f, 478, 1.85f, -10)],
            [new(28, 62, "heart_fill", 0xcf1f3f)]
        ),
        new(
            "dress",
            0xf9dbe2,
            [
                new("F001 0002 Ha0004:3 FE0003:4 Eb0001:3 FM0002 To0005:1 Bo0002:2 Sh0002:1", "", 0.5f, 301, 2.02f, 16, -106),
                new("F001 0002 Ha0005:3 FE0003:4 Eb0001:3 FM0002 To0007:1 Bo0003:1 Sh0003:1 AH0003:1", "", 0.5f, 301, 2.02f, -16, 106),
                new("F001 0002 Ha0004:3 FE0003:4 Eb0001:3 FM0005 SC0001:1 Sh0002:1", "VSign", 1.2f, 332, 1.90f, 0),
            ],
            [new(34, 52, "coathanger_fill", 0x14264a)]
        ),
        new(
            "live",
            0xdcd9f5,
            [new("M001 0002 Ha0002:7 FE0004:8 Eb0002:7 FM0002 To0007:1 Bo0003:2", "VSign", 1.2f, 433, 2.01f, 12, 18)],
            [new(20, 330, "chat_3_fill", 0x4dc0eb, Words: 5), new(20, 394, "heart_fill", 0xcf1f3f, Words: 3), new(28, 62, "radar_fill", 0x14264a)]
        ),
        new(
            "friends",
            0xffe9b8,
            [
                new("M001 0005 Ha0002:1 FE0001:3 Eb0002:1 FM0002 To0003:2 Bo0005:2 Sh0001:2 AH0002:2", "ByeBye", 1.0f, 310, 2.03f, -14, 90),
                new("M001 0003 Ha0006:2 FE0002:8 Eb0001:3 FM0002 To0004:4 Bo0004:1 Sh0001:3 AG0001:1", "Clap", 1.0f, 310, 2.03f, 14, -100),
                new("F001 0001 Ha0001:5 FE0005:9 Eb0003:5 FM0003 To0005:1 Bo0002:2 Sh0002:1", "VSign", 1.2f, 339, 1.88f, 0),
            ],
            [new(34, 52, "game_2_fill", 0x14264a)]
        ),
    ];

    public override bool IsLast => true;

    public override IReadOnlyList<string> Sources => ["src/Content/Download", "src/Content/Photos", "content/avatars/items.csv"];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        using var studio = new Studio(project, Width * Scale, Height * Scale);
        foreach (var slide in Slides)
        {
            using var picture = Draw(project, slide, [.. slide.People.Select(person => Photograph(studio, person))]);
            var file = Picture.Jpeg(picture);
            output.Served($"{Folder}{slide.Name}.jpg", file);
            if (slide == Slides[0])
                output.BuiltIn($"Tesmira/Images/Download/{slide.Name}.jpg", file); // there before the first byte has come
        }
        output.Served(
            Folder + "slideshow_master.json",
            JsonSerializer.SerializeToUtf8Bytes(new { images = Slides.Select(slide => slide.Name + ".jpg") })
        );
    }

    private static SKBitmap Draw(ProjectFolder project, Slide slide, SKBitmap[] people) =>
        Picture.Draw(
            Width * Scale,
            Height * Scale,
            Ink.Rgb(slide.Ground),
            canvas =>
            {
                canvas.Scale(Scale);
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

    private static SKBitmap Photograph(Studio studio, Person person)
    {
        var look = person.Look.Split(' ', 3);
        using var mannequin = studio.Dress(look[0], look[1], look[2]);
        if (person.Motion != "")
            mannequin.Play(studio.Motion(person.Motion, look[0]));
        studio.Wait(person.Second);
        var height = Height / person.UnitsPerMetre;
        var middle = new System.Numerics.Vector3(0, person.Top - height / 2, 0);
        return studio.Photograph(middle, height, person.Turn, 3, Color.Clear);
    }
}
