/*
 * Carries a shoe's heel angle and sole thickness from an asset to the foot bones. Setup leaves a
 * HeelSole on each foot it finds, and the static getters read the values back from there.
 */
namespace Tesmira.Avatars;

/// <summary>How shoes lift the feet.</summary>
public sealed class HeelSoleParameter : DataAsset
{
    [Authored]
    public float HeelAngle { get; set; }

    [Authored]
    public float SoleThicknessOffset { get; set; }

    /// <summary>Adds a <see cref="HeelSole"/> to both feet of the skeleton. Without a parameter they stand flat.</summary>
    public static void Setup(SceneObject? baseSkeleton, HeelSoleParameter? param)
    {
        if (baseSkeleton == null)
            return;
        foreach (var name in new[] { Bone.LeftFoot, Bone.RightFoot })
            if (baseSkeleton.Find(name) is { } foot)
                SetupHeelSole(foot, param);
    }

    public static void SetupHeelSole(SceneObject bone, HeelSoleParameter? param)
    {
        // An existing component is reused, so another shoe's parameter overwrites the values
        // instead of adding a second component. A new one starts with both values at 0.
        var heelSole = bone.GetOrAdd<HeelSole>();
        if (param != null)
        {
            heelSole.HeelAngle = param.HeelAngle;
            heelSole.SoleThicknessOffset = param.SoleThicknessOffset;
        }
    }

    /// <summary>
    /// True for a foot that was set up without a parameter too, since the component is added in
    /// either case.
    /// </summary>
    public static bool HasHeelSoleParameter(SceneObject? footBone) => footBone != null && footBone.Get<HeelSole>() is not null;

    /// <summary>
    /// A missing bone or component gives 0, the same as a flat shoe.
    /// </summary>
    public static float GetHeelAngle(SceneObject? footBone) => footBone != null && footBone.Get<HeelSole>() is { } shoe ? shoe.HeelAngle : 0;

    public static float GetSoleThicknessOffset(SceneObject? footBone) =>
        footBone != null && footBone.Get<HeelSole>() is { } shoe ? shoe.SoleThicknessOffset : 0;
}

/// <summary>On a foot: the shoe that is worn.</summary>
public sealed class HeelSole : Component
{
    [Authored]
    public float HeelAngle { get; set; }

    [Authored]
    public float SoleThicknessOffset { get; set; }
}
