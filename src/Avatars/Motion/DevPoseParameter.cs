namespace Tesmira.Avatars;

/// <summary>How a body stands at one moment: where each bone is below the one above it.</summary>
public sealed class DevPoseParameter : DataAsset
{
    [Authored]
    public IReadOnlyList<string> Bones { get; set; } = [];

    [Authored(SameCountAs = nameof(Bones))]
    public IReadOnlyList<Vector3> LocalPositions { get; set; } = [];

    [Authored(SameCountAs = nameof(Bones))]
    public IReadOnlyList<Vector3> LocalEulerAngles { get; set; } = [];

    /// <summary>Characters from files have other bones and stay as they are.</summary>
    public void LoadToAvatar(ICharacterSkeleton baseCharacterSkeleton)
    {
        if (!baseCharacterSkeleton.IsOriginalCharacterSkeleton)
            return;
        for (var i = 0; i < Bones.Count; i++)
            if (baseCharacterSkeleton.GetBone(Bones[i])?.Transform is { } bone)
                (bone.LocalPosition, bone.LocalAngles) = (LocalPositions[i], LocalEulerAngles[i]);
    }
}
