/*
 * Writes the skeletons of both bodies: one human-body description that they share, then for each
 * body a glb of bare nodes and an XML template that refers to it, and finally the spring bones of
 * F001. Make drives this and builds one BodySkeleton per body. Model and Template both read that
 * object, so the list of bone names in the template matches the nodes in the glb.
 */
using System.Xml.Linq;

namespace Tesmira.Content;

/// <summary>The skeleton of each body, on which the program puts an avatar together.</summary>
internal sealed class AvatarSkeletons : Generator
{
    private const string HumanBody = AssetPaths.Root + "Parameters/Avatar/HumanBody.asset";
    private const string CommonDynamics = "F001_Common_Trunk";

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        // Written once, outside the loop, since the bone names are the same in both bodies; each
        // template's Animator points to it through HumanBody.
        output.WriteBundled("avatar/human-body", HumanBody + ".xml", Xml.Text(HumanBones.Element()));
        foreach (var shape in (BodyShape[])[BodyShape.F001, BodyShape.M001])
        {
            var skeleton = new BodySkeleton(shape);
            var bundle = $"avatar/{shape.Code}/skeleton".ToLowerInvariant();
            var path = AssetPaths.Skeleton(shape.Code);
            output.WriteBundled(bundle, path + ".glb", Model(skeleton, shape));
            output.WriteBundled(bundle, path + ".xml", Xml.Text(Template(skeleton, shape, path)));
        }
        // Only F001 has a bust whose skin is weighted to these bones, so only its bundle receives
        // a table of swinging chains, one for each side.
        var swing = SpringBoneTable.Write([
            .. ((string[])["Left", "Right"]).Select(side => new SpringBoneChain([side + "Breast1"], side + "Breast2", 1800, .8f, .05f, 7, [])),
        ]);
        output.WriteBundled("avatar/f001/skeleton", AssetPaths.Dynamics("F001", "Trunk", CommonDynamics), swing);
    }

    private static byte[] Model(BodySkeleton skeleton, BodyShape shape)
    {
        var writer = new GlbWriter();
        var root = writer.AddNode(shape.Code + "_Base_Skeleton", -1, Matrix4x4.Identity);
        // Holds the writer's node number for each bone, at the bone's own index. A parent is
        // looked up here, so it must stand before its children in the skeleton; a bone with a
        // negative parent hangs on the extra root node.
        var nodes = new List<int>();
        for (var bone = 0; bone < skeleton.Bones.Count; bone++)
        {
            var (name, parent, _) = skeleton.Bones[bone];
            nodes.Add(writer.AddNode(name, parent < 0 ? root : nodes[parent], skeleton.Local(bone)));
        }
        return writer.Finish();
    }

    /// <summary>
    /// Colliders name their bones as plain text, so renaming a bone in BodySkeleton means changing
    /// it here too. Breast2 exists in both skeletons, even without a bust.
    /// </summary>
    private static XElement Template(BodySkeleton skeleton, BodyShape shape, string path) =>
        new(
            "Use",
            new XAttribute("template", path + ".glb"),
            new XAttribute("name", shape.Code + "_Base_Skeleton"),
            new XElement("Animator", new XAttribute("controller", AvatarMotion.ControllerOf(shape.Code)), new XAttribute("body", HumanBody)),
            new XElement("CharacterView", new XAttribute("skeleton", ".")),
            SkeletonLists.Element([.. skeleton.Bones.Select(bone => bone.Name)]),
            Collider("Head", "HeadGiftCollider", "-0.13 0 0", new XElement("SphereCollider", new XAttribute("radius", ".13"))),
            Collider(
                "Hips",
                "HipGiftCollider",
                "0 0 0",
                new XElement("CapsuleCollider", new XAttribute("radius", ".125"), new XAttribute("height", ".5"))
            ),
            Collider("LeftBreast2", "LeftBreastCollider", "0 0 0", new XElement("SphereCollider", new XAttribute("radius", ".07"))),
            Collider("RightBreast2", "RightBreastCollider", "0 0 0", new XElement("SphereCollider", new XAttribute("radius", ".07")))
        );

    /// <summary>A collider of the body for falling gifts.</summary>
    private static XElement Collider(string bone, string name, string at, XElement collider) =>
        new("Object", new XAttribute("name", bone), new XElement("Object", new XAttribute("name", name), new XAttribute("at", at), collider));
}
