/*
 * Caches the finger joints of both hands and turns them, either from a FingerMotion or from one
 * stretch value per finger. InitAllJoints fills the cache at the start, and a timer repeats it for
 * as long as the joints are incomplete. Both update methods fetch joints through GetJoint, which
 * marks the cache as incomplete once a joint is gone and so sets the timer searching again.
 */
namespace Tesmira.Avatars;

/// <summary>Bends the finger joints of the avatar that it stands on.</summary>
public sealed class FingerController : Component
{
    private static readonly HandType[] AllHandTypes = Enum.GetValues<HandType>();
    private static readonly FingerType[] AllFingerTypes = Enum.GetValues<FingerType>();

    /// <summary>How often missing joints are looked for. The character can be replaced at any time, and its joints with it.</summary>
    private static readonly TimeSpan SearchPeriod = TimeSpan.FromSeconds(1);
    /// <summary>
    /// Indexed by the enums' numeric values, so both enums must count up from 0 without gaps and
    /// fit these sizes.
    /// </summary>
    private readonly SceneObject?[,,] _fingerAllJoints = new SceneObject?[
        AllHandTypes.Length,
        FingerMotion.FingerTypeCount,
        FingerMotion.FingerJointTypeCount
    ];
    /// <summary>
    /// True only after a search has found every joint. A search that fails midway leaves old and
    /// new entries mixed, so read the array through GetJoint.
    /// </summary>
    private bool _existFinger;

    /// <summary>
    /// Changing a value moves nothing by itself; the joints turn when values are passed to
    /// UpdateFingerByBlendShape.
    /// </summary>
    public Dictionary<string, float> LeftFingerBlendShape { get; } = Stretched();
    public Dictionary<string, float> RightFingerBlendShape { get; } = Stretched();

    /// <summary>Angles of a joint in degrees, for a value from 0 (bent) to 1 (stretched).</summary>
    public static Vector3 GetFingerAngle(HandType hand, FingerType type, int index, float value) => FingerAngles.Of(hand, type, index, value);

    /// <summary>The joint, or null while the avatar has no complete hands.</summary>
    public SceneObject? GetJoint(HandType hand, FingerType finger, int jointIndex)
    {
        if (!_existFinger)
            return null;
        var joint = _fingerAllJoints[(int)hand, (int)finger, jointIndex];
        // One missing joint withholds all of them, for both hands, until a search succeeds.
        _existFinger = joint != null;
        return _existFinger ? joint : null;
    }

    /// <summary>Looks for the joints again.</summary>
    public void InitAllJoints()
    {
        _existFinger = false;
        foreach (var hand in AllHandTypes)
        foreach (var finger in AllFingerTypes)
            for (var joint = 0; joint < FingerMotion.FingerJointTypeCount; joint++)
            {
                // Names count joints from 1, the array from 0: the left index finger's joint 0 is
                // "LeftHandIndex1".
                if (Owner.Find($"{hand}{finger}{joint + 1}") is not { } found)
                    return;
                _fingerAllJoints[(int)hand, (int)finger, joint] = found;
            }

        _existFinger = true;
    }

    public void UpdateFingerByFingerMotion(FingerMotion fingerMotion)
    {
        foreach (var finger in AllFingerTypes)
            for (var joint = 0; joint < FingerMotion.FingerJointTypeCount; joint++)
            {
                if (GetJoint(fingerMotion.Type, finger, joint) is not { } found)
                    return;
                found.LocalRotation = fingerMotion.GetQuaternion(finger, joint);
            }
    }

    /// <summary>
    /// Fingers without an entry keep their rotation, and null changes nothing. A key that does not
    /// parse as a FingerType throws. For example, Index at 0.5 turns joint 0 to (0.5, 38, 2.5) on
    /// the left hand and (-0.5, -38, 2.5) on the right.
    /// </summary>
    public void UpdateFingerByBlendShape(bool isRight, IReadOnlyDictionary<string, float>? fingerBlendShape)
    {
        var hand = isRight ? HandType.RightHand : HandType.LeftHand;
        foreach (var (name, value) in fingerBlendShape ?? new Dictionary<string, float>())
        {
            var finger = Enum.Parse<FingerType>(name);
            for (var joint = 0; joint < FingerMotion.FingerJointTypeCount; joint++)
            {
                if (GetJoint(hand, finger, joint) is not { } found)
                    return;
                found.LocalAngles = FingerAngles.Of(hand, finger, joint, value);
            }
        }
    }

    protected override void OnStart()
    {
        InitAllJoints();
        // The first tick comes a period late, hence the direct search before it.
        Observable.Interval(SearchPeriod).Where(_ => !_existFinger).Subscribe(_ => InitAllJoints()).AddTo(this);
    }

    private static Dictionary<string, float> Stretched() => Enum.GetNames<FingerType>().ToDictionary(name => name, _ => 1f);
}
