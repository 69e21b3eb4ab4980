/*
 * Draws the pictures of a visit into a grid and writes it as one JPEG file. The first picture sets
 * the size of all cells, so the others are stretched to its shape if theirs differs. Cells fill
 * the rows from left to right in the order of the list, which must hold at least one.
 */
using SkiaSharp;

namespace Tesmira.Workshop;

/// <summary>Many pictures in one, side by side, large enough to read, so that a person can look through them. Those with a fault have a red title.</summary>
internal static class ContactSheet
{
    private const int SheetWidth = 3000;
    private const int PictureArea = 432 * 768;
    private const int Gap = 10;
    private const int TitleHeight = 30;

    public static void Save(string file, IReadOnlyList<Opened> cells)
    {
        using var first = SKImage.FromEncodedData(cells[0].Picture);
        // Keeps the area of a cell the same for any shape of window: 540x960 gives 432 by 768, so
        // six columns of 442 fit into 3000.
        var width = (int)MathF.Sqrt(PictureArea * (float)first.Width / first.Height);
        var height = width * first.Height / first.Width;
        var columns = SheetWidth / (width + Gap);
        // Rounds up, so that a last row that is not full still gets its space: 14 cells in six
        // columns take 3 rows.
        var rows = (cells.Count + columns - 1) / columns;
        using var surface = SKSurface.Create(new SKImageInfo(columns * (width + Gap), rows * (height + TitleHeight + Gap)));
        using var font = new SKFont(SKTypeface.Default, 20);
        using var ink = new SKPaint { IsAntialias = true };
        surface.Canvas.Clear(SKColors.White);
        foreach (var (i, cell) in cells.Index())
        {
            var x = i % columns * (width + Gap);
            var y = i / columns * (height + TitleHeight + Gap);
            ink.Color = cell.Faults == "" ? SKColors.Black : SKColors.Red;
            var title = $"{cell.User}: {cell.Way.Split(" > ")[^1]}";
            surface.Canvas.DrawText(title[..(int)font.BreakText(title, width)], x, y + TitleHeight - 6, SKTextAlign.Left, font, ink);
            using var picture = SKImage.FromEncodedData(cell.Picture);
            surface.Canvas.DrawImage(picture, SKRect.Create(x, y + TitleHeight, width, height), new SKSamplingOptions(SKCubicResampler.Mitchell));
        }
        using var sheet = surface.Snapshot();
        File.WriteAllBytes(file, sheet.Encode(SKEncodedImageFormat.Jpeg, 85).ToArray());
    }
}
