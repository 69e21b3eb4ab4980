/*
 * Lays out photographs of models and drawings of SVG files as a labelled grid in one PNG. Save
 * resolves the paths to project sources, collects the cells in the order in which they appear, and
 * hands them to Draw, which fills the grid row by row and disposes the bitmaps. A detailed model
 * adds three cells to a grid of three columns, so each such model has a row of its own.
 */
using SkiaSharp;

namespace Tesmira.Content;

/// <summary>
/// A contact sheet of the models and SVG pictures in a folder. Up to three models are each shown from three sides, once with an avatar.
/// </summary>
internal sealed class ThingSheet(ProjectFolder project)
{
    private const int Width = 1560;
    private const int MaxModelsInDetail = 3;

    /// <param name="paths">Folders or files below "content/bundled".</param>
    public void Save(string file, IReadOnlyList<string> paths)
    {
        var sources = paths.SelectMany(SourcesAt).ToList();
        var models = sources.Where(source => source.EndsWith(ModelName.Extension)).ToList();
        var isDetailed = models.Count is > 0 and <= MaxModelsInDetail;
        // Both counts divide the width evenly: cells measure 1560 / 3 = 520 or 1560 / 4 = 390
        // pixels.
        var columns = isDetailed ? 3 : 4;
        var cells = new List<(string Label, SKBitmap Picture)>();
        var front = new Shot(Width / columns, Width / columns, Fill: .86f);
        using var studio = new ThingStudio(project);
        foreach (
            var model in isDetailed ? models.Select(source => new ModelName(source)) : models.SelectMany(source => ModelName.AllIn(project, source))
        )
        {
            var picture = studio.Photograph(model.AssetPath, front);
            // The studio's triangle count belongs to its latest photograph, so it is read before
            // the next one.
            cells.Add(($"{Path.GetFileNameWithoutExtension(model.AssetPath)}, {studio.Triangles} triangles", picture));
            if (!isDetailed)
                continue;
            cells.Add(("", studio.Photograph(model.AssetPath, front with { Turn = -105, Rise = 14 })));
            cells.Add(("", studio.Photograph(model.AssetPath, front with { Rise = 10 }, withAvatar: true)));
        }
        // Pictures follow all models, so they can't shift the rows of three.
        foreach (var svg in sources.Where(source => source.EndsWith(".svg")))
            cells.Add((Path.GetFileName(svg), SvgPicture.Draw(project, svg, new Palette(project))));
        if (cells.Count == 0)
            throw new ContentException($"There is no model and no picture in {string.Join(", ", paths)}.");
        File.WriteAllBytes(file, Draw(cells, columns));
    }

    private IEnumerable<string> SourcesAt(string path)
    {
        // A path that exists on disk is made relative to the project root; any other is taken as
        // lying below the bundled folder.
        var source = Path.Exists(path) ? Path.GetRelativePath(project.Root, path).Replace('\\', '/') : BundledFile.Folder + path;
        return project.Has(source) ? [source] : project.FilesIn(source);
    }

    private byte[] Draw(List<(string Label, SKBitmap Picture)> cells, int columns)
    {
        var size = Width / columns;
        using var typeface = SKTypeface.FromFile(Directory.GetFiles(Path.Combine(project.Output, "built-in/Fonts"), "Medium.*")[0]);
        using var font = new SKFont(typeface, 15);
        using var ink = Ink.Fill(Ink.Rgb(0x56637f));
        // The height rounds up to whole rows: 5 cells in 4 columns give (5 + 3) / 4 = 2.
        return Picture.Png(
            Width,
            (cells.Count + columns - 1) / columns * size,
            Ink.Rgb(0xeaf0fb),
            canvas =>
            {
                foreach (var (i, (label, picture)) in cells.Index())
                {
                    var cell = SKRect.Create(i % columns * size, i / columns * size, size, size);
                    canvas.DrawBitmap(picture, cell.AspectFit(picture.Info.Size), new SKSamplingOptions(SKFilterMode.Linear));
                    canvas.DrawText(label, cell.Left + 10, cell.Bottom - 8, SKTextAlign.Left, font, ink);
                    picture.Dispose();
                }
            }
        );
    }
}
