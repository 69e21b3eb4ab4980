namespace Tesmira.Avatars;

/// <summary>Makes a character tall or short, with a head and a chin that suit its height.</summary>
public sealed class BodySizeChanger : Component
{
    /// <summary>The height of users who have not chosen one.</summary>
    public const float DefaultTall = 0.7f;

    [Authored]
    private readonly BodySetting _maleBodySizeDefault = new(1, -0.08082906f, -0.003999941f, 1, 0, 0);

    [Authored]
    private readonly BodySetting _maleBodySizeMax = new(0.92f, -0.086f, -0.001f, 1.1f, 0, 100);

    [Authored]
    private readonly BodySetting _maleBodySizeMin = new(1.22f, -0.08082906f, -0.01f, 0.8f, 100, 0);

    [Authored]
    private readonly BodySetting _femaleBodySizeDefault = new(1, -0.06582431f, -0.008999941f, 1, 0, 0);

    [Authored]
    private readonly BodySetting _femaleBodySizeMax = new(0.94f, -0.06582431f, -0.005f, 1.07f, 0, 100);

    [Authored]
    private readonly BodySetting _femaleBodySizeMin = new(1.26f, -0.06f, -0.011f, 0.78f, 100, 0);

    private readonly ReactiveProperty<float> _rootScale = new(1);
    private SceneObject? _rootTransform;
    private SceneObject? _headTransform;
    private SceneObject? _accMouthTransform;
    private FaceShapeChanger? _faceShapeChanger;
    private float _headPositionX;
    private bool _isInitialized;

    /// <summary>The current scale of the body; 1 is the default.</summary>
    public ReadOnlyReactiveProperty<float> RootScale => _rootScale;

    internal float HeadPositionX => _headPositionX;

    /// <summary>Before the steps that start from the head, such as inverse kinematics and springs.</summary>
    protected override int LateOrder => 0;

    /// <summary>Finds the objects that it changes; runs by itself when the character first becomes active.</summary>
    public void Initialize()
    {
        if (_isInitialized)
            return;
        _isInitialized = true;
        _rootTransform = Owner.Find(Bone.Root);
        _headTransform = Owner.Find(Bone.Head);
        _accMouthTransform = Owner.Find(Bone.AccMouth);
        _headPositionX = _headTransform != null ? _headTransform.LocalPosition.X : 0;
        _faceShapeChanger = Owner.GetBelow<FaceShapeChanger>(inactiveToo: true);
    }

    /// <summary>Sets the height, from 0 to 1.</summary>
    public void ApplyBodySize(float ratio, Original original)
    {
        var (usual, max, min) =
            original == Original.F001
                ? (_femaleBodySizeDefault, _femaleBodySizeMax, _femaleBodySizeMin)
                : (_maleBodySizeDefault, _maleBodySizeMax, _maleBodySizeMin);
        var size =
            ratio < DefaultTall
                ? usual.Towards(min, 1 - Math.Clamp(ratio / DefaultTall, 0, 1))
                : usual.Towards(max, Math.Clamp((ratio - DefaultTall) / (1 - DefaultTall), 0, 1));

        _headPositionX = size.HeadPositionX;
        if (_headTransform != null)
            _headTransform.LocalScale = new Vector3(size.HeadScale);
        if (_rootTransform != null)
            _rootTransform.LocalScale = new Vector3(size.RootScale);
        if (_accMouthTransform != null)
            _accMouthTransform.LocalPosition = _accMouthTransform.LocalPosition with { X = size.AccMouthPositionX };
        _rootScale.Value = size.RootScale;
        if (_faceShapeChanger != null)
            _faceShapeChanger.SetChinParameter(size.ChinContraction, size.ChinExpansion);
    }

    /// <summary>Moves the head back to the distance from the neck that this height needs, since animations overwrite it.</summary>
    public void OverwriteTransform()
    {
        if (_headTransform != null)
            _headTransform.LocalPosition = _headTransform.LocalPosition with { X = _headPositionX };
    }

    protected override void OnCreate() => Initialize();

    protected override void OnLate() => OverwriteTransform();

    protected override void OnDestroy() => _rootScale.Dispose();
}
