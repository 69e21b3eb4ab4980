/*
 * Applies one bust size to a character's bones, springs and colliders. BustSize only stores the
 * value, so it must be set before Setup, which passes it on to both inner bones' springs, the bone
 * scales and each SpecialBreastParam. Most formulas have two branches that meet at 0.5, so the
 * shape doesn't jump there. Setup writes absolute values or adds to remembered ones, so it can run
 * again after a change of size.
 */
namespace Tesmira.Avatars;

/// <summary>How large the bust is and how it swings. A trunk may bring values of its own.</summary>
public sealed class BreastParameter : DataAsset
{
    /// <summary>The name under which the spring table of every bust lies.</summary>
    public const string F001CommonDynamicsPartId = "F001_Common_Trunk";

    /// <summary>A collider of the hips that gifts bounce off.</summary>
    private const string HipGiftColliderName = "HipGiftCollider";

    [Authored]
    public float Breast2AngleScale { get; private set; } = 0.5f;

    [Authored]
    public float Breast1StiffnessForce { get; private set; } = 1800;

    [Authored]
    public float Breast1SpringForceY { get; private set; } = 8;

    /// <summary>
    /// At 0.8 a fifth of the speed is left after a sixtieth of a second. From 1 on, SpringBone
    /// treats the bone as stiffened and forgets its speed.
    /// </summary>
    [Authored]
    public float Breast1DragForce { get; private set; } = 0.8f;

    /// <summary>
    /// In degrees, for a bust of size 1; smaller ones get a proportional share.
    /// </summary>
    [Authored]
    public float Breast1AngleLimit { get; private set; } = 7;

    /// <summary>
    /// Counts in proportion to how near the bone is to its limit: halfway there, 1800 adds 900 to
    /// the stiffness.
    /// </summary>
    [Authored]
    public float Breast1AngularStiffness { get; private set; } = 1800;

    [Authored]
    public List<SpecialBreastParam> SpecialBreastParamList { get; private set; } = [];

    /// <summary>From 0 to 1.</summary>
    public float BustSize
    {
        get;
        set => field = Math.Clamp(value, 0, 1);
    } = 0.5f;

    /// <summary>Gives the character this bust.</summary>
    public void Setup(SceneObject target)
    {
        if (target.GetBelow<BreastShaker>(inactiveToo: true) is { } shaker)
            shaker.AngleScale = Breast2AngleScale;
        // The names must come in pairs, inner bone before outer, as the indexes below rely on it.
        // If one bone is missing, only the shaker has been changed.
        var bones = Array.ConvertAll(Bone.BreastNames, target.Find);
        if (bones.Contains(null))
            return;
        SetupSpringBone(target, bones[0]!, bones[1]!);
        SetupSpringBone(target, bones[2]!, bones[3]!);

        // The bust is modelled at 0.5. A smaller one flattens the outer bones alone, a larger one enlarges them and the inner ones.
        var small = BustSize * 2;
        // Only used above 0.5. At size 1 it is 0.1, which scales the inner bones to (1.4, 1.4,
        // 1.2) and the outer ones to 1.1.
        var large = (BustSize - 0.5f) * 0.2f;
        foreach (var breast1 in new[] { bones[0]!, bones[2]! })
            breast1.LocalScale = BustSize <= 0.5f ? Vector3.One : new Vector3(1 + 4 * large, 1 + 4 * large, 1 + 2 * large);
        foreach (var breast2 in new[] { bones[1]!, bones[3]! })
            breast2.LocalScale =
                BustSize <= 0.5f ? new Vector3(small * 0.9f + 0.1f, small * 0.3f + 0.7f, small * 0.3f + 0.7f) : new Vector3(1 + large);

        if (target.Find(Bone.AccCenterBreast) is { } accessory)
            accessory.LocalPosition = accessory.LocalPosition with
            {
                Y = BustSize <= 0.5f ? BustSize * 0.02f + 0.07f : (BustSize - 0.5f) * 0.058f + 0.08f,
            };
        if (target.Find(HipGiftColliderName)?.Get<CapsuleCollider>() is { } hips)
            hips.Radius = BustSize * 0.05f + 0.1f;
        foreach (var special in SpecialBreastParamList)
            special.Setup(target, BustSize);
    }

    private void SetupSpringBone(SceneObject target, SceneObject breast1, SceneObject breast2)
    {
        if (target.Get<SpringManager>() is not { } springs || springs.Bones.FirstOrDefault(bone => bone.Bone == breast1) is not { } spring)
            return;
        spring.StiffnessForce = Breast1StiffnessForce;
        spring.AngularStiffness = Breast1AngularStiffness;
        spring.DragForce = Breast1DragForce;
        spring.SpringForce = new Vector3(0, Breast1SpringForceY, 0);
        // At size 1 and 7 degrees, Y may turn from -7 to 7 and Z from -10.5 to 7. At size 0 all
        // limits are 0 and the bone stays at rest.
        var limit = BustSize * Breast1AngleLimit;
        spring.YAngleLimits = (-limit, limit);
        spring.ZAngleLimits = (-1.5f * limit, limit);
        springs.Colliders.Find(collider => collider.Bone == breast2 || collider.Bone.IsBelow(breast2))?.Radius = BustSize * 0.02f + 0.06f;
    }
}

/// <summary>What else changes with the bust: ribbons, ties, cups.</summary>
public sealed class SpecialBreastParam
{
    /// <summary>
    /// Kept from the first Setup that rotates, so that later calls don't add one rotation to
    /// another.
    /// </summary>
    private Vector3? _restAngles;

    [Authored]
    public string TargetName { get; private set; } = "";

    [Authored]
    public bool ApplyScale { get; private set; }

    [Authored]
    public Vector3 ScaleMin { get; private set; }

    [Authored]
    public Vector3 ScaleMid { get; private set; }

    [Authored]
    public Vector3 ScaleMax { get; private set; }

    [Authored]
    public bool ApplyRotation { get; private set; }

    [Authored]
    public Vector3 RotMin { get; private set; }

    [Authored]
    public Vector3 RotMid { get; private set; }

    [Authored]
    public Vector3 RotMax { get; private set; }

    public void Setup(SceneObject character, float bustSize)
    {
        if (character.Find(TargetName) is not { } target)
            return;
        if (ApplyScale)
            target.LocalScale = Between(bustSize, ScaleMin, ScaleMid, ScaleMax);
        if (ApplyRotation)
        {
            _restAngles ??= target.LocalAngles;
            target.LocalAngles = _restAngles.Value + Between(bustSize, RotMin, RotMid, RotMax);
        }
    }

    /// <summary>
    /// Size 0.25 lies halfway from min to mid, 0.75 halfway from mid to max.
    /// </summary>
    private static Vector3 Between(float size, Vector3 min, Vector3 mid, Vector3 max) =>
        size <= 0.5f ? Vector3.Lerp(min, mid, size * 2) : Vector3.Lerp(mid, max, size * 2 - 1);
}
