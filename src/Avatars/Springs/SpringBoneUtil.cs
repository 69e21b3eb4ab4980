using System.Diagnostics;

namespace Tesmira.Avatars;

/// <summary>Brings hair and clothes to rest at once, for photos and icons.</summary>
public static class SpringBoneUtil
{
    public const int ForceIncrementTimeStepCount = 30;

    /// <summary>The fewest steps in one frame.</summary>
    public const int ForceUpdateDynamicsSeparate = 3;

    /// <summary>Seconds after which a frame makes no steps beyond that minimum.</summary>
    public const float ForceUpdateDynamicsSeparateTime = 0.03f;

    public static readonly SpringBoneOverwriteParam OverwriteParameter = new(5000, 1, new Vector3(0, -10000, 0));

    public static void ForceCalmDownSpringBone(SceneObject? root) => ForceCalmDownSpringBone(root?.Get<SpringManager>());

    /// <summary>Lets everything fall to where it comes to rest in the current pose.</summary>
    public static void ForceCalmDownSpringBone(SpringManager? springManager)
    {
        if (springManager == null)
            return;
        springManager.Reset();
        for (var i = 0; i < ForceIncrementTimeStepCount; i++)
            springManager.UpdateDynamics();
        springManager.Owner.Get<SkirtHands>()?.Lay();
    }

    /// <summary>The same over several frames, where one would take too long.</summary>
    public static async Task ForceCalmDownSpringBoneAsync(SpringManager? springManager, CancellationToken cancellationToken)
    {
        if (springManager == null)
            return;
        springManager.Reset();
        var frameStart = Stopwatch.GetTimestamp();
        var stepsInFrame = 0;
        for (var i = 0; i < ForceIncrementTimeStepCount; i++)
        {
            if (stepsInFrame >= ForceUpdateDynamicsSeparate && Stopwatch.GetElapsedTime(frameStart).TotalSeconds > ForceUpdateDynamicsSeparateTime)
            {
                await App.Frame.Next(cancellationToken);
                frameStart = Stopwatch.GetTimestamp();
                stepsInFrame = 0;
            }
            springManager.UpdateDynamics();
            stepsInFrame++;
        }
        springManager.Owner.Get<SkirtHands>()?.Lay();
    }

    /// <summary>Takes all bounce out of the bones, until <see cref="ResetSpringBone"/> is given the backup.</summary>
    public static void StiffenSpringBone(SpringManager springManager, out Dictionary<SpringBone, SpringBoneOverwriteParam> backup)
    {
        backup = springManager.Bones.ToDictionary(
            bone => bone,
            bone => new SpringBoneOverwriteParam(bone.StiffnessForce, bone.DragForce, bone.SpringForce)
        );
        foreach (var bone in springManager.Bones)
            OverwriteParameter.ApplyTo(bone);
    }

    public static void ResetSpringBone(SpringManager springManager, IReadOnlyDictionary<SpringBone, SpringBoneOverwriteParam>? backup)
    {
        foreach (var bone in springManager.Bones)
            if (backup is not null && backup.TryGetValue(bone, out var settings))
                settings.ApplyTo(bone);
    }
}

public readonly record struct SpringBoneOverwriteParam(float StiffnessForce, float DragForce, Vector3 SpringForce)
{
    internal void ApplyTo(SpringBone bone)
    {
        bone.StiffnessForce = StiffnessForce;
        bone.DragForce = DragForce;
        bone.SpringForce = SpringForce;
    }
}
