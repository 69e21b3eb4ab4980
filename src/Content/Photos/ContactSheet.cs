using Engine;
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>Pictures of many looks on one sheet, to judge them at a glance.</summary>
internal sealed class ContactSheet(ProjectFolder project)
{
    private const int Width = 480;
    private const int Height = 640;

    private static readonly Dictionary<string, (Vector3 Target, float Height, float Turn, float Rise)> Views = new()
    {
        ["face"] = (new(0, 1.385f, 0), .42f, 0, 3),
        ["side"] = (new(0, 1.385f, 0), .44f, 78, 3),
        ["quarter"] = (new(0, 1.385f, 0), .44f, 38, 4),
        ["bust"] = (new(0, 1.20f, 0), .96f, -16, 6),
        ["full"] = (new(0, .82f, 0), 1.78f, 14, 4),
        ["back"] = (new(0, .82f, 0), 1.78f, 200, 4),
        ["feet"] = (new(0, .12f, 0), .40f, 35, 16),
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
        var outfit = new Outfit(project);
        using var sheet = new SKBitmap(Width * looks.Count, Height * views.Count);
        using var canvas = new SKCanvas(sheet);
        foreach (var (column, look) in looks.Index())
        {
            var mannequin = outfit.Dress(look.Body, look.Skin, look.Items);
            var seconds = 1.2f;
            foreach (var (name, value) in extras)
                if (name.Contains('.'))
                    mannequin.Shape(name, value);
                else
                {
                    mannequin.Play(name);
                    seconds = value;
                }
            studio.Wait(seconds);
            var up = new Vector3(0, look.Body == "M001" ? .09f : 0, 0);
            foreach (var (row, view) in views.Index())
            {
                var (target, height, turn, rise) = Views[view];
                using var picture = studio.Photograph(target + up, height, turn, rise, new Color(.87f, .89f, .96f));
                canvas.DrawBitmap(picture, column * Width, row * Height, SKSamplingOptions.Default);
            }
            Console.WriteLine($"{look.Body} {look.Items}: {mannequin.Triangles} triangles");
            mannequin.Leave();
        }
        File.WriteAllBytes(file, Picture.Png(sheet));
    }
}
