/*
 * Renders two PNG images. Make sets each canvas size and background, and the draw methods lay down
 * bubble shapes before the icons that go on top. Both take their icons through DrawTinted, which
 * gets a white picture from IconPictures and recolours it. The wallpaper's size follows from its
 * grid, and the number of filled cells must fit the list of icons.
 */
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>The window's icon, and the wallpaper beside the pages of a wide one: faint bubbles with icons of what one can do here.</summary>
internal sealed class WindowPictures : Generator
{
    private const int Cell = 120;
    private const int CellsAcross = 4;
    private static readonly string[] Icons = ["heart", "chat_3", "gift", "music_2", "fish", "star", "coathanger", "game_2"];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        output.WriteBuiltIn("Tesmira/Images/Window/Icon.png", Picture.Png(128, 128, SKColors.Transparent, canvas => DrawIcon(project, canvas)));
        var size = Cell * CellsAcross;
        output.WriteBuiltIn(
            "Tesmira/Images/Window/Wallpaper.png",
            Picture.Png(size, size, Ink.Rgb(0x0d2f5e), canvas => DrawWallpaper(project, canvas))
        );
    }

    private static void DrawIcon(ProjectFolder project, SKCanvas canvas)
    {
        Bubble.DrawShape(canvas, SKRect.Create(4, 4, 120, 120), 40, Ink.Rgb(0x4dc0eb));
        // Ten pixels shorter than the shape beneath it, whose lighter colour stays visible as a
        // rim at the bottom.
        Bubble.DrawShape(canvas, SKRect.Create(4, 4, 120, 110), 40, Ink.Rgb(0x0d2f5e));
        DrawTinted(project, canvas, "radar", SKRect.Create(22, 17, 84, 84), SKColors.White);
    }

    private static void DrawWallpaper(ProjectFolder project, SKCanvas canvas)
    {
        // Alternate cells, as on a chessboard: 8 of the 16, one for each entry of Icons. A larger
        // grid needs more icons, or Icons[index] runs past the end.
        var cells =
            from row in Enumerable.Range(0, CellsAcross)
            from column in Enumerable.Range(0, CellsAcross)
            where (row + column) % 2 == 0
            select (row, column);
        foreach (var (index, (row, column)) in cells.Index())
        {
            canvas.Save();
            canvas.Translate((column + .5f) * Cell, (row + .5f) * Cell);
            // Tilts by -10, 0 and 10 degrees in turn, around the cell's centre, which is now the
            // origin.
            canvas.RotateDegrees(index % 3 * 10 - 10);
            Bubble.DrawShape(canvas, SKRect.Create(-32, -32, 64, 64), 22, Ink.Rgb(0x163c72));
            DrawTinted(project, canvas, Icons[index], SKRect.Create(-17, -17, 34, 34), Ink.Rgb(0x2c5f9e));
            canvas.Restore();
        }
    }

    private static void DrawTinted(ProjectFolder project, SKCanvas canvas, string icon, SKRect area, SKColor color)
    {
        // SrcIn below keeps only the alpha of this picture and takes the colour from the tint. An
        // unknown name ends in a ContentException.
        using var image = SKImage.FromEncodedData(IconPictures.Draw(project, icon + "_fill"));
        using var tint = new SKPaint { ColorFilter = SKColorFilter.CreateBlendMode(color, SKBlendMode.SrcIn), IsAntialias = true };
        canvas.DrawImage(image, area, new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear), tint);
    }
}
