namespace Engine;

/// <summary>An arm or a leg: two bones with a hinge between them, solved by the law of cosines.</summary>
internal sealed class IkLimb
{
    /// <summary>The share of its length to which a limb may stretch. If it were perfectly straight, it would have no side to bend to.</summary>
    private const float MaxReach = 0.9995f;

    /// <summary>The forearm turns with the hand by this share, so that the wrist's skin is not wrung.</summary>
    private const float TwistShare = 0.5f;

    /// <summary>The sine of 30 degrees. A limb that is bent less is too straight to show where its hinge points.</summary>
    private const float MinBend = 0.5f;

    private readonly SceneObject _upper;
    private readonly SceneObject _lower;
    private readonly SceneObject _end;

    /// <summary>The direction in which the hinge points, in the space of the upper bone.</summary>
    private readonly Vector3 _localPole;

    /// <param name="pole">Where the hinge points if the limb is too straight to show it.</param>
    public IkLimb(SceneObject[] bones, Vector3 pole)
    {
        _upper = bones[0];
        _lower = bones[1];
        _end = bones[2];
        var along = Vector3.Normalize(_lower.Position - _upper.Position);
        var bent = Across(Vector3.Normalize(_lower.Position - _end.Position), along);
        var hinge = bent.Length() > MinBend ? bent : Across(pole, along);
        _localPole = Vector3.Transform(Vector3.Normalize(hinge), Quaternion.Inverse(_upper.Rotation));
    }

    public static void Turn(SceneObject bone, IkGoal goal)
    {
        if (goal.Target != null && goal.RotationWeight > 0)
            bone.Rotation = Quaternion.Slerp(bone.Rotation, goal.Target.Rotation, goal.RotationWeight);
    }

    public void Solve(IkGoal goal)
    {
        if (goal.Target == null)
            return;
        if (goal.PositionWeight > 0)
        {
            var upper = _upper.LocalRotation;
            var lower = _lower.LocalRotation;
            Reach(goal.Target.Position, goal);
            _upper.LocalRotation = Quaternion.Slerp(upper, _upper.LocalRotation, goal.PositionWeight);
            _lower.LocalRotation = Quaternion.Slerp(lower, _lower.LocalRotation, goal.PositionWeight);
        }
        if (goal.RotationWeight > 0)
            Twist(goal.Target.Rotation, goal.RotationWeight);
        Turn(_end, goal);
    }

    /// <summary>The part of a vector that is at right angles to a unit axis.</summary>
    private static Vector3 Across(Vector3 vector, Vector3 axis) => vector - Vector3.Dot(vector, axis) * axis;

    private void Reach(Vector3 target, IkGoal goal)
    {
        var root = _upper.Position;
        var joint = _lower.Position;
        var end = _end.Position;
        var a = Vector3.Distance(root, joint);
        var b = Vector3.Distance(joint, end);
        var distance = Vector3.Distance(root, target);
        if (distance < 1e-5f)
            return;
        var axis = (target - root) / distance;
        // Nearer or further than this, the two bones and the way to the target form no triangle.
        distance = Math.Min(Math.Max(distance, Math.Abs(a - b) + 1e-4f), MaxReach * (a + b));

        // A bend target on the limb's own line says nothing; then the hinge keeps its side.
        var pole = Vector3.Transform(_localPole, _upper.Rotation);
        var side = Vector3.Transform(pole, Rotations.Between(joint - root, axis));
        if (goal.BendTarget != null && Across(goal.BendTarget.Position - root, axis) is var wanted && wanted.Length() > 1e-4f)
            side = Vector3.Transform(side, Quaternion.Slerp(Quaternion.Identity, Rotations.Between(side, wanted), goal.BendWeight));
        side = Vector3.Normalize(Across(side, axis));

        var cosine = Math.Clamp((a * a + distance * distance - b * b) / (2 * a * distance), -1, 1);
        var sine = MathF.Sqrt(1 - cosine * cosine);
        var solved = Rotations.Look(cosine * axis + sine * side, cosine * side - sine * axis);
        _upper.Rotation = solved * Quaternion.Inverse(Rotations.Look(joint - root, pole)) * _upper.Rotation;
        _lower.Rotation = Rotations.Between(_end.Position - _lower.Position, root + distance * axis - _lower.Position) * _lower.Rotation;
    }

    private void Twist(Quaternion target, float weight)
    {
        var turn = target * Quaternion.Inverse(_end.Rotation);
        var axis = Vector3.Normalize(_end.Position - _lower.Position);
        var degrees = float.RadiansToDegrees(2 * MathF.Atan2(Vector3.Dot(new Vector3(turn.X, turn.Y, turn.Z), axis), turn.W));
        _lower.Rotation = Rotations.AroundAxis(axis, TwistShare * weight * Rotations.Difference(0, degrees)) * _lower.Rotation;
    }
}
