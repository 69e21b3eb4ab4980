using SkiaSharp;

namespace Tesmira.Content;

/// <summary>
/// Backgrounds and floors that avatars wear: each is a template of "content/backgrounds", whose name ends with its slot. Some show a
/// texture that is painted here.
/// </summary>
internal sealed class Backgrounds : Generator
{
    private const string Folder = "content/backgrounds";
    private const string Bundle = "backgrounds";

    public override IReadOnlyList<string> Sources => [Folder];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        foreach (var file in Directory.GetFiles(Path.Combine(project.Root, Folder), "*.xml"))
        {
            var name = Path.GetFileNameWithoutExtension(file);
            var slot = name[(name.LastIndexOf('_') + 1)..];
            output.WriteBundled(Bundle, AssetPaths.Background(slot, name) + ".xml", File.ReadAllText(file));
        }
        AddTexture("Background/Bg0002_Gallery0001", GalleryWall.Paint());
        AddTexture("Background/Bg0004_Night0001", Scenery.Night());
        AddTexture("Background/Bg0005_Blossom0001", Scenery.Blossom());
        AddTexture("Floor/Fl0004_Tiles0001", Scenery.Tiles());
        AddTexture("Floor/Fl0002_Oak0001", OakFloor.Paint());
        AddTexture("Floor/Fl0002_Oak0002", OakFloor.Paint(color: 1));

        void AddTexture(string name, SKBitmap bitmap)
        {
            output.WriteBundled(Bundle, $"{AssetPaths.Root}Textures/Background/{name}.png", Picture.Png(bitmap));
            bitmap.Dispose();
        }
    }
}
