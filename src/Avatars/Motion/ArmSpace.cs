namespace Tesmira.Avatars;

/// <summary>
/// Keeps an avatar's arms in its own space while others stand beside it. A hand that would reach a neighbour comes in and forwards, and an
/// elbow swings down.
/// </summary>
public sealed class ArmSpace(Animator animator)
{
    private readonly Arm _left = new(animator, HumanBone.LeftUpperArm, HumanBone.LeftLowerArm, HumanBone.LeftHand, HumanBone.LeftMiddleDistal);
    private readonly Arm _right = new(animator, HumanBone.RightUpperArm, HumanBone.RightLowerArm, HumanBone.RightHand, HumanBone.RightMiddleDistal);

    /// <summary>Whether others stand beside the avatar.</summary>
    public bool IsLimited { get; set; }

    /// <summary>Call it once a frame, when the arms have their pose.</summary>
    public void HoldIn()
    {
        if (!IsLimited || !_left.IsComplete || !_right.IsComplete)
            return;
        var chest = (_left.Shoulder + _right.Shoulder) / 2;
        var leftwards = animator.Owner.Right;
        if (Vector3.Dot(_left.Shoulder - chest, leftwards) < 0)
            leftwards = -leftwards;
        _left.HoldIn(chest, leftwards, animator.Owner.Forward);
        _right.HoldIn(chest, -leftwards, animator.Owner.Forward);
    }

    /// <summary>Undoes <see cref="HoldIn"/> where no animation has moved the arms since. Call it before anything is added to their pose.</summary>
    public void Release()
    {
        _left.Release();
        _right.Release();
    }

    private sealed class Arm(Animator animator, HumanBone upper, HumanBone lower, HumanBone hand, HumanBone fingertip)
    {
        /// <summary>How far from the middle of the chest fingertips and elbows may be, in metres. Neighbours stand 0.42 m apart.</summary>
        private const float HandRoom = 0.21f;
        private const float ElbowRoom = 0.21f;

        /// <summary>More room for arms that hang beside the hips, where there is no face to hit.</summary>
        private const float RoomBelow = 0.08f;

        private readonly SceneObject? _upper = animator.Bone(upper);
        private readonly SceneObject? _lower = animator.Bone(lower);
        private readonly SceneObject? _hand = animator.Bone(hand);
        private readonly SceneObject? _fingertip = animator.Bone(fingertip) ?? animator.Bone(hand);
        private (Quaternion Upper, Quaternion Hand) _posed;
        private (Quaternion Upper, Quaternion Hand)? _held;

        public bool IsComplete => _upper != null && _lower != null && _hand != null;
        public Vector3 Shoulder => _upper!.Position;

        private (Quaternion Upper, Quaternion Hand) Rotations
        {
            get => (_upper!.LocalRotation, _hand!.LocalRotation);
            set
            {
                _upper!.LocalRotation = value.Upper;
                _hand!.LocalRotation = value.Hand;
            }
        }

        public void HoldIn(Vector3 chest, Vector3 outwards, Vector3 forwards)
        {
            var shoulder = Shoulder;
            var elbow = _lower!.Position - shoulder;
            var wrist = _hand!.Position - shoulder;
            var fingers = Math.Max(Vector3.Dot(_fingertip!.Position - _hand.Position, outwards), 0);
            var width = Vector3.Dot(shoulder - chest, outwards);
            var turn = TurnForwards(wrist, HandRoom + RoomAt(wrist) - fingers - width, outwards, forwards);
            elbow = Vector3.Transform(elbow, turn);
            wrist = Vector3.Transform(wrist, turn);
            turn = Swing(elbow, wrist, ElbowRoom + RoomAt(elbow) - width, outwards) * turn;
            if (turn.IsIdentity)
                return;
            _posed = Rotations;
            var palm = _hand.Rotation;
            _upper!.Rotation = turn * _upper.Rotation;
            _hand.Rotation = palm;
            _held = Rotations;
        }

        public void Release()
        {
            if (_held is { } held && held == Rotations)
                Rotations = _posed;
            _held = null;
        }

        private static float RoomAt(Vector3 joint) => RoomBelow * Math.Clamp(-5 * joint.Y - 1, 0, 1);

        /// <summary>Turns the arm about the vertical until the wrist is no further out than this.</summary>
        private static Quaternion TurnForwards(Vector3 wrist, float room, Vector3 outwards, Vector3 forwards)
        {
            var aside = Vector3.Dot(wrist, outwards);
            var ahead = Vector3.Dot(wrist, forwards);
            if (aside <= room)
                return Quaternion.Identity;
            var reach = MathF.Sqrt(aside * aside + ahead * ahead);
            var angle = MathF.Acos(Math.Clamp(room / reach, -1, 1)) - MathF.Atan2(ahead, aside);
            return Quaternion.CreateFromAxisAngle(Vector3.Cross(outwards, forwards), angle);
        }

        /// <summary>Swings the elbow about the line from shoulder to wrist, the shorter way, until it is no further out than this.</summary>
        private static Quaternion Swing(Vector3 elbow, Vector3 wrist, float room, Vector3 outwards)
        {
            if (Vector3.Dot(elbow, outwards) <= room)
                return Quaternion.Identity;
            var axis = Vector3.Normalize(wrist);
            var middle = axis * Vector3.Dot(elbow, axis);
            var bend = elbow - middle;
            // The elbow moves on a circle: its distance is that of the middle plus a cosine.
            var cosine = Vector3.Dot(bend, outwards);
            var sine = Vector3.Dot(Vector3.Cross(axis, bend), outwards);
            var radius = MathF.Sqrt(cosine * cosine + sine * sine);
            if (radius < 0.001f)
                return Quaternion.Identity;
            var outermost = MathF.Atan2(sine, cosine);
            var away = MathF.Acos(Math.Clamp((room - Vector3.Dot(middle, outwards)) / radius, -1, 1));
            return Quaternion.CreateFromAxisAngle(axis, outermost > 0 ? outermost - away : outermost + away);
        }
    }
}
