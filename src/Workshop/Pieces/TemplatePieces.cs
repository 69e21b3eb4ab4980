/*
 * Loads the built-in templates that hold a Graphic and lays them out in pages of four by four.
 * Sheet keeps the list and rebuilds the children of one scene object whenever the page number
 * changes; Show fills one cell for each template. The step that turns all pages only sets that
 * number, so it takes the same path as the user.
 */
namespace Tesmira.Workshop;

/// <summary>Templates as they are written, without what code makes of them.</summary>
internal static class TemplatePieces
{
    private const int Across = 4;
    private const int PerPage = Across * Across;
    private static readonly Vector2 Cell = new(375, 667);

    private static readonly string BuiltIn = Path.Combine(AppSetup.ContentFolder, "built-in");

    /// <summary>All of the interface, sixteen at a time.</summary>
    [Piece("Look/All templates")]
    private static async Task Sheet(Bench bench)
    {
        await bench.ClearSceneAsync();
        var templates = FindInterface().ToList();
        // Dividing as float keeps the last, partly filled page: 33 templates give 2.06, so 3
        // pages.
        var page = bench.Number("Page", 1, 1, MathF.Ceiling((float)templates.Count / PerPage));
        var sheet = new SceneObject("Sheet");
        // Values that fall on the same whole page don't build the sheet again.
        page.Select(static page => (int)page)
            .DistinctUntilChanged()
            .Subscribe(page =>
            {
                sheet.DestroyChildren();
                foreach (var (index, template) in templates.Skip((page - 1) * PerPage).Take(PerPage).Index())
                    Show(template, sheet, index);
            });
        bench.Step(
            "Turn all pages",
            async () =>
            {
                // Rounds up in whole numbers, to the same last page as above: (33 + 15) / 16 is 3.
                for (var next = 1; next <= (templates.Count + PerPage - 1) / PerPage; next++)
                {
                    page.Value = next;
                    await App.Frame.Delay(0.3f, bench.Lifetime);
                }
            }
        );
    }

    /// <summary>
    /// Sorted, so that a template keeps its place from run to run.
    /// </summary>
    private static IEnumerable<ObjectTemplate> FindInterface() =>
        from file in Directory.EnumerateFiles(Path.Combine(BuiltIn, "Tesmira/Prefabs"), "*.xml", SearchOption.AllDirectories).Order()
        let template = App.Assets.TryLoad<ObjectTemplate>(Path.ChangeExtension(Path.GetRelativePath(BuiltIn, file), null).Replace('\\', '/'))
        where template != null && template.Root.GetBelow<Graphic>(inactiveToo: true) != null
        select template;

    private static void Show(ObjectTemplate template, SceneObject sheet, int index)
    {
        var cell = new SceneObject(template.Name, sheet);
        var canvas = cell.Add<Canvas>();
        // Four cells each way, 1500 by 2668.
        canvas.ReferenceSize = Cell * Across;
        // Nothing begins to work before the sheet has taken out what needs the program.
        var place = new SceneObject("Place", cell) { Active = false };
        place.Add<Mask>();
        place.Add<Image>().Color = new Color(.81f, .88f, .96f);
        place.Rect.SetSize(Cell - new Vector2(20));
        // Columns run from -1.5 to 1.5 and rows from 1.5 down, around the middle. Index 5 is
        // column 1, row 1, so (-0.5, 0.5) cells.
        place.Rect.Position = new Vector2(index % Across - 1.5f, 1.5f - index / Across) * Cell;
        var shown = AssetViewer.Strip(template, place);
        shown.Active = true;
        place.Active = true;
        // What code will fill in stands for itself.
        foreach (var text in shown.GetAllBelow<PlainText>(inactiveToo: true))
            if (text.Text == "")
                text.Text = text.Owner.Name == "Label" ? text.Owner.Parent!.Name : text.Owner.Name;
    }
}
