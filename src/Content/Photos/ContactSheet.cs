using Engine;
using SkiaSharp;
using Tesmira.Avatars;

namespace Tesmira.Content;

/// <summary>Pictures of many looks on one sheet, to judge them at a glance.</summary>
internal sealed class ContactSheet(ProjectFolder project)
{
    private const int Width = 480;
    private const int Height = 640;

    private static readonly Dictionary<string, View> Views = new()
    {
        ["face"] = new(.09f, .42f, 0, 3, FromHead: true),
        ["side"] = new(.09f, .44f, 78, 3, FromHead: true),
        ["quarter"] = new(.09f, .44f, 38, 4, FromHead: true),
        ["temple"] = new(.09f, .44f, -48, 4, FromHead: true),
        ["collar"] = new(-.13f, .34f, -16, 8, FromHead: true),
        ["ear"] = new(.09f, .44f, 112, 3, FromHead: true),
        ["nape"] = new(.02f, .56f, 165, 6, FromHead: true),
        ["bust"] = new(-.095f, .96f, -16, 6, FromHead: true),
        ["full"] = new(.82f, 1.90f, 14, 4),
        ["dusk"] = new(.82f, 1.90f, 14, 4, Light: new(1, .84f, .75f)),
        ["room"] = new(-.24f, 1.05f, 0, 28, FromHead: true),
        ["profile"] = new(.82f, 1.90f, 90, 2),
        ["back"] = new(.82f, 1.90f, 200, 4),
        ["behind"] = new(1.08f, .95f, 110, 6),
        ["legs"] = new(.55f, 1.0f, 20, 6),
        ["legs-side"] = new(.55f, 1.0f, 80, 6),
        ["feet"] = new(.12f, .40f, 35, 16),
    };

    /// <summary>Photographs each look in each view, side by side, and saves the sheet. Extras are blend shapes with their weight, or
    /// a motion and the second at which it is caught.</summary>
    public void Save(
        string file,
        IReadOnlyList<(string Body, string Skin, string Items)> looks,
        IReadOnlyList<string> views,
        IReadOnlyList<(string Name, float Value)> extras
    )
    {
        using var studio = new Studio(project, Width, Height);
        using var sheet = new SKBitmap(Width * looks.Count, Height * views.Count);
        using var canvas = new SKCanvas(sheet);
        foreach (var (column, look) in looks.Index())
        {
            using var mannequin = studio.Dress(look.Body, look.Skin, look.Items);
            var seconds = 1.2f;
            foreach (var (name, value) in extras)
                if (name.Contains('.'))
                    mannequin.SetBlendShape(name, value);
                else
                {
                    mannequin.Play(studio.Motion(name, look.Body), AvatarAnimationLayer.FullBody);
                    seconds = value;
                }
            studio.Simulate(seconds);
            foreach (var (row, view) in views.Index())
            {
                var (up, height, turn, rise, fromHead, light) = Views[view];
                var target = new Vector3(0, up, 0) + (fromHead ? mannequin.Head : default);
                App.Graphics.LightColor = light ?? Color.White;
                using var picture = studio.Photograph(target, height, turn, rise, new Color(.87f, .89f, .96f));
                canvas.DrawBitmap(picture, column * Width, row * Height, SKSamplingOptions.Default);
            }
            Console.WriteLine($"{look.Body} {look.Items}: {mannequin.Triangles} triangles");
        }
        File.WriteAllBytes(file, Picture.Png(sheet));
    }

    /// <summary>How the camera stands: at what height, from the ground or the head, how much it sees, from where, and in what light.</summary>
    private sealed record View(float Up, float Height, float Turn, float Rise, bool FromHead = false, Color? Light = null);
}
