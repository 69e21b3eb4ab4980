using static Tesmira.Features.BoneToHolisticIndex;

namespace Tesmira.Features;

public sealed record HandMotion(Quaternion HandLocalRotation, FingerMotion FingerMotion);

/// <summary>
/// Computes the rotations of one avatar's finger joints from the 21 landmarks of a hand. Each bone turns as much as its direction in the
/// landmarks differs from its direction in the avatar when the solver was made.
/// </summary>
public sealed class MediaPipeHandSolver(Animator animator)
{
    private const float LandmarkLpfAlpha = 0.3f;
    private const float FingerRotationLpfAlpha = 0.75f;
    private const float HandVisibilityThreshold = 0.8f;
    private readonly SolvedHand _left = new(animator, isLeft: true);
    private readonly SolvedHand _right = new(animator, isLeft: false);

    /// <summary>Null without landmarks, or when they fall on one line. A hand whose wrist is hardly seen relaxes.</summary>
    public HandMotion? ConvertLandmarksToFingerMotion(bool isLeft, MyLandMarkList? landmarks, float handVisibility)
    {
        var hand = isLeft ? _left : _right;
        return landmarks is null ? null
            : handVisibility <= HandVisibilityThreshold ? hand.ToInitRotation()
            : hand.Solve(landmarks);
    }

    /// <summary>One bone of the avatar; the hand itself has no parent.</summary>
    private sealed class Joint(HumanBone bone, Joint? parent, Quaternion initRotation, Quaternion frame)
    {
        private readonly LowPassFilterQuaternion _rotation = new(FingerRotationLpfAlpha, initRotation);
        private readonly Quaternion _inverseRotation = Quaternion.Inverse(frame);

        public HumanBone Bone => bone;
        public int Landmark { get; } = HandTable[bone];

        public Quaternion LocalRotation => parent is null ? _rotation.Get() : Quaternion.Inverse(parent._rotation.Get()) * _rotation.Get();

        public void Follow(Quaternion seenFrame) => _rotation.Append(seenFrame * _inverseRotation * initRotation);

        public void Relax() => _rotation.Append(initRotation);
    }

    private sealed class SolvedHand
    {
        private readonly LowPassFilterVector3[] _points =
        [
            .. Enumerable.Range(0, 21).Select(_ => new LowPassFilterVector3(LandmarkLpfAlpha, Vector3.Zero)),
        ];
        private readonly Dictionary<HumanBone, Quaternion> _localRotations = [];
        private readonly List<Joint> _fingers = [];
        private readonly Joint? _hand;
        private readonly bool _isLeft;

        public SolvedHand(Animator animator, bool isLeft)
        {
            _isLeft = isLeft;
            var handBone = GetBone("Hand", isLeft)!.Value;
            // Three bones a finger: 3 and 6 are the knuckles of index and middle finger.
            var bones = FingerBones(isLeft).ToArray();
            if (animator.Bone(handBone) is not { } hand || animator.Bone(bones[6]) is not { } middle || animator.Bone(bones[3]) is not { } index)
                return;
            var (forward, up) = Frame(hand.Position, middle.Position, index.Position);
            _hand = new Joint(handBone, null, hand.Rotation, Rotations.Look(forward, up));
            foreach (var finger in bones.Chunk(FingerMotion.FingerJointTypeCount))
            {
                var parent = _hand;
                foreach (var bone in finger)
                {
                    if (animator.Bone(bone) is not { } joint || Direction(bone, joint, isDistal: bone == finger[^1]) is not { } direction)
                        break;
                    parent = new Joint(bone, parent, joint.Rotation, Rotations.Look(direction, forward));
                    _fingers.Add(parent);
                }
            }

            // A distal bone without a child for its tip takes the direction of the bone before it.
            Vector3? Direction(HumanBone bone, SceneObject joint, bool isDistal) =>
                !isDistal ? animator.Bone(bone + 1)?.Position - joint.Position
                : joint.Children.Count > 0 ? joint.Children[0].Position - joint.Position
                : joint.Position - joint.Parent!.Position;
        }

        /// <summary>1 or -1: fingers of the left hand bend with +Y, those of the right one with -Y.</summary>
        private float Sign => _isLeft ? 1 : -1;

        public HandMotion? Solve(MyLandMarkList landmarks)
        {
            for (var i = 0; i < _points.Length; i++)
                _points[i].Append(landmarks[i].Point);
            // The wrist, and the knuckles of middle and index finger.
            var (forward, up) = Frame(Point(0), Point(9), Point(5));
            if (_hand is null || up == Vector3.Zero)
                return null;
            _hand.Follow(Rotations.Look(forward, up));
            foreach (var joint in _fingers)
            {
                joint.Follow(Rotations.Look(Point(joint.Landmark + 1) - Point(joint.Landmark), forward));
                Keep(joint, OpticalFixQuaternionIfNeeded(joint, up));
            }
            return Result();
        }

        public HandMotion? ToInitRotation()
        {
            if (_hand is null)
                return null;
            _hand.Relax();
            foreach (var joint in _fingers)
            {
                joint.Relax();
                Keep(joint, joint.LocalRotation.SignedAngles());
            }
            return Result();
        }

        private static (FingerType Finger, int Joint) FingerJointOf(Joint joint) =>
            ((FingerType)((joint.Landmark - 1) / 4), (joint.Landmark - 1) % 4);

        private Vector3 Point(int landmark) => _points[landmark].Get();

        /// <summary>The directions across the palm and out of it. They are normalised, because a hand far from the camera has tiny vectors.</summary>
        private (Vector3 Forward, Vector3 Up) Frame(Vector3 wrist, Vector3 middle, Vector3 index)
        {
            var along = Directions.Unit(middle - wrist);
            var up = Sign * Directions.Unit(Vector3.Cross(along, Directions.Unit(index - wrist)));
            return (Sign * Vector3.Cross(up, along), up);
        }

        /// <summary>The model's depths are rough: outer joints only bend, and knuckles that face away look straighter than they are.</summary>
        private Vector3 OpticalFixQuaternionIfNeeded(Joint joint, Vector3 up)
        {
            var angles = joint.LocalRotation.SignedAngles();
            var (finger, index) = FingerJointOf(joint);
            var landmark = joint.Landmark;
            if (finger == FingerType.Thumb)
                return angles;
            if (index > 0)
                return new Vector3(0, Sign * Directions.Angle(Point(landmark) - Point(landmark - 1), Point(landmark + 1) - Point(landmark)), 0);
            if (up.Z <= 0)
                return angles;
            var bend = Sign * angles.Y;
            var correction = Math.Clamp(bend, 0, 10) + (bend is > 10 and < 60 ? 10 - (bend - 10) / 5 : 0);
            return angles with { Y = Rotations.Difference(0, angles.Y + Sign * correction) };
        }

        private void Keep(Joint joint, Vector3 angles) => _localRotations[joint.Bone] = Rotations.FromAngles(ClampRotationWithManual(joint, angles));

        private Vector3 ClampRotationWithManual(Joint joint, Vector3 angles)
        {
            // The limits of the left hand in degrees. The right one mirrors them, except for its thumb.
            var (minY, maxY, minZ, maxZ) = FingerJointOf(joint) switch
            {
                (FingerType.Thumb, 0) => (-10, 5, -40, -10),
                (FingerType.Thumb, 1) => (-5, 5, 5, 90),
                (FingerType.Thumb, _) => (0, 0, 0, 80),
                (FingerType.Pinky, 0) => (-10, 110, -15, 5),
                (_, 0) => (-10, 110, -5, 10),
                (_, 1) => (0, 100, 0, 0),
                _ => (-5, 90, 0, 0),
            };
            var mirror = FingerJointOf(joint).Finger == FingerType.Thumb ? 1 : Sign;
            return mirror * Vector3.Clamp(mirror * angles, new Vector3(0, minY, minZ), new Vector3(0, maxY, maxZ));
        }

        private HandMotion Result() => new(_hand!.LocalRotation, new FingerMotion(_isLeft ? HandType.LeftHand : HandType.RightHand, _localRotations));
    }
}
