namespace Tesmira.Features;

/// <summary>Lets an avatar's limbs reach for tracked targets and bends its fingers. An arm that loses its target sinks back.</summary>
public sealed class AvatarIKController
{
    /// <summary>The update order: the solver moves the limbs at 10.</summary>
    private const int AfterSolver = 11;

    private IDisposable? _following;
    private BodyIk? _vrik;
    private FingerController? _finger;
    private FullIKMotion? _currentFullIKMotion;
    private double _lastUpdateTime;

    public bool Initialized => _vrik != null;

    public SceneObject? FaceIKTarget => _vrik != null ? _vrik.Head.Target : null;

    /// <summary>Does nothing for an avatar that is hidden, or has no skeleton of ours.</summary>
    public void Init(ICharacterView character)
    {
        DeInit();
        var animator = character.Animator;
        if (animator == null || !animator.Owner.ActiveInScene || animator.Owner.Find("Root") is null)
            return;
        var vrik = animator.Owner.Add<BodyIk>();
        _vrik = vrik;
        var parent = animator.Owner.Parent;
        if (!vrik.FindBones(animator))
            return;
        vrik.Head.Target = Target("FaceIKTarget");
        vrik.Chest.Target = Target("ChestIKTarget");
        vrik.Pelvis.Target = Target("PelvisIKTarget");
        vrik.LeftHand.Target = Target("LeftHandIKTarget");
        vrik.LeftHand.BendTarget = Target("LeftElbowIKTarget");
        vrik.RightHand.Target = Target("RightHandIKTarget");
        vrik.RightHand.BendTarget = Target("RightElbowIKTarget");
        vrik.LeftFoot.Target = Target("LeftFootIKTarget");
        vrik.LeftFoot.BendTarget = Target("LeftKneeIKTarget");
        vrik.RightFoot.Target = Target("RightFootIKTarget");
        vrik.RightFoot.BendTarget = Target("RightKneeIKTarget");
        _finger = animator.Owner.Add<FingerController>();
        // The solver moves the animator's bones. A VRM character shows other bones, which have to follow.
        _following = animator.Owner.Each(Stage.Late, AfterSolver).Subscribe(_ => character.FollowAnimatorBones());

        SceneObject Target(string name) => parent?.Children.FirstOrDefault(child => child.Name == name) ?? new SceneObject(name, parent);
    }

    /// <summary>Removes the solver. The target objects stay, and the next Init uses them again.</summary>
    public void DeInit()
    {
        _following?.Dispose();
        if (_vrik != null)
            _vrik.DestroyNow();
        if (_finger != null)
            _finger.DestroyNow();
        _vrik = null;
        _finger = null;
        _currentFullIKMotion = null;
    }

    /// <summary>Null drops all targets.</summary>
    public void UpdateFullIKMotion(FullIKMotion? motion)
    {
        if (_vrik == null)
            return;
        _currentFullIKMotion = motion;
        _lastUpdateTime = App.Time.Now;
        Aim(_vrik.Head, motion?.Head, 1);
        Aim(_vrik.Chest, motion?.Chest, 0.5f);
        Aim(_vrik.Pelvis, motion?.Pelvis, 0.5f);
        Aim(_vrik.LeftFoot, motion?.LeftFoot, 1);
        Aim(_vrik.RightFoot, motion?.RightFoot, 1);
        if (motion?.LeftHand is not null)
            Aim(_vrik.LeftHand, motion.LeftHand, 1);
        if (motion?.RightHand is not null)
            Aim(_vrik.RightHand, motion.RightHand, 1);
        _vrik.LeftHand.BendWeight = MoveTarget(_vrik.LeftHand.BendTarget, motion?.LeftElbow, 1);
        _vrik.RightHand.BendWeight = MoveTarget(_vrik.RightHand.BendTarget, motion?.RightElbow, 1);
        _vrik.LeftFoot.BendWeight = MoveTarget(_vrik.LeftFoot.BendTarget, motion?.LeftKnee, 0.5f);
        _vrik.RightFoot.BendWeight = MoveTarget(_vrik.RightFoot.BendTarget, motion?.RightKnee, 0.5f);
    }

    /// <summary>Moves the head's target to where the tracked face has put the head.</summary>
    public void UpdateHead(Vector3 position, Quaternion rotation)
    {
        if (FaceIKTarget is { } face)
        {
            face.Position = position;
            face.Rotation = rotation;
        }
    }

    /// <summary>Once a frame, after the animation and before the solver.</summary>
    public void ApplyFullIKMotion()
    {
        if (_vrik == null)
            return;
        ApplyHand(_vrik.LeftHand, _currentFullIKMotion?.LeftHand, _currentFullIKMotion?.LeftFinger);
        ApplyHand(_vrik.RightHand, _currentFullIKMotion?.RightHand, _currentFullIKMotion?.RightFinger);
    }

    private static void Aim(IkGoal goal, TransformData? to, float weight) => SetWeights(goal, MoveTarget(goal.Target, to, weight));

    private static void SetWeights(IkGoal goal, float weight)
    {
        goal.PositionWeight = weight;
        goal.RotationWeight = weight;
    }

    /// <summary>Moves the target. Returns its weight, or 0 if nothing is tracked for it.</summary>
    private static float MoveTarget(SceneObject? target, TransformData? to, float weight)
    {
        if (to is null || target == null)
            return 0;
        target.Position = to.Position;
        target.Rotation = to.Rotation;
        return weight;
    }

    private void ApplyHand(IkGoal arm, TransformData? hand, FingerMotion? fingers)
    {
        // At least one frame's time: if motions without this hand arrived in every frame, the arm would otherwise never sink.
        var loss = Math.Max((float)(App.Time.Now - _lastUpdateTime), App.Time.Delta);
        if (hand is null)
            SetWeights(arm, Math.Clamp(arm.PositionWeight - loss, 0, 1));
        else if (fingers is not null && _finger != null)
            _finger.UpdateFingerByFingerMotion(fingers);
    }
}
