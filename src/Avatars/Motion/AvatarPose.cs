namespace Tesmira.Avatars;

/// <summary>
/// Bends an avatar after its animation so that it follows the tracked face: it turns, crouches, leans and nods, and stands on the floor whatever
/// shoes it wears. What it bends depends on <see cref="TrackingMask"/>; when that changes, the bones turn smoothly to the new pose.
/// </summary>
public sealed partial class AvatarPose : IDisposable
{
    private const float TransitionSpeed = 30;

    /// <summary>Seconds after which every bone has arrived, however far it had to turn.</summary>
    private const float TransitionLimitTime = 0.5f;

    /// <summary>How much faster than the rest of the body the feet get up onto a bed.</summary>
    private const float LiftSpeed = 3;
    private readonly AvatarPoseBones _bones;
    private readonly BodySizeChanger _bodySizeChanger;
    private readonly IDisposable _sizeChanges;
    private float _transitionRatio = 1;
    private float _prevTransitionRatio = 1;

    /// <summary>Where the body was shown in the last frame. The next field is where the pose asked for it.</summary>
    private Vector3 _prevResultPlace;
    private Vector3 _prevPosePlace;
    private bool _hasPosed;

    public AvatarPose(ICharacterSkeleton skeleton, Original original)
    {
        _bones = new AvatarPoseBones(skeleton);
        _feetAndToes = [_bones.LeftFoot, _bones.RightFoot, _bones.LeftToeBase, _bones.RightToeBase];
        _splay = original == Original.M001 ? (0, 0) : (4, -1);
        _spine1Turn = new(_bones.Spine1);
        _spineTurn = new(_bones.Spine);
        _leftArmTurn = new(_bones.LeftArm);
        _rightArmTurn = new(_bones.RightArm);
        _leftForeArmTurn = new(_bones.LeftForeArm);
        _rightForeArmTurn = new(_bones.RightForeArm);
        _heelAngle = HeelSoleParameter.GetHeelAngle(_bones.LeftFoot.Transform);
        _soleThicknessOffset = HeelSoleParameter.GetSoleThicknessOffset(_bones.LeftFoot.Transform);
        _bodySizeChanger =
            Root.GetBelow<BodySizeChanger>(inactiveToo: true)
            ?? throw new ArgumentException($"'{Root.Name}' has no {nameof(BodySizeChanger)}, which every character carries.");
        UpdateFootOffsetYAndStoolHeight(_soleThicknessOffset, _bodySizeChanger.RootScale.CurrentValue);
        _standingToesY = LowerToesY - Root.Position.Y;
        ResetDefaults();
        _sizeChanges = _bodySizeChanger.RootScale.Subscribe(scale =>
        {
            Restore();
            UpdateFootOffsetYAndStoolHeight(_soleThicknessOffset, scale);
        });
    }

    public ApplyTrackingMask TrackingMask { get; private set; } = ApplyTrackingMask.FullBody;

    /// <summary>Keeps the avatar in the middle, even when the face moves aside.</summary>
    public bool FreezeAvatarPosition { get; set; }

    /// <summary>How far up the face can turn against the body, in degrees. A body that leans back leaves the neck little of it.</summary>
    public float MaxLookUp { get; set; } = float.PositiveInfinity;

    private SceneObject Root => _bones.Avatar.Transform;

    public static bool IsNoTracking(ApplyTrackingMask mask) => (mask & ApplyTrackingMask.FullBody) == 0;

    public bool ShouldApplyTracking(ApplyTrackingMask target) => (target & TrackingMask) != 0;

    public void SetTrackingMode(ApplyTrackingMode mode, bool immediate) => SetTrackingMask(mode.GetTrackingMask(), immediate);

    public void SetTrackingMask(ApplyTrackingMask mask, bool immediate)
    {
        if (mask == TrackingMask)
            return;
        if (immediate)
            FinishTransition();
        else
            StartTransition();
        if (IsNoTracking(mask))
            RestorePosition();
        TrackingMask = mask;
    }

    /// <summary>Turns the bones smoothly to the next pose. The first pose is taken at once: nobody is to see the avatar leave its T-pose.</summary>
    public void StartTransition()
    {
        if (!_hasPosed)
            return;
        _transitionRatio = 0;
        _prevTransitionRatio = 0;
        foreach (var bone in _bones.All)
            bone.StartTransition();
    }

    public void FinishTransition()
    {
        _transitionRatio = 1;
        _prevTransitionRatio = 1;
        foreach (var bone in _bones.All)
            bone.FinishTransition();
    }

    /// <summary>Follows the face; call it once a frame, after the animation.</summary>
    /// <param name="position">Of the face, with 0 for the neutral one.</param>
    /// <param name="camera">From where the avatar is seen, or null.</param>
    /// <param name="rootRotationY">How far the whole avatar is turned, in degrees.</param>
    public void Update(Vector3 position, Quaternion faceRotation, SceneObject? camera, float rootRotationY)
    {
        if (Root == null)
            return;
        Bend(position, faceRotation, camera, rootRotationY);
        _hasPosed = true;
        if (_transitionRatio < 1)
            Blend();
        else
            KeepShown();
    }

    /// <summary>
    /// Call it once a frame in place of <see cref="Update"/> while something else moves the bones. The next transition begins where they are then, and not
    /// in a pose from before: whoever has sat down meanwhile would spring up.
    /// </summary>
    public void KeepShown()
    {
        foreach (var bone in _bones.All)
            bone.BackupRotation();
        _prevResultPlace = PlaceOfBody();
    }

    /// <summary>Makes the current pose the one at rest. What a hidden avatar did before it, nobody has seen: the next pose is the first one.</summary>
    public void ResetDefaults()
    {
        if (Root == null)
            return;
        _hasPosed = false;
        foreach (var bone in _bones.All)
            bone.ResetDefault();
    }

    /// <summary>Puts all bones back to rest.</summary>
    public void Restore()
    {
        if (Root == null)
            return;
        foreach (var bone in _bones.All)
            bone.Restore();
    }

    public void RestorePosition()
    {
        if (Root != null)
            Root.LocalPosition = Vector3.Zero;
    }

    public SceneObject GetHeadTransform() => _bones.Head.Transform;

    public void Dispose() => _sizeChanges.Dispose();

    /// <summary>Shows the body on its way from the last frame's pose to the one that the bones have now.</summary>
    private void Blend()
    {
        var seconds = App.Time.Delta;
        _transitionRatio = Math.Clamp(_transitionRatio + seconds / TransitionLimitTime, 0, 1);
        var part = Math.Clamp((_transitionRatio - _prevTransitionRatio) / (1 - _prevTransitionRatio), 0, 1);
        // The hips are already where the new pose has them. They come there as fast as the bones turn: whoever sat would spring off the seat.
        var target = PlaceOfBody();
        var distance = Vector3.Distance(_prevResultPlace, target);
        var step = Math.Max(part * distance, _prevTransitionRatio == 0 ? 0 : Vector3.Distance(_prevPosePlace, target));
        var place = step < distance ? Vector3.Lerp(_prevResultPlace, target, step / distance) : target;
        // The feet stay where the new pose has them, or sink to it. Who runs may have both in the air: then anywhere from there down to the floor. Whoever
        // lies down on a bed lifts them first, over its edge.
        var highest = Math.Max(place.Y, target.Y);
        var lowest = IgnoreApplyHeelSole
            ? Math.Min(float.Lerp(_prevResultPlace.Y, target.Y, Math.Min(LiftSpeed * part, 1)), target.Y)
            : Math.Min(target.Y, Root.LocalPosition.Y + _standingToesY);
        foreach (var bone in _bones.All)
            bone.UpdateTransition(_prevTransitionRatio, _transitionRatio, TransitionSpeed, seconds);
        // Legs that are still straight would reach through the floor, a seat or a bed.
        var turned = PlaceOfBody();
        _prevResultPlace = place with { Y = Math.Clamp(turned.Y, lowest, highest) };
        _prevPosePlace = target;
        Root.LocalPosition += _prevResultPlace - turned;
        _prevTransitionRatio = _transitionRatio;
    }
}
