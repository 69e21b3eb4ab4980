/*
 * Lays out the interface's templates from the built-in content, each in a cell with its path.
 * OnStart picks the files that hold a template with at least one graphic, and Show builds the
 * cell. Show activates the cell's place last, when the components that need services are gone and
 * the empty texts are filled.
 */
namespace Tesmira.Desktop.TestScenes;

/// <summary>Shows every template of the interface as it is written: without what would need the rest of the program.</summary>
internal sealed class TemplateSheet : Component
{
    /// <summary>
    /// Searched in this order; the files are sorted within each folder, not across both.
    /// </summary>
    private static readonly string[] Folders = ["Look", "Tesmira/Prefabs"];

    [Authored]
    private readonly ObjectTemplate _cell;

    [Authored]
    private readonly SceneObject _cells;

    protected override void OnStart()
    {
        Localizer.Setup(null, "en", null);
        var root = Path.Combine(AppSetup.ContentFolder, "built-in");
        foreach (
            var file in Folders.SelectMany(folder => Directory.GetFiles(Path.Combine(root, folder), "*.xml", SearchOption.AllDirectories).Order())
        )
        {
            // Makes the file's path an asset path: on Windows, "Look\Dialog.xml" becomes
            // "Look/Dialog".
            var path = Path.ChangeExtension(Path.GetRelativePath(root, file), null).Replace('\\', '/');
            if (
                !IsSprite(file)
                && App.Assets.Load<ObjectTemplate>(path) is { } template
                && template.Root.GetAllBelow<Graphic>(inactiveToo: true).Any()
            )
                Show(path, template);
        }
    }

    private void Show(string path, ObjectTemplate template)
    {
        var cell = _cell.Create(_cells);
        cell.Find("Path")!.Require<PlainText>().Text = path;
        var place = cell.Find("Place")!;
        var shown = template.Create(place);
        // The array is complete before the first component is destroyed, so the search does not
        // run over a tree that changes.
        foreach (var component in shown.GetAllBelow<Component>(inactiveToo: true).ToArray().Where(NeedsServices))
            component.DestroyNow();
        // Windows fill the program's window, and what code will fill in stands for itself.
        if (shown.GetBelow<Canvas>(inactiveToo: true) != null)
        {
            // Anchors from (0, 0) to (1, 1) without offsets stretch the window over its place in
            // the cell.
            shown.Rect.AnchorMin = default;
            shown.Rect.AnchorMax = Vector2.One;
            shown.Rect.OffsetMin = default;
            shown.Rect.OffsetMax = default;
        }
        // A text named "Label" takes its parent's name, so one below "SaveButton" reads
        // "SaveButton"; others show their own.
        foreach (var text in shown.GetAllBelow<PlainText>(inactiveToo: true))
            if (text.Text == "")
                text.Text = text.Owner.Name == "Label" ? text.Owner.Parent!.Name : text.Owner.Name;
        place.Active = true;
    }

    private static bool IsSprite(string file) => File.ReadAllText(file).StartsWith("<Sprite", StringComparison.Ordinal);

    /// <summary>
    /// Keeps texts, graphics, controls and whatever comes from the assembly of Component itself.
    /// Any other component counts as needing services.
    /// </summary>
    public static bool NeedsServices(Component component) =>
        component is not (LocalisedText or Graphic or Control) && component.GetType().Assembly != typeof(Component).Assembly;
}
