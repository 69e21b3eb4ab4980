/*
 * Writes one draft into its item's bundle. Write builds the PartModel and saves it, then Template
 * describes the object that uses it, and MaterialFor writes materials and textures while the
 * template is being put together. Optional tables follow for colours, adjustment, spring bones and
 * heels. AvatarParts creates one instance for each draft and runs its jobs in parallel, so the
 * colours and the output are shared between threads.
 */
using System.Globalization;
using System.Xml.Linq;

namespace Tesmira.Content;

/// <summary>Writes all files of a part: the model, the template that gives it materials and components, and its tables.</summary>
internal sealed class PartFiles(PartDraft part, AvatarItem item, ItemColors colors, ContentOutput output, string bundle)
{
    /// <summary>How far the closet's sliders go: enough to fit an accessory to any hair, and to wear it at a rakish angle.</summary>
    private const string AdjustRange =
        """<AdjustTransformParameter scaleMin="0.6" scaleMax="1.6" positionMin="-0.12 -0.12 -0.12" positionMax="0.12 0.12 0.12" rotationMin="-90 -180 -90" rotationMax="90 180 90" />""";

    private readonly string _body = part.Body.Shape.Code;

    public void Write()
    {
        // A part with too many points fails here, and one with a point that is not finite fails in
        // model.Write, both before any of its files is written.
        var model = new PartModel(part);
        var path = AssetPaths.Part(_body, part.Slot, part.Name);
        // The model must be written before the template: writing it fills BoneNames, and until
        // then Template would list no bones.
        output.WriteBundled(bundle, path + ".glb", model.Write());
        output.WriteBundled(bundle, path + ".xml", Xml.Text(Template(model, path)));
        // Colours apply to cloth alone, so a part without that surface gets no table even if its
        // item has one.
        if (model.Surfaces.Contains(Surface.Cloth) && colors.TableFor(item.Code) is { } table)
            output.WriteBundled(bundle, AssetPaths.Colors(_body, part.Slot, part.Name), table);
        if (part.IsAccessory)
            output.WriteBundled(bundle, $"{AssetPaths.Root}Parameters/Avatar/{_body}/AdjustTransform/{part.Name}.asset.xml", AdjustRange);
        if (part.Chains.Count + part.Colliders.Count > 0)
            output.WriteBundled(bundle, AssetPaths.Dynamics(_body, part.Slot, part.Name), SpringBoneTable.Write(part.Chains, part.Colliders));
        // No file is written for an angle of 0.
        if (part.HeelAngle > 0)
            output.WriteBundled(
                bundle,
                AssetPaths.Parameter(_body, "HeelSole", part.Name) + ".xml",
                Xml.Text(new XElement("HeelSoleParameter", new XAttribute("heelAngle", part.HeelAngle)))
            );
    }

    private XElement Template(PartModel model, string path)
    {
        // The order matters: materials stand in the order of the mesh's surfaces, one for each.
        // Joining them also runs MaterialFor once per surface, which writes the files. As a space
        // separates the paths, none may contain one.
        var materials = string.Join(' ', model.Surfaces.Select(surface => MaterialFor(surface, model, path)));
        // An accessory has no skin in its model, so it gets a plain renderer and no bone names.
        var mesh = part.IsAccessory
            ? new XElement(
                "Object",
                new XAttribute("name", model.MeshName),
                new XElement("MeshRenderer", new XAttribute("sharedMaterials", materials)),
                new XElement("PartMeshView")
            )
            : new XElement(
                "Object",
                new XAttribute("name", model.MeshName),
                new XElement("SkinnedRenderer", new XAttribute("sharedMaterials", materials)),
                new XElement(
                    "PartSkinnedMeshView",
                    new XAttribute("rootBoneName", "Root"),
                    new XAttribute("bonesName", string.Join(' ', model.BoneNames))
                )
            );
        var view = new XElement("SlotPartView", new XAttribute("views", model.MeshName));
        var root = new XElement("Use", new XAttribute("template", path + ".glb"), new XAttribute("name", part.Name), view);
        // The part's skeleton starts with the body's bones, and its own follow. PartModel.IsOwn
        // relies on the same order.
        var ownBones = part.Skeleton.Bones.Skip(part.Body.Skeleton.Bones.Count).Select(bone => bone.Name).ToList();
        if (ownBones.Count > 0)
        {
            // The view already hangs in the root, yet this still reaches the output: XElement
            // takes in an element without a parent as it is and does not copy it.
            view.Add(new XAttribute("skeleton", "."));
            root.Add(SkeletonLists.Element(ownBones));
        }
        root.Add(mesh);
        return root;
    }

    /// <summary>
    /// Returns the path the template refers to. Cloth and irises get files of their own, named
    /// after the part; any other surface points to a material that AvatarShaders writes.
    /// </summary>
    private string MaterialFor(Surface surface, PartModel model, string path)
    {
        // A path ending in X.prefab gives X_Cloth.mat here, and WriteMaterial stores it as
        // X_Cloth.mat.xml.
        var material = path.Replace(".prefab", "_" + surface) + ".mat";
        switch (surface)
        {
            case Surface.Cloth:
                var attributes = colors.DefaultsFor(item.Code).ToList();
                // Without a mask there are no painted folds either, since PartModel sets both
                // together. The material then has just the item's default colours.
                if (model.Mask != null)
                {
                    var mask = path.Replace(".prefab", "_Mask.png");
                    output.WriteBundled(bundle, mask, model.Mask);
                    attributes.Add(("_CostumeLayerColorMask1", mask));
                }
                if (model.Creases != null)
                {
                    var creases = path.Replace(".prefab", "_Creases0001.png");
                    output.WriteBundled(bundle, creases, model.Creases);
                    attributes.Add(("_MainTex", creases));
                }
                if (Avatars.AssetIdPrefix.IsCreatorBase(item.Code))
                {
                    // The item creator puts a user's image on the chest. On other parts, these numbers move it off the cloth.
                    var uvTransform = part.Slot == "Trunk" ? model.ChestPlace : new Vector4(1, 1, 9, 9);
                    // Invariant formatting keeps the decimal point on every machine. A culture
                    // with decimal commas would write 0,5 for 0.5.
                    attributes.Add(
                        ("_CostumeLayerTexUV1", FormattableString.Invariant($"{uvTransform.X} {uvTransform.Y} {uvTransform.Z} {uvTransform.W}"))
                    );
                }
                WriteMaterial(material, AvatarShaders.Costume, attributes);
                return material;
            case Surface.RightIris or Surface.LeftIris:
                material = path.Replace(".prefab", surface == Surface.LeftIris ? "_IrisL.mat" : "_IrisR.mat");
                var texture = path.Replace(".prefab", "_Iris0001.png");
                // Both irises use one picture, and the right one writes it, so a part with a left
                // iris relies on having a right one too.
                if (surface == Surface.RightIris)
                    output.WriteBundled(bundle, texture, part.IrisPicture);
                WriteMaterial(material, AvatarShaders.Iris, [("_IrisTex", texture)]);
                return material;
            default:
                return AssetPaths.Materials + surface + ".mat";
        }
    }

    /// <summary>
    /// Each property becomes an attribute, so the item's defaults must not already hold one that
    /// MaterialFor adds, such as _MainTex: a duplicate throws.
    /// </summary>
    private void WriteMaterial(string path, string shader, IEnumerable<(string Property, string Value)> values) =>
        output.WriteBundled(
            bundle,
            path + ".xml",
            Xml.Text(new XElement("Material", new XAttribute("shader", shader), values.Select(value => new XAttribute(value.Property, value.Value))))
        );
}
