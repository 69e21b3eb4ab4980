namespace Tesmira.Avatars;

/// <summary>
/// Keeps an avatar's arms in its own space while others stand beside it. A hand that would reach a neighbour comes in and forwards, and where
/// there is no room beside the head either, it stays in front of the chest. Elbows swing down.
/// </summary>
public sealed class ArmSpace(Animator animator)
{
    private readonly Arm _left = new(animator, HumanBone.LeftUpperArm, HumanBone.LeftLowerArm, HumanBone.LeftHand, HumanBone.LeftMiddleDistal);
    private readonly Arm _right = new(animator, HumanBone.RightUpperArm, HumanBone.RightLowerArm, HumanBone.RightHand, HumanBone.RightMiddleDistal);

    /// <summary>Call it once a frame, when the arms have their pose.</summary>
    /// <param name="space">How far the avatar may reach.</param>
    /// <param name="right">The direction of the stage's X axis.</param>
    public void HoldIn(OwnSpace space, Vector3 right)
    {
        if (space == OwnSpace.Free || !_left.IsComplete || !_right.IsComplete)
            return;
        var chest = (_left.Shoulder + _right.Shoulder) / 2;
        var isFacingViewer = Vector3.Dot(_left.Shoulder - chest, right) > 0;
        (isFacingViewer ? _left : _right).HoldIn(chest, space.ToRight, right);
        (isFacingViewer ? _right : _left).HoldIn(chest, space.ToLeft, -right);
    }

    /// <summary>Undoes <see cref="HoldIn"/> where no animation has moved the arms since. Call it before anything is added to their pose.</summary>
    public void Release()
    {
        _left.Release();
        _right.Release();
    }

    private sealed class Arm(Animator animator, HumanBone upper, HumanBone lower, HumanBone hand, HumanBone fingertip)
    {
        /// <summary>Half the thickness of a hand and of a sleeve, in metres.</summary>
        private const float HandRadius = 0.03f;
        private const float SleeveRadius = 0.05f;

        /// <summary>More room for arms that hang beside the hips, where there is no face to hit.</summary>
        private const float RoomBelow = 0.12f;

        /// <summary>How far below the shoulder a hand gets the first of that room, and all of it: from the waist to the hips.</summary>
        private const float WaistDepth = 0.25f;
        private const float HipsDepth = 0.42f;

        /// <summary>An elbow comes in no further than this beside its shoulder.</summary>
        private const float ElbowRoom = -0.03f;

        /// <summary>Beside the own head there is room for a hand if the space reaches this far.</summary>
        private const float ReachBesideHead = 0.18f;

        /// <summary>Where hands go that have no room there: below the chin and in front of the chest, seen from the shoulder.</summary>
        private const float ChinHeight = 0.05f;
        private const float ChestDepth = 0.17f;

        /// <summary>A hand that is this far too wide is all the way there. Before that it is on its way, so that no gesture jumps.</summary>
        private const float WayToChest = 0.05f;

        private readonly SceneObject? _upper = animator.Bone(upper);
        private readonly SceneObject? _lower = animator.Bone(lower);
        private readonly SceneObject? _hand = animator.Bone(hand);
        private readonly SceneObject? _fingertip = animator.Bone(fingertip) ?? animator.Bone(hand);
        private (Quaternion Upper, Quaternion Lower, Quaternion Hand) _posed;
        private (Quaternion Upper, Quaternion Lower, Quaternion Hand)? _held;

        public bool IsComplete => _upper != null && _lower != null && _hand != null;
        public Vector3 Shoulder => _upper!.Position;

        private (Quaternion Upper, Quaternion Lower, Quaternion Hand) Pose
        {
            get => (_upper!.LocalRotation, _lower!.LocalRotation, _hand!.LocalRotation);
            set
            {
                _upper!.LocalRotation = value.Upper;
                _lower!.LocalRotation = value.Lower;
                _hand!.LocalRotation = value.Hand;
            }
        }

        public void HoldIn(Vector3 chest, float reach, Vector3 outwards)
        {
            if (float.IsInfinity(reach))
                return;
            var shoulder = Shoulder;
            var elbow = _lower!.Position - shoulder;
            var wrist = _hand!.Position - shoulder;
            var middle = Vector3.Dot(chest - shoulder, outwards);
            var room = reach + middle + RoomBelow * Math.Clamp((-wrist.Y - WaistDepth) / (HipsDepth - WaistDepth), 0, 1);
            var wristGoal = WristGoal(wrist, room - HandRadius, middle, outwards, reach < ReachBesideHead);
            var elbowGoal = ElbowGoal(elbow, wrist, wristGoal, Math.Max(room - SleeveRadius, ElbowRoom), outwards);
            if (Vector3.DistanceSquared(wrist, wristGoal) + Vector3.DistanceSquared(elbow, elbowGoal) < 1e-8f)
                return;
            _posed = Pose;
            var palm = _hand.Rotation;
            _upper!.Rotation = Rotations.Between(elbow, elbowGoal) * _upper.Rotation;
            var forearm = _hand.Position - _lower.Position;
            _lower.Rotation = Rotations.Between(forearm, wristGoal - elbowGoal) * _lower.Rotation;
            _hand.Rotation = palm;
            _held = Pose;
        }

        public void Release()
        {
            if (_held is { } held && held == Pose)
                Pose = _posed;
            _held = null;
        }

        /// <summary>The wrist seen from the shoulder, such that the hand is no further out than there is room.</summary>
        /// <param name="middle">The middle of the chest: arms don't cross.</param>
        private Vector3 WristGoal(Vector3 wrist, float room, float middle, Vector3 outwards, bool isNarrow)
        {
            var fingers = _fingertip!.Position - _hand!.Position;
            var aside = Vector3.Dot(wrist, outwards);
            var excess = Math.Min(aside + Math.Max(Vector3.Dot(fingers, outwards), 0) - room, aside - middle - 2 * HandRadius);
            if (excess <= 0)
                return wrist;
            // The arm turns forwards and stays as long as it was.
            var forwards = animator.Owner.Forward;
            var ahead = Vector3.Dot(wrist, forwards);
            var turned = MathF.Sqrt(Math.Max(aside * aside + ahead * ahead - (aside - excess) * (aside - excess), ahead * ahead));
            if (!isNarrow)
                return wrist - excess * outwards + (turned - ahead) * forwards;
            var share = Math.Clamp(excess / WayToChest, 0, 1);
            var goal = wrist - excess * outwards + share * Math.Max(ChestDepth - ahead, 0) * forwards;
            goal.Y -= share * Math.Max(wrist.Y + Math.Max(fingers.Y, 0) - ChinHeight, 0);
            return goal;
        }

        /// <summary>Bends the elbow as the wrist's goal demands, and swings it inwards until there is room for it.</summary>
        private static Vector3 ElbowGoal(Vector3 elbow, Vector3 wrist, Vector3 wristGoal, float room, Vector3 outwards)
        {
            var upper = elbow.Length();
            var lower = Vector3.Distance(elbow, wrist);
            var reach = Math.Min(wristGoal.Length(), 0.999f * (upper + lower));
            var axis = Vector3.Normalize(wristGoal);
            var along = (upper * upper - lower * lower + reach * reach) / (2 * reach);
            var middle = axis * along;
            var bend = Vector3.Transform(elbow, Rotations.Between(wrist, wristGoal));
            // Below a hand that has come down, the elbow hangs. A straight arm bends downwards too.
            bend.Y -= 2 * Math.Max(wrist.Y - wristGoal.Y, 0) + 0.02f;
            bend -= axis * Vector3.Dot(bend, axis);
            if (bend.LengthSquared() < 1e-6f)
                return middle;
            bend *= MathF.Sqrt(Math.Max(upper * upper - along * along, 0)) / bend.Length();
            return middle + Vector3.Transform(bend, Swing(middle, bend, axis, room, outwards));
        }

        /// <summary>Turns the elbow about the line from shoulder to wrist, the shorter way, until it is no further out than this.</summary>
        private static Quaternion Swing(Vector3 middle, Vector3 bend, Vector3 axis, float room, Vector3 outwards)
        {
            if (Vector3.Dot(middle + bend, outwards) <= room)
                return Quaternion.Identity;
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
