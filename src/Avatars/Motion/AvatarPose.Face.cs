namespace Tesmira.Avatars;

// How a tracked face bends the body: each part takes its share of the turn and leaves the rest to the next.
public sealed partial class AvatarPose
{
    private const float CollabArmRotationDiff = 4.5f;

    /// <summary>Degrees that each part can take of a turn. What is beyond goes on to the part below it.</summary>
    private const float MaxHeadTurn = 30;
    private const float MaxNeckTurn = 25;
    private const float MaxSpineTurn = 15;

    /// <summary>How far the legs stand apart.</summary>
    private readonly (float X, float Y) _splay;
    private readonly AddedRotation _spine1Turn;
    private readonly AddedRotation _spineTurn;
    private readonly AddedRotation _leftArmTurn;
    private readonly AddedRotation _rightArmTurn;
    private readonly AddedRotation _leftForeArmTurn;
    private readonly AddedRotation _rightForeArmTurn;
    private float _armRotationDiff;

    /// <summary>Holds the arms closer to the body while others stand beside the avatar.</summary>
    public void SetCollabModeEnabled(bool isCollabModeEnabled) => _armRotationDiff = isCollabModeEnabled ? CollabArmRotationDiff : 0;

    private void Bend(Vector3 position, Quaternion faceRotation, SceneObject? camera, float rootRotationY)
    {
        _bones.Avatar.Bone.ApplyRotationOverwrite(Rotations.FromAngles(0, rootRotationY, 0));
        PlaceRoot(position);
        if (IsNoTracking(TrackingMask))
            return;
        if (ShouldApplyTracking(ApplyTrackingMask.LowerBody))
        {
            BendLegs(position);
            PlaceRoot(position); // the feet have moved
        }

        var face = faceRotation.ToAngles();
        var pitch = camera == null ? 0 : Signed(camera.LocalAngles.X);
        var turn = new Vector3(Signed(face.X), Signed(face.Y), Math.Min(Signed(face.Z + 0.8f * pitch), MaxLookUp));
        if (ShouldApplyTracking(ApplyTrackingMask.LowerBody))
            turn.X += 0.75f * Math.Clamp(rootRotationY, -70, 70);
        turn.X = Math.Clamp(turn.X, -100, 100);
        BendUpperBody(turn, Math.Clamp(60 * position.X, -20, 20));
    }

    /// <summary>Sideways, the hips follow the face for up to half a metre. Only what is beyond that moves the root.</summary>
    private void PlaceRoot(Vector3 position)
    {
        var height = -GetCurrentFootYPosition();
        Root.LocalPosition = FreezeAvatarPosition
            ? new Vector3(0, height, 0)
            : new Vector3(position.X - Math.Clamp(position.X, -0.5f, 0.5f), height, position.Z);
    }

    private void BendLegs(Vector3 position)
    {
        var hips = 8 * Math.Clamp(position.X, -0.5f, 0.5f);
        // The knees are bent fully when the face is 30 cm below its neutral height.
        var knee = Math.Clamp(-200 * position.Y, 0, 60);
        var (x, y) = _splay;
        Turn(_bones.Hips, 0, hips, 0);
        Turn(_bones.LeftUpLeg, -x, -y - Math.Max(hips, 0), knee);
        Turn(_bones.RightUpLeg, x, y - Math.Min(hips, 0), knee);
        Turn(_bones.LeftLeg, x, 0, 2 * knee);
        Turn(_bones.RightLeg, -x, 0, 2 * knee);
        foreach (var foot in Feet)
            SetFoot(foot, -0.6f * knee + _heelAngle);
        foreach (var toes in Toes)
            SetFoot(toes, -0.4f * knee - _heelAngle);

        static void SetFoot(AvatarPoseBone bone, float angle)
        {
            Turn(bone, 0, 0, angle);
            bone.FinishTransition();
        }
    }

    private void BendUpperBody(Vector3 turn, float lean)
    {
        var target = new Vector3(0.9f * turn.X, 0.5f * lean + turn.Y, turn.Z);
        var head = Clamp(target, MaxHeadTurn);
        var neck = Clamp(target - head, MaxNeckTurn);
        if (ShouldApplyTracking(ApplyTrackingMask.HeadNeck))
        {
            _bones.Head.Bone.ApplyRotationOverwrite(Rotations.FromAngles(head));
            _bones.Neck.Bone.ApplyRotationOverwrite(Rotations.FromAngles(neck));
        }

        var arms = Vector3.Zero;
        if (ShouldApplyTracking(ApplyTrackingMask.Spine))
        {
            var rest = new Vector3(0.9f * turn.X, turn.Y - lean, turn.Z) - head - neck;
            var upper = Clamp(rest, MaxSpineTurn);
            upper.X += 0.45f * turn.X;
            var lower = Clamp(rest - upper, MaxSpineTurn);
            lower.X += 0.3f * turn.X;
            _spine1Turn.Apply(upper);
            _spineTurn.Apply(lower);
            arms = -0.8f * (upper + lower);
        }

        if (ShouldApplyTracking(ApplyTrackingMask.Arm))
            BendArms(arms);
    }

    /// <summary>The arms keep their direction while the spine turns.</summary>
    private void BendArms(Vector3 turn)
    {
        var left = Math.Min(turn.Y, 5) + _armRotationDiff;
        var right = Math.Max(turn.Y, -5) - _armRotationDiff;
        _leftArmTurn.Apply(new Vector3(0, left, turn.Z));
        _rightArmTurn.Apply(new Vector3(0, right, turn.Z));
        _leftForeArmTurn.Apply(new Vector3(0, -0.5f * left, 0.5f * left));
        _rightForeArmTurn.Apply(new Vector3(0, -0.5f * right, 0.5f * right));
    }

    private static void Turn(AvatarPoseBone bone, float x, float y, float z) => bone.Bone.ApplyRotationOverwrite(Rotations.FromAngles(x, y, z));

    private static Vector3 Clamp(Vector3 angles, float max) => Vector3.Clamp(angles, new Vector3(-max), new Vector3(max));

    private static float Signed(float angle) => angle < 180 ? angle : angle - 360;
}
