/*
 * Registers the engine's own formats. AddTo ties file extensions to loaders and XML root elements
 * to readers, while FormatOfDataAsset builds a format on demand from a root element's class. XML
 * that describes plain fields goes through Fill. Both kinds of template, XML and GLB, go through
 * Template, which wraps the building of the tree in a callback and turns its errors into reports.
 */
using System.Xml.Linq;

namespace Engine;

/// <summary>The files that the engine reads on its own: templates, data assets, images, sprites, materials, shaders and models.</summary>
internal sealed class EngineFormats(AppHost host, Assets assets)
{
    /// <summary>Extensions of image files.</summary>
    public static readonly string[] Pictures = ["png", "jpg", "jpeg", "webp"];

    /// <summary>
    /// Made on first use. The shared options supply the classes if they can; otherwise this
    /// instance makes its own set from the same assemblies.
    /// </summary>
    private readonly Lazy<AuthoredClasses> _classes = new(() =>
        host.Options.Shared?.ClassesOf(host.Options.ComponentAssemblies) ?? new AuthoredClasses(host.Options.ComponentAssemblies)
    );

    public void AddTo(AssetFormats formats)
    {
        foreach (var extension in Pictures)
        {
            // Each picture extension gets two formats, told apart by the type they produce.
            formats.Add(extension, new AssetFormat(typeof(Texture), (file, _) => file.TakePicture()));
            // The sprite asks for the texture of the same path through assets instead of taking
            // the picture from its own file.
            formats.Add(extension, new AssetFormat(typeof(Sprite), (file, _) => new SpriteFile { Texture = assets.Load<Texture>(file.Path) }.Make()));
        }
        formats.Add("glsl", new AssetFormat(typeof(Shader), (file, _) => host.Graphics.Shaders.Add(new TextAsset(file.Read()).Text, file.Path)));
        // A named part gives null here, because the parts of a model are the four types registered
        // below.
        formats.Add("glb", new AssetFormat(typeof(ObjectTemplate), (file, part) => part == null ? TemplateOf(file) : null));
        foreach (var type in (Type[])[typeof(Mesh), typeof(Material), typeof(Texture), typeof(AnimationClip)])
            formats.Add("glb", new AssetFormat(type, (file, part) => file.Model.Find(type, part)));

        foreach (var element in TemplateReader.Elements)
            assets.RegisterXml(element, ReadTemplate);
        assets.RegisterXml("Material", (root, path) => new MaterialFile(assets.Around, assets.ReadingOf(path)).Read(root));
        assets.RegisterXml("Sprite", (root, path) => Fill(new SpriteFile(), root, path).Make());
        assets.RegisterXml("SpriteAtlas", (root, path) => Fill(new SpriteAtlasFile(), root, path).Make());
    }

    /// <summary>Makes the data asset whose class the root element names; throws when there is none.</summary>
    public AssetFormat FormatOfDataAsset(string rootElement)
    {
        // Find gives null and a fault text for an unknown class; the text becomes the exception's
        // message.
        var type = _classes.Value.Find(rootElement, typeof(DataAsset), out var fault) ?? throw new FormatException(fault);
        return new AssetFormat(type, (file, _) => Fill((DataAsset)AuthoredType.Of(type).Make(), file.Xml, file.Path));
    }

    /// <summary>
    /// Finish must come after Read, and the same target is returned so that callers can chain Make.
    /// </summary>
    private T Fill<T>(T target, XElement root, string path)
        where T : class
    {
        var reading = assets.ReadingOf(path);
        reading.Read(target, root);
        reading.Finish();
        return target;
    }

    private ObjectTemplate ReadTemplate(XElement element, string path)
    {
        // Taken outside the callback and put back in force inside it, so the template is read
        // against the library that was current when it was requested.
        var library = assets.Around;
        return Template(
            path,
            template =>
            {
                using var _ = assets.UseLibrary(library);
                var reader = new TemplateReader(library, _classes.Value, assets.ReadingOf(path));
                // The root is assigned before Finish, which works on the complete tree.
                template.Root = reader.Read(element);
                reader.Finish(template.Root, element);
            }
        );
    }

    private ObjectTemplate TemplateOf(AssetFile file)
    {
        // Read outside the callback, so an error in getting the model reaches the caller instead
        // of the catch in Template.
        var model = file.Model;
        return Template(
            file.Path,
            template =>
            {
                var root = SceneObject.OutsideScene(template.Name);
                ModelTree.Make(model, root);
                // Assigned last: if ModelTree.Make throws, no half-built tree becomes the root.
                template.Root = root;
            }
        );
    }

    /// <summary>An error while the tree is made leaves an empty object in its place, so that the program can continue.</summary>
    private ObjectTemplate Template(string path, Action<ObjectTemplate> make) =>
        new(template =>
        {
            try
            {
                make(template);
            }
            catch (Exception error) when (error is not OutOfMemoryException)
            {
                assets.Report(new TemplateFault(path, 0, error.Message));
                if (template.IsBeingMade)
                    template.Root = SceneObject.OutsideScene(template.Name);
            }
        });
}
