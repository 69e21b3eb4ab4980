namespace Tesmira.Avatars;

/// <summary>The local rotations of the finger joints of one hand.</summary>
public sealed class FingerMotion
{
    public const int FingerTypeCount = 5;
    public const int FingerJointTypeCount = 3;
    private const int JointCount = FingerTypeCount * FingerJointTypeCount;

    /// <summary>Bends each named finger by its value, from 0 for a fist to 1 for a stretched finger.</summary>
    public FingerMotion(HandType type, IReadOnlyDictionary<string, float> fingerShapes)
    {
        Type = type;
        foreach (var (name, value) in fingerShapes)
        {
            var finger = Enum.Parse<FingerType>(name);
            for (var joint = 0; joint < FingerJointTypeCount; joint++)
                AllList[(int)finger, joint] = Rotations.FromAngles(FingerAngles.Of(type, finger, joint, value));
        }
    }

    /// <summary>Takes the finger bones of one hand; other bones are left out.</summary>
    public FingerMotion(HandType type, IReadOnlyDictionary<HumanBone, Quaternion> bones)
    {
        Type = type;
        foreach (var (bone, rotation) in bones)
            if (bone is >= HumanBone.LeftThumbProximal and <= HumanBone.RightLittleDistal)
            {
                var joint = (bone - HumanBone.LeftThumbProximal) % JointCount;
                AllList[joint / FingerJointTypeCount, joint % FingerJointTypeCount] = rotation;
            }
    }

    public HandType Type { get; }

    /// <summary>By finger and joint, from the palm outwards.</summary>
    public Quaternion[,] AllList { get; } = new Quaternion[FingerTypeCount, FingerJointTypeCount];

    /// <summary>The identity for a joint that was not set.</summary>
    public Quaternion GetQuaternion(FingerType finger, int joint) =>
        (int)finger < FingerTypeCount && joint < FingerJointTypeCount && AllList[(int)finger, joint] is var rotation && rotation != default
            ? rotation
            : Quaternion.Identity;
}
