using Tesmira.Core;

namespace Tesmira.Avatars;

/// <summary>Makes characters from VRM 0 files, which other programs write in many ways.</summary>
public sealed class VrmCharacterViewFactory(DebugPerformanceConfig debugPerformanceConfig)
{
    /// <summary>The points for accessories that our own characters get with their hair and eyes, by their offset from the head's joint.</summary>
    private static readonly Dictionary<string, Vector3> HeadAttachmentPoints = new()
    {
        [Bone.AccFrontCenterHair] = new(0, 0.225f, 0.114f),
        [Bone.AccFrontLeftHair] = new(-0.111f, 0.14f, 0.1f),
        [Bone.AccFrontRightHair] = new(0.111f, 0.14f, 0.1f),
        [Bone.AccBackCenterHair] = new(0, 0.197f, -0.14f),
        ["ACC_BackLeftHair"] = new(-0.089f, 0.163f, -0.124f),
        ["ACC_BackRightHair"] = new(0.089f, 0.163f, -0.124f),
        [Bone.AccCenterEye] = new(0, 0.084f, 0.119f),
    };

    /// <summary>Fails with <see cref="InvalidDataException"/> when the data is no VRM file, or the file names no hips.</summary>
    public async Task<VrmCharacterViewLoadContext> CreateCharacterViewAsync(VrmAvatarInfo vrmAvatarInfo, CancellationToken cancellationToken)
    {
        var model = await ModelFile.ReadAsync(vrmAvatarInfo.Data, cancellationToken);
        var root = new SceneObject("VRM_" + vrmAvatarInfo.Original) { Active = false };
        try
        {
            var vrm = VrmFile.Of(model.Json);
            await new VrmMaterials(model, vrm).ApplyAsync(cancellationToken);
            var skeleton =
                await MyResources.LoadBaseSkeletonAsync(vrmAvatarInfo.Original, cancellationToken)
                ?? throw new InvalidOperationException($"The skeleton of {vrmAvatarInfo.Original} is missing.");
            return new VrmCharacterViewLoadContext(CreateView(root, model, vrm, skeleton, vrmAvatarInfo.Original), model);
        }
        catch
        {
            model.Root.Destroy();
            root.Destroy();
            VrmCharacterViewLoadContext.DestroyAssets(model);
            throw;
        }
    }

    private HumanoidCharacterView CreateView(SceneObject root, ModelFile model, VrmFile vrm, ObjectTemplate skeleton, Original original)
    {
        TurnAround(model.Root);
        model.Root.SetParent(root, Keep.Local);
        model.Root.Active = true;

        root.Add<BodySizeChanger>().Initialize();
        var springs = root.Add<SpringManager>();
        springs.Setup(debugPerformanceConfig);
        VrmSpringMaker.Build(springs, model, vrm.SecondaryAnimation);

        var reference = skeleton.Create(root).Require<CharacterView>();
        var bones = BonesOf(model, vrm, reference.Animator.Body!);
        var view = root.Add<HumanoidCharacterView>();
        view.Setup(original, model.Root, reference, bones, new VrmFaceExpressionChanger(model, vrm));
        CloneLocators(reference, bones, model.Root);
        root.Active = true;
        return view;
    }

    /// <summary>Makes the model face +Z, as our own characters do. Those of this format face -Z.</summary>
    private static void TurnAround(SceneObject root)
    {
        var half = Rotations.FromAngles(0, 180, 0);
        foreach (var child in root.Children)
        {
            child.LocalPosition = Vector3.Transform(child.LocalPosition, half);
            child.LocalRotation = half * child.LocalRotation;
        }
    }

    /// <summary>The model's bones by the names that they have in our own characters.</summary>
    private static Dictionary<string, SceneObject> BonesOf(ModelFile model, VrmFile vrm, HumanBody body)
    {
        var bones = new Dictionary<string, SceneObject>();
        foreach (var (name, node) in vrm.Humanoid.HumanBones)
            if (
                Enum.TryParse<HumanBone>(name, ignoreCase: true, out var bone)
                && body.Bones.Find(known => known.Bone == bone) is { } known
                && model.Nodes.ElementAtOrDefault(node) is { } found
            )
                bones.TryAdd(known.Name, found);
        return bones.ContainsKey(Bone.Hips) ? bones : throw new InvalidDataException("The VRM file does not say where the body is.");
    }

    /// <summary>Gives the model the points that carry accessories and effects, as far from the same bones as on our own characters.</summary>
    private static void CloneLocators(CharacterView reference, Dictionary<string, SceneObject> bones, SceneObject model)
    {
        foreach (var point in reference.Owner.Require<CharacterSkeleton>().GetAnchorList().Where(point => model.Find(point.Name) == null))
        {
            var carrier = point.Tf.Parent;
            while (carrier != null && !bones.ContainsKey(carrier.Name))
                carrier = carrier.Parent;
            if (carrier != null)
                Add(point.Name, bones[carrier.Name], point.Tf.Position - carrier.Position, point.Tf.Rotation);
        }
        if (bones.TryGetValue(Bone.Head, out var head))
            foreach (var (name, offset) in HeadAttachmentPoints.Where(point => model.Find(point.Key) == null))
                Add(name, head, offset, Quaternion.Identity);

        static void Add(string name, SceneObject bone, Vector3 offset, Quaternion rotation) =>
            _ = new SceneObject(name, bone) { Position = bone.Position + offset, Rotation = rotation };
    }
}
