namespace Tesmira.Avatars;

/// <summary>
/// A character: sits on the root of its skeleton and wears the parts. Its materials, bones and springs are its own.
/// </summary>
public sealed partial class CharacterView : Component, ICharacterView
{
    private readonly Dictionary<string, SceneObject> _anchors = [];
    private readonly Dictionary<string, SceneObject> _slots = [];
    private readonly List<WornPart> _worn = [];
    private readonly Dictionary<SceneObject, (Vector3 Position, Quaternion Rotation)> _restPose = [];

    [Authored]
    private readonly CharacterSkeleton _skeleton;

    private FaceShapeChanger? _faceShapeChanger;
    private BodySizeChanger? _bodySizeChanger;
    private SpringManager? _springs;
    private BreastParameter? _breast;
    private FaceDecals? _decals;
    private ApplySkinColor? _skin;
    private IReadOnlyCollection<Texture> _ownTextures = [];

    public SceneObject Transform => Owner;
    public Animator Animator => Owner.Require<Animator>();
    public Original Original { get; private set; }

    public void UpdateAnimator() => Animator.Update(0);

    public ICharacterSkeleton GetSkeleton() => _skeleton;

    public IFaceExpressionChanger GetFaceExpressionChanger() => _faceShapeChanger!;

    public void WarmUpDynamics()
    {
        if (_springs != null)
            _springs.Reset();
    }

    /// <summary>The point or bone of that name, on the skeleton or on a part, or null.</summary>
    public SceneObject? GetTransform(string name) => _anchors.GetValueOrDefault(name) ?? _slots.GetValueOrDefault(name);

    /// <summary>The object's local pose while the character stands upright with spread arms (T-pose) and nothing swings.</summary>
    internal (Vector3 Position, Quaternion Rotation) RestPoseOf(SceneObject part)
    {
        if (_springs!.Bones.FirstOrDefault(spring => spring.Bone == part) is { } swinging)
            return (swinging.RestPosition, swinging.RestRotation);
        var (position, rotation) = _restPose.GetValueOrDefault(part, (part.LocalPosition, part.LocalRotation));
        return (part.Name == Bone.Head ? position with { X = _bodySizeChanger!.HeadPositionX } : position, rotation);
    }

    private void RememberRestPose()
    {
        foreach (var bone in Bone.Names.Select(GetTransform).OfType<SceneObject>())
            _restPose[bone] = (bone.LocalPosition, bone.LocalRotation);
    }

    protected override void OnDestroy()
    {
        foreach (var material in _worn.SelectMany(part => part.Materials))
            material.Destroy();
        foreach (var texture in _ownTextures)
            texture.Destroy();
        _decals?.Dispose();
        if (_skin is { IsOwn: true })
            _skin.SkinTexture.Destroy();
    }

    /// <summary>A part that the character wears, with its own materials.</summary>
    private sealed record WornPart(LoadedPart Loaded, SlotPartView View, IReadOnlyList<Material> Materials)
    {
        public string Slot => Loaded.Part.Slot;
    }
}
