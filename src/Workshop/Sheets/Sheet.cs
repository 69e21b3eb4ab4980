/*
 * Gathers bitmaps in titled rows and writes them as one PNG. A caller begins a row, adds pictures
 * to it from left to right, begins the next, and saves once at the end. The sheet owns what it is
 * given, since saving disposes the pictures, so a caller must not use one afterwards.
 */
using SkiaSharp;
using Tesmira.Content;

namespace Tesmira.Workshop;

/// <summary>Pictures in rows, each row with its name, saved as one picture.</summary>
internal sealed class Sheet
{
    private const int TitleHeight = 18;

    private readonly List<(string Title, List<SKBitmap> Pictures)> _rows = [];

    public void BeginRow(string title) => _rows.Add((title, []));

    public void Add(SKBitmap picture) => _rows[^1].Pictures.Add(picture);

    /// <summary>Saves the sheet and frees its pictures.</summary>
    public void Save(string file)
    {
        // As wide as the widest row and as high as all together: three rows of 240-pixel pictures
        // take 3 * (18 + 240) = 774. Max throws when there are no rows, or a row without pictures.
        using var sheet = new SKBitmap(_rows.Max(WidthOf), _rows.Sum(HeightOf));
        using var canvas = new SKCanvas(sheet);
        using var typeface = SKTypeface.FromFile(Directory.GetFiles(Path.Combine(AppSetup.ContentFolder, "built-in/Fonts"), "Medium.*")[0]);
        using var font = new SKFont(typeface, TitleHeight - 5);
        using var ink = new SKPaint { Color = SKColors.Black, IsAntialias = true };
        canvas.Clear(SKColors.White);
        var top = 0;
        foreach (var row in _rows)
        {
            // DrawText takes the baseline, here 13 pixels below the row's top.
            canvas.DrawText(row.Title, 4, top + TitleHeight - 5, SKTextAlign.Left, font, ink);
            var left = 0;
            foreach (var picture in row.Pictures)
            {
                canvas.DrawBitmap(picture, left, top + TitleHeight, SKSamplingOptions.Default);
                left += picture.Width;
            }
            top += HeightOf(row);
        }
        foreach (var picture in _rows.SelectMany(static row => row.Pictures))
            picture.Dispose();
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllBytes(file, Picture.Png(sheet));
        Console.WriteLine(file);

        static int WidthOf((string Title, List<SKBitmap> Pictures) row) => row.Pictures.Sum(static picture => picture.Width);
        static int HeightOf((string Title, List<SKBitmap> Pictures) row) => TitleHeight + row.Pictures.Max(static picture => picture.Height);
    }
}
