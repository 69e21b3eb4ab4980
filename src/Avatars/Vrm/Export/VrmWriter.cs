/*
 * Builds the VRM 0.x extension around a model made from the avatar's tree and returns the bytes of
 * the file. WriteAsync gathers the humanoid bones, face clips, springs and materials as typed
 * objects, adds the remaining sections as JSON, and hangs the result on the model before writing
 * it. The sections refer to nodes, meshes, textures and collider groups by index, which IndexOf
 * finds by identity. The copy must therefore be finished before the writer is constructed.
 */
using System.Globalization;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Tesmira.Avatars;

/// <summary>Writes a finished copy of an avatar as a model file with the VRM 0.x extension.</summary>
internal sealed class VrmWriter(AvatarCopy avatar, AvatarVrmSpringBones springs, ExportOption option)
{
    private const string Company = "Tesmira";
    private const string ProductAddress = "https://www.tesmira.example/";

    /// <summary>Name prefixes of items that are hidden in the first-person view, where they would be in front of the eyes.</summary>
    private static readonly string[] HiddenInFirstPerson = ["FM", "BM", "BD"];

    /// <summary>
    /// Made once, on construction. The renderers and springs must still hold the same mesh and
    /// object instances when WriteAsync runs, or their lookups give -1.
    /// </summary>
    private readonly ModelFile _model = ModelFile.Of(avatar.Root);

    public Task<byte[]> WriteAsync(DateTime time, string version, CancellationToken cancellationToken)
    {
        var vrm = VrmFile.ToJson(
            new VrmFile
            {
                Humanoid = new VrmHumanoid { HumanBones = [.. HumanBones()] },
                BlendShapeMaster = new VrmFace { BlendShapeGroups = AvatarVrmBlendShape.MakeClips(_model.Meshes, avatar.Face, option) },
                SecondaryAnimation = SecondaryAnimation(),
                MaterialProperties = [.. _model.Materials.Select(Describe)],
            }
        );
        vrm["exporterVersion"] = $"{Company}-{version}";
        vrm["specVersion"] = "0.0";
        // The invariant culture keeps the year from following the calendar of the user's region.
        vrm["meta"] = Meta(time.ToString("yyyyMMdd-HHmm-ss", CultureInfo.InvariantCulture), version);
        vrm["firstPerson"] = FirstPerson();
        _model.Json["extensions"] = new JsonObject { ["VRM"] = vrm };
        // glTF requires each extension that a file uses to be listed here.
        _model.Json["extensionsUsed"] = new JsonArray("VRM", MToon.UnlitExtension);
        // Programs that know no toon shader show the baked colours as they are.
        foreach (var material in _model.Json["materials"]!.AsArray())
        {
            material!["doubleSided"] = true;
            // This replaces any extensions the material had. The inner object is created anew for
            // each material because a JsonNode can have only one parent.
            material["extensions"] = new JsonObject { [MToon.UnlitExtension] = new JsonObject() };
        }
        return _model.WriteAsync(cancellationToken);
    }

    /// <summary>
    /// Compares by reference, so two items with equal content are not confused. An item that is not
    /// in the list gives -1, as does null when the list holds no null.
    /// </summary>
    private static int IndexOf<T>(IEnumerable<T> all, T? item)
        where T : class => all.Index().FirstOrDefault(entry => ReferenceEquals(entry.Item, item), (-1, null!)).Item1;

    private static VrmVector Vector(Vector3 vector) => new(vector.X, vector.Y, vector.Z);

    private int NodeOf(SceneObject? node) => IndexOf(_model.Nodes, node);

    /// <summary>
    /// Bones without an object in the model are left out instead of being written with -1. The
    /// format wants camel case, so a value such as LeftUpperArm becomes leftUpperArm.
    /// </summary>
    private IEnumerable<VrmBone> HumanBones() =>
        from bone in avatar.Body.Bones
        let node = NodeOf(avatar.Root.Find(bone.Name))
        where node >= 0
        select new VrmBone(JsonNamingPolicy.CamelCase.ConvertName(bone.Bone.ToString()), node);

    /// <summary>
    /// The unlit form needs both Reduction and UseUnlitShader and carries only name, shader and
    /// queue. Otherwise the material must have an entry in avatar.Surfaces, and its textures are
    /// written as indices into the model's list.
    /// </summary>
    private VrmMaterial Describe(Material material) =>
        option is { Reduction: true, ReductionOption.UseUnlitShader: true }
            ? new VrmMaterial
            {
                Name = material.Name,
                Shader = "VRM_USE_GLTFSHADER",
                RenderQueue = material.Queue,
            }
            : avatar.Surfaces[material].Describe(texture => IndexOf(_model.Textures, texture));

    /// <summary>
    /// Each chain becomes a group of its own with a single root bone, so chains can differ in their
    /// settings. Chains name their colliders by position in springs.ColliderGroups, so the list at
    /// the end has to be written in that same order. A chain without a centre gets -1.
    /// </summary>
    private VrmSprings SecondaryAnimation() =>
        new()
        {
            BoneGroups = springs.Chains.ConvertAll(chain => new VrmSpringGroup
            {
                Stiffness = chain.StiffnessForce,
                GravityPower = chain.GravityPower,
                GravityDir = Vector(chain.GravityDir),
                DragForce = chain.DragForce,
                HitRadius = chain.HitRadius,
                Center = NodeOf(chain.Center),
                Bones = [NodeOf(chain.RootBone)],
                ColliderGroups = chain.ColliderGroups.ConvertAll(group => IndexOf(springs.ColliderGroups, group)),
            }),
            ColliderGroups =
            [
                .. springs.ColliderGroups.Select(group => new VrmColliderGroup(
                    NodeOf(group.Node),
                    [.. group.Offsets.Select(offset => new VrmCollider(Vector(offset), group.Radius))]
                )),
            ],
        };

    /// <summary>The spelling "Ussage" is the format's.</summary>
    private JsonNode Meta(string stamp, string version) =>
        VrmFile.ToJson(
            new
            {
                Title = $"{stamp}-{avatar.Root.Name}",
                Version = $"{stamp} VRMExporter:{version}",
                Author = Company,
                Reference = ProductAddress,
                AllowedUserName = "ExplicitlyLicensedPerson",
                ViolentUssageName = "Disallow",
                SexualUssageName = "Disallow",
                CommercialUssageName = "Disallow",
                LicenseName = "Redistribution_Prohibited",
            }
        );

    private JsonNode FirstPerson()
    {
        // XRange is in degrees and YRange is the weight reached at its end: looking 45 degrees
        // aside gives 45 / 90 = 0.5 of the look shape. One map serves all four directions.
        var gaze = new
        {
            // A straight line, as two keys: each has a time, a value and the slopes before and after it.
            Curve = new[] { 0, 0, 0, 1, 1, 1, 1, 0 },
            XRange = 90,
            YRange = 1,
        };
        // Each renderer gets an annotation, found through its mesh, so hidden items are still
        // written to the file and shown to others. "ThirdPersonOnly" merely leaves them out of the
        // wearer's own view.
        return VrmFile.ToJson(
            new
            {
                FirstPersonBone = NodeOf(avatar.Root.Find(Bone.Head)),
                FirstPersonBoneOffset = new VrmVector(0, 0.06f, 0),
                MeshAnnotations = avatar.Renderers.Select(renderer => new
                {
                    Mesh = IndexOf(_model.Meshes, renderer.GetMesh()),
                    FirstPersonFlag = IsHiddenInFirstPerson(renderer.Owner) ? "ThirdPersonOnly" : "Both",
                }),
                LookAtTypeName = "BlendShape",
                LookAtHorizontalInner = gaze,
                LookAtHorizontalOuter = gaze,
                LookAtVerticalDown = gaze,
                LookAtVerticalUp = gaze,
            }
        );
    }

    /// <summary>
    /// Any one of the three tests is enough. The prefixes count only at the start of the name,
    /// while "Rearhead" may stand anywhere in it.
    /// </summary>
    private bool IsHiddenInFirstPerson(SceneObject part) =>
        avatar.OnHead.Contains(part) || HiddenInFirstPerson.Any(part.Name.StartsWith) || part.Name.Contains("Rearhead");
}
