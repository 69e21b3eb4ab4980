/*
 * Makes copies of the stage templates that can be loaded without their models, pictures and
 * animations. Write loads each XML file, has Strip edit the tree in place and saves it under the
 * same relative path below the target folder. Strip works from the root downwards: it prunes the
 * children, clears attributes and then settles the element's own template reference.
 */
using System.Xml.Linq;

namespace Tesmira.Worlds;

/// <summary>The stage of a real world, with its colliders, gates and seats, and without all that is only seen or needs a live.</summary>
internal static class PhysicalWorld
{
    /// <summary>
    /// Whatever is not listed here is removed, apart from objects, which Strip judges separately. A
    /// new component that matters to movement must be added, or it vanishes from the copies.
    /// </summary>
    private static readonly string[] KeptComponents =
    [
        "BoxCollider",
        "SphereCollider",
        "CapsuleCollider",
        "MeshCollider",
        "ViewTarget",
        "WalkTarget",
        "WholeThing",
        "WorldSeatView",
        "WorldRidableItem",
    ];
    private static readonly string[] RemovedAttributes =
    [
        "entryAnimation",
        "loopAnimation",
        "exitAnimation",
        "entryButtonImage",
        "exitButtonImage",
        "button",
    ];

    /// <summary>Writes the templates of all worlds into a folder from which the engine loads assets.</summary>
    public static void Write(string folder)
    {
        var sources = Path.Combine(AppContext.BaseDirectory, "Stages");
        foreach (var file in Directory.GetFiles(sources, "*.xml", SearchOption.AllDirectories))
        {
            // Asset names use forward slashes on every platform. The prefix also ensures that the
            // search for the last slash below finds one.
            var name = "MultiGames/" + Path.GetRelativePath(sources, file).Replace('\\', '/');
            var template = XDocument.Load(file).Root!;
            Strip(template, MyResources.Root + name[..name.LastIndexOf('/')]);
            var target = Path.Combine(folder, MyResources.Root + name);
            Directory.CreateDirectory(Path.GetDirectoryName(target)!);
            template.Save(target);
        }
    }

    private static void Strip(XElement element, string ownFolder)
    {
        // The array is a snapshot, as removing elements while walking the live tree would upset
        // the loop.
        foreach (var child in element.Elements().ToArray())
        {
            var isObject = child.Name.LocalName is "Object" or "Use";
            // An object with an anchor is dropped with all it contains, unless a ViewTarget is its
            // direct child. Kept components are not searched further.
            if (isObject && (child.Attribute("anchor") is null || child.Element("ViewTarget") is not null))
                Strip(child, ownFolder);
            else if (!KeptComponents.Contains(child.Name.LocalName))
                child.Remove();
        }
        foreach (
            var attribute in element.Elements().Attributes().Where(static attribute => RemovedAttributes.Contains(attribute.Name.LocalName)).ToArray()
        )
            attribute.Remove();
        if (element.Attribute("template") is not { } template)
            return;
        // A model is not available here, so its element becomes a plain object that keeps its
        // children and position. Other references are made absolute: "./a.xml" in
        // MultiGames/x/b.xml becomes MultiGames/x/a.xml below the root.
        if (template.Value.EndsWith(".model"))
        {
            element.Name = "Object";
            template.Remove();
        }
        else
            template.Value = template.Value.Replace("~/", MyResources.Root).Replace("./", ownFolder + "/");
    }
}
