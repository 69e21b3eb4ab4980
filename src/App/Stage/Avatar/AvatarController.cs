namespace Tesmira.Features;

/// <summary>
/// Moves one avatar: once a frame, after its animation, it applies heels and the tracked face. Values that are set in between are stored until then.
/// </summary>
public sealed partial class AvatarController : Component, IAvatarHeelSoleApplier
{
    /// <summary>The neutral face, as trackers see it.</summary>
    public static readonly Quaternion NeutralFace = Rotations.FromAngles(0, 0, 90);

    /// <summary>Nobody sees that a lid is this little closed.</summary>
    private const float BlinkThreshold = 0.1f;

    /// <summary>How much nearer the avatar comes at most when the user leans forward, in metres.</summary>
    private const float MaxLeanForward = 0.5f;

    private readonly ReactiveProperty<bool> _initialized = new();
    private readonly Subject<AnimationParameterWithState> _onAnimationPlayFinished = new();
    private readonly Subject<IReadOnlyDictionary<string, float>> _blendShapes = new();

    /// <summary>Before a camera, jaws of people who talk open by a fifth at most. An avatar's mouth is small, so it is almost wide open then.</summary>
    [Authored]
    private readonly Curve _jawOpenCurve = new(
        new CurveKey(0, 0),
        // Nobody sees it, but only an open mouth pouts.
        new CurveKey(0.02f, 0.001f, 0, 4),
        new CurveKey(0.2f, 0.75f, 3, 1),
        new CurveKey(1, 1)
    );

    [Authored]
    private readonly Curve _eyeBlinkCurve = new(new CurveKey(0, 0, 1, 1), new CurveKey(1, 1, 1, 1));

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly AppDataHolder _appDataHolder;

    [Inject]
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;

    private AvatarPose? _avatarPose;
    private ArmSpace? _armSpace;
    private IFaceExpressionChanger? _faceExpressionChanger;
    private ICharacterView? _character;
    private IDisposable? _subscriptions;
    private Animator? _avatarAnimator;
    private Vector3 _currentFacePos;
    private Quaternion _currentFaceRot = NeutralFace;
    private IReadOnlyDictionary<string, float>? _currentBlendShapes;
    private bool _isBlendShapeUpdated;
    private SceneObject? _lookAtTransform;

    /// <summary>Whether there is a character to move.</summary>
    public ReadOnlyReactiveProperty<bool> Initialized => _initialized;

    /// <summary>Whose avatar it is.</summary>
    public string PumloId { get; set; } = "";

    public Original Original { get; private set; }

    /// <summary>Plays animations; null while no character is there.</summary>
    public AvatarAnimation? Animation { get; private set; }

    /// <summary>Plays choreographies; null while no character is there.</summary>
    public AvatarSequenceAnimation? SequenceAnimation { get; private set; }

    /// <summary>Whether both eyes are at least partly closed, so that a photo should wait. A wink may be in the picture.</summary>
    public bool IsBlinking =>
        _currentBlendShapes is { } face
        && Math.Min(face.GetValueOrDefault(BlendShapeLocation.EyeBlinkLeft), face.GetValueOrDefault(BlendShapeLocation.EyeBlinkRight))
            > BlinkThreshold;

    /// <summary>Whether the avatar stands in the back row, where it does not come nearer when the user leans forward.</summary>
    public bool IsBackLine { get; set; }

    /// <summary>The space that the others leave to the avatar's arms.</summary>
    public OwnSpace OwnSpace { get; set; } = OwnSpace.Free;

    /// <summary>Whether the face keeps its current expression.</summary>
    public bool IsBlendShapePause { get; set; }

    /// <summary>Emits every animation that ends, including those of characters that are loaded later.</summary>
    public Observable<AnimationParameterWithState> OnAnimationPlayFinished => _onAnimationPlayFinished;

    /// <summary>How far the avatar is turned, in degrees.</summary>
    public float RootRotY
    {
        get;
        set
        {
            field = value;
            // Without an expression the pose is not updated, and the avatar would not turn.
            if (_currentBlendShapes is null && _avatarAnimator != null)
                InitBlendShapeDictionary();
        }
    }

    /// <summary>Where this person is in the idle motion, from 0 to 1, the same on all devices. In step, a group would look like puppets.</summary>
    private float IdleStart => PumloId == "" ? 0 : new SeededRandom(((NameHash)PumloId).Value).Next();

    /// <summary>Whether the pose ignores the heels and soles of shoes.</summary>
    public bool IgnoreApplyHeelSole
    {
        get => _avatarPose?.IgnoreApplyHeelSole == true;
        set => _avatarPose?.IgnoreApplyHeelSole = value;
    }

    /// <summary>How far up the face can turn against the body, in degrees.</summary>
    public float MaxLookUp
    {
        set => _avatarPose?.MaxLookUp = value;
    }

    /// <summary>Keeps the avatar in the middle, even when the face moves aside.</summary>
    public bool FreezeAvatarPosition
    {
        get => _avatarPose?.FreezeAvatarPosition == true;
        set => _avatarPose?.FreezeAvatarPosition = value;
    }

    protected override int LateOrder => 0;

    /// <summary>Begins to move the character that is now below this object.</summary>
    public void Init(Original original)
    {
        DeInit();
        if (Owner.GetBelow<ICharacterView>(inactiveToo: true) is not { } character || character.Animator.Controller == null)
            return;
        _character = character;
        _avatarAnimator = character.Animator;
        character.Transform.LocalRotation = Quaternion.Identity;
        _currentFacePos = Vector3.Zero;
        _currentFaceRot = NeutralFace;
        Original = original;
        if (_avatarAnimator.Owner.ActiveInScene)
            character.UpdateAnimator();
        _avatarPose = new AvatarPose(character.GetSkeleton(), original);
        _armSpace = new ArmSpace(_avatarAnimator);
        if (!_avatarAnimator.Owner.ActiveInScene)
            ResetPoseWhenShown(character, _avatarPose);
        Animation = new AvatarAnimation(new AvatarAnimator(_avatarAnimator, character.Transform), original, _avatarPose);
        _subscriptions = Disposable.Combine(
            Animation.OnPlayStarted.Subscribe(_ => ResetFullIKIfNeeded()),
            Animation.OnPlayFinished.Subscribe(_onAnimationPlayFinished.OnNext),
            // Only now: the pose at rest is that of the motion's first frame. Whoever is shown again starts over.
            character.Transform.Activated.Prepend(Unit.Default).Subscribe(_ => Animation.PlayIdleFrom(IdleStart))
        );
        SequenceAnimation = new AvatarSequenceAnimation(Animation);
        IsBackLine = false;
        _faceExpressionChanger = character.GetFaceExpressionChanger();
        _initialized.Value = true;
    }

    /// <summary>Stops moving the character.</summary>
    public void DeInit()
    {
        _subscriptions?.Dispose();
        SequenceAnimation?.Dispose();
        Animation?.Dispose();
        _avatarPose?.Dispose();
        SequenceAnimation = null;
        Animation = null;
        _avatarPose = null;
        _armSpace = null;
        _faceExpressionChanger = null;
        RootRotY = 0;
        _character = null;
        _avatarAnimator = null;
        SwitchFullMotion(false);
        SwitchVrIk(false);
        _initialized.Value = false;
    }

    /// <summary>Sets the position and rotation of the face, as trackers report them, and its expression.</summary>
    public void UpdateFacial(Vector3 facePos, Quaternion faceRot, IReadOnlyDictionary<string, float>? blendShapes)
    {
        _currentFacePos = facePos;
        _currentFaceRot = faceRot;
        _currentBlendShapes = blendShapes;
        _isBlendShapeUpdated = true;
        if (blendShapes is not null)
            _blendShapes.OnNext(blendShapes);
    }

    /// <summary>Every expression that the avatar is given.</summary>
    public Observable<IReadOnlyDictionary<string, float>> GetCurrentBlendShape() => _blendShapes;

    /// <summary>Sets a blank expression. Without an expression not even the head moves.</summary>
    public void InitBlendShapeDictionary() => _currentBlendShapes = BlendShapeLocation.DictionaryZero();

    /// <summary>Applies the face now, not only at the end of the frame.</summary>
    public void ApplyFacialDirect()
    {
        _armSpace?.Release();
        if (_currentBlendShapes is null || _avatarPose is null)
            return;
        if (!IsFullMotion)
            FollowFace(_avatarPose);
        ReportSoundSource(_avatarPose);
        if (!_isBlendShapeUpdated || IsBlendShapePause)
            return;
        _isBlendShapeUpdated = false;
        _faceExpressionChanger?.SetExpressionBlendShapes(_currentBlendShapes, _eyeBlinkCurve, _jawOpenCurve);
    }

    /// <summary>Applies heels and soles now, not only at the end of the frame.</summary>
    public void ApplyHeelSoleDirect() => _avatarPose?.ApplyHeelSole();

    /// <summary>Undoes the effect of heels and soles, as if barefoot.</summary>
    public void RemoveHeelSole() => _avatarPose?.RemoveHeelSole();

    /// <inheritdoc cref="AvatarPose.PutFeetOn"/>
    public void PutFeetOn(float ground, float maxDrop) => _avatarPose?.PutFeetOn(ground, maxDrop);

    /// <summary>Restores the rest pose.</summary>
    public void Reset() => _avatarPose?.Restore();

    /// <summary>Ends all animations.</summary>
    public void ForceResetAnimation() => Animation?.Clear();

    /// <summary>Drops the expression.</summary>
    public void ResetBlendShape()
    {
        _currentBlendShapes = null;
        _faceExpressionChanger?.ResetExpressionBlendShapes();
    }

    /// <summary>Shows an expression for this moment; the next frame shows the avatar's own again.</summary>
    public void ShowExpression(IReadOnlyDictionary<string, float> blendShapes)
    {
        _faceExpressionChanger?.SetExpressionBlendShapes(blendShapes, _eyeBlinkCurve, _jawOpenCurve);
        _isBlendShapeUpdated = true;
    }

    /// <summary>Which parts of the body follow the face.</summary>
    public void SetTrackingMode(ApplyTrackingMode mode, bool immediate) => _avatarPose?.SetTrackingMode(mode, immediate);

    /// <summary>Holds the arms closer to the body, for an avatar that stands beside others.</summary>
    public void SetCollabModeEnabled(bool isCollabModeEnabled) => _avatarPose?.SetCollabModeEnabled(isCollabModeEnabled);

    /// <summary>Height of a stool on which the avatar would sit.</summary>
    public float GetStoolHeight() => _avatarPose?.StoolHeight ?? 0;

    /// <summary>Size of the body; 1 is the default.</summary>
    public float GetRootLocalScale() => Owner.GetBelow<BodySizeChanger>(inactiveToo: true)?.RootScale.CurrentValue ?? 1;

    /// <summary>Sets the camera to which the face looks up or down; null is the main one.</summary>
    public void SetLookAtTransform(SceneObject? lookAtTransform) => _lookAtTransform = lookAtTransform;

    protected override void OnLate()
    {
        if (_avatarAnimator == null || !_avatarAnimator.Owner.ActiveInScene)
            return;
        ApplyHeelSoleDirect();
        ApplyFacialDirect();
        ApplyWholeBody();
        _armSpace?.HoldIn(OwnSpace, Owner.Parent?.Right ?? Owner.Right);
    }

    protected override void OnDestroy() => DeInit();

    private void FollowFace(AvatarPose pose)
    {
        // Trackers report a face that is rolled by 90 degrees (see NeutralFace), so the axes are swapped.
        var angles = _currentFaceRot.ToAngles();
        var nearest = IsBackLine ? 0 : MaxLeanForward;
        pose.Update(
            new Vector3(-_currentFacePos.Y, -_currentFacePos.X, Math.Min(-_currentFacePos.Z, nearest)),
            Rotations.FromAngles(angles.X, 90 - angles.Z, angles.Y),
            GetLookAtTarget(),
            RootRotY
        );
    }

    /// <summary>Tells the host where the broadcaster's head is, so that the voice can come from there.</summary>
    private void ReportSoundSource(AvatarPose pose)
    {
        if (
            _appDataHolder.ExperimentalSettings.CurrentValue.SoundSourceLocalization
            && PumloId == _appDataHolder.PumloId
            && _liveService.IsOnAir
            && !_appDataHolder.State.MicMuted
        )
            _nativeInterfaceOutput.SendEvent(
                NativeEventOutput.MakeSoundSourceLocalizationSetSpeakerPosition(pose.GetHeadTransform().Position, Vector3.Zero, RootRotY)
            );
    }

    /// <summary>Takes the rest pose when a hidden character is first shown: until then its animator has not run.</summary>
    private static void ResetPoseWhenShown(ICharacterView character, AvatarPose pose) =>
        character
            .Transform.Activated.Take(1)
            .Subscribe(_ =>
            {
                character.UpdateAnimator();
                pose.ResetDefaults();
            });

    private SceneObject? GetLookAtTarget()
    {
        if (_lookAtTransform != null)
            return _lookAtTransform;
        return App.Scene.MainCamera?.Owner;
    }
}
