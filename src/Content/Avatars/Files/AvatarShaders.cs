/*
 * Writes the shaders of avatars and the materials that do not belong to a single part. Make first
 * bundles the shader files, then a few materials that consist of a shader name alone, and last one
 * material for each row of Shared. PartFiles refers to those last ones by path without writing
 * them, and uses the two public names for the cloth and iris materials it writes itself.
 */
using System.Xml.Linq;

namespace Tesmira.Content;

/// <summary>The toon shaders of avatars, and the materials that all parts share.</summary>
internal sealed class AvatarShaders : Generator
{
    public const string Costume = "BRELM/Toon/Avatar/AvatarToon Costume 1";
    public const string Iris = "BRELM/Toon/Avatar/AvatarToon Iris";

    private const string Folder = "content/avatars/shaders";

    /// <summary>
    /// The surface's name becomes the file name that PartFiles.MaterialFor builds, so a new surface
    /// needs a row here unless that method gives it a case of its own. Ramp may stand below this
    /// table because it is a property; a static field there would not be set yet.
    /// </summary>
    private static readonly (Surface Surface, string Shader, (string, string)[] Values)[] Shared =
    [
        (Surface.Skin, "Default", [Ramp]),
        (Surface.Face, "Face", [Ramp, ("_MainTex", AssetPaths.Materials + "Face0001.png")]),
        (Surface.Hair, "Hair", []),
        (Surface.Fringe, "Fringe", [("_ColorEffectMultiplyIntensity1", "0.3")]),
        (Surface.Painted, "Painted", []),
        (Surface.Mouth, "Painted", [("_MainTex", AssetPaths.Materials + "Mouth0001.png")]),
        (Surface.Lash, "Line", []),
        (Surface.Brow, "Line", [("_BaseHairColor", "#977469"), ("_ShadowHairColor", "#140c0a")]),
    ];

    /// <summary>The skin that is seen before one is chosen.</summary>
    private static (string, string) Ramp => ("_GradationMap1", SkinRamps.PathOf("0002"));

    public override IReadOnlyList<string> Sources => [Folder];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        var folder = Path.Combine(project.Root, Folder);
        // The pattern also matches names ending in .part.glsl, so those are filtered out by hand.
        foreach (var file in Directory.GetFiles(folder, "*.glsl").Where(file => !file.EndsWith(".part.glsl")))
            output.WriteBundled("shader", $"{AssetPaths.Root}Shaders/Avatar/{Path.GetFileName(file)}", ShaderFile.Whole(project, file));
        foreach (
            var (material, shader) in (ReadOnlySpan<(string, string)>)
                [
                    ("FaceDecalRenderMaterial", "FaceDecals"),
                    ("BeardRenderTexture", "Beard"),
                    ("Avatar/VrmSolid", "VrmSolid"),
                    ("Avatar/VrmBlended", "VrmBlended"),
                ]
        )
            output.WriteBundled(
                "avatar/materials",
                $"{AssetPaths.Root}Materials/{material}.mat.xml",
                Xml.Text(new XElement("Material", new XAttribute("shader", "BRELM/Toon/Avatar/" + shader)))
            );
        foreach (var (surface, shader, values) in Shared)
        {
            var material = new XElement("Material", new XAttribute("shader", "BRELM/Toon/Avatar/AvatarToon " + shader));
            // A property may appear only once in a row, as XElement throws on a duplicate
            // attribute.
            material.Add(values.Select(value => new XAttribute(value.Item1, value.Item2)));
            output.WriteBundled("avatar/materials", $"{AssetPaths.Materials}{surface}.mat.xml", Xml.Text(material));
        }
    }
}
