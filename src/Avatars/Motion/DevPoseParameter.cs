/*
 * Stores a pose as parallel lists and copies it onto a character's bones and face. LoadToAvatar
 * finds the bones by name, lets the heel applier settle the avatar, then passes the weights of
 * each face slot to SetBlendShapeWeight. The load mode decides which steps run: the hand modes
 * stop before the face, and BlendShapesOnly skips the bones.
 */
namespace Tesmira.Avatars;

public enum PoseLoadMode
{
    FullBody,
    LeftHandOnly,
    RightHandOnly,
    BlendShapesOnly,
}

/// <summary>A pose of body and face: the position and angles of each bone relative to its parent, and the weights of the blend shapes.</summary>
public sealed class DevPoseParameter : DataAsset
{
    [Authored]
    public IReadOnlyList<string> Bones { get; set; } = [];

    [Authored(SameCountAs = nameof(Bones))]
    public IReadOnlyList<Vector3> LocalPositions { get; set; } = [];

    [Authored(SameCountAs = nameof(Bones))]
    public IReadOnlyList<Vector3> LocalEulerAngles { get; set; } = [];

    [Authored]
    public IReadOnlyList<float> FaceEyesWeights { get; set; } = [];

    [Authored]
    public IReadOnlyList<float> FaceMouthWeights { get; set; } = [];

    [Authored]
    public IReadOnlyList<float> EyebrowsWeights { get; set; } = [];

    /// <summary>Sets the weights of an expression. The shapes that form the look's own chin and mouth keep theirs.</summary>
    public static void SetBlendShapeWeight(SkinnedRenderer skin, IReadOnlyList<float> weights)
    {
        // Without a mesh there are no shapes to pair the weights with.
        if (skin.Mesh == null)
            return;
        // Weights belong to shapes by their position in the mesh, and the shorter list ends the
        // loop. A skipped shape still uses up its weight: with shapes A, B.chin, C and weights 10,
        // 20, 30, A gets 10, C gets 30 and the 20 is dropped.
        foreach (var (shape, weight) in skin.Mesh.BlendShapes.Zip(weights))
            if (!shape.Name.Contains(".chin") && !shape.Name.Contains(".form_"))
                skin.SetBlendShape(shape.Name, weight);
    }

    /// <summary>Applies the pose. VRM characters have other bones and stay as they are.</summary>
    public void LoadToAvatar(
        ICharacterSkeleton baseCharacterSkeleton,
        IAvatarHeelSoleApplier? heelSoleApplier = null,
        PoseLoadMode loadMode = PoseLoadMode.FullBody,
        bool excludePosition = false
    )
    {
        // Returns before anything is changed, so a mismatch in the lists leaves the face as it was
        // too.
        if (!baseCharacterSkeleton.IsOriginalCharacterSkeleton || Bones.Count != LocalPositions.Count)
            return;
        var hand = loadMode switch
        {
            PoseLoadMode.LeftHandOnly => "LeftHand",
            PoseLoadMode.RightHandOnly => "RightHand",
            _ => "",
        };
        if (loadMode != PoseLoadMode.BlendShapesOnly)
            foreach (var (name, position, angles) in Bones.Zip(LocalPositions, LocalEulerAngles))
                if (baseCharacterSkeleton.GetBone(name)?.Transform is { } bone && bone.Name.Contains(hand))
                {
                    if (!excludePosition)
                        bone.LocalPosition = position;
                    bone.LocalAngles = angles;
                }
        // Has to come after the bones, since it corrects the avatar for the pose they now hold. It
        // runs in every mode, even when no bone was moved.
        heelSoleApplier?.ApplyHeelSoleDirect();
        if (hand != "")
            return;
        foreach (
            var (slot, weights) in new[] { (Slot.FaceEyes, FaceEyesWeights), (Slot.FaceMouth, FaceMouthWeights), (Slot.Eyebrows, EyebrowsWeights) }
        )
        foreach (var skin in SkinsOf(baseCharacterSkeleton, slot))
            SetBlendShapeWeight(skin, weights);
    }

    /// <summary>
    /// Several renderers can match one slot, and each takes the same weights from its own first
    /// shape on.
    /// </summary>
    private static IEnumerable<SkinnedRenderer> SkinsOf(ICharacterSkeleton skeleton, string slot) =>
        skeleton
            .RootBone.Transform.GetAllBelow<SkinnedRenderer>()
            .Where(skin => skin.Owner.Name.Contains(slot) && skin.Owner.Layer != Core.LayerValue.GiftLayer);
}
