namespace Tesmira.Features;

/// <summary>Fits a gift to the male body. What is not given stays as it is.</summary>
public sealed class MaleAvatarAdjustment : GiftBehaviour
{
    [Authored]
    private readonly Vector3? _position;

    [Authored]
    private readonly Vector3? _scale;

    [Authored]
    private readonly Vector3? _rotation;

    [Authored]
    private readonly List<SwitchForMaleAvatarMesh> _meshes = [];

    private ClipPlayer? _scaledClip;

    protected override bool SetUp()
    {
        if (Gift.Target == null || Gift.Target.CharacterView is not { } character)
            return false;
        if (Gift.Target.Original != Original.M001)
            return true;
        // Heads are of one size; the body below scales.
        var isOnBody = Gift.Status.IsEquipGift && !Owner.IsBelow(character.GetTransform("Head")!);
        Owner.LocalPosition = Vector3.Lerp(
            Owner.LocalPosition,
            _position ?? Owner.LocalPosition,
            isOnBody ? Gift.Target.Controller.GetRootLocalScale() : 1
        );
        Owner.LocalScale = _scale ?? Owner.LocalScale;
        Owner.LocalAngles = _rotation ?? Owner.LocalAngles;
        _scaledClip = _scale is null ? null : Owner.Get<ClipPlayer>();
        foreach (var pair in _meshes)
        {
            pair.F001Mesh.Active = false;
            pair.M001Mesh.Active = true;
        }
        return true;
    }

    /// <summary>A clip on the root writes the scale every frame; the adjustment comes on top.</summary>
    protected override void OnLate()
    {
        if (_scaledClip != null && _scaledClip.IsPlaying)
            Owner.LocalScale += _scale!.Value;
        else
            _scaledClip = null;
    }

    public sealed class SwitchForMaleAvatarMesh
    {
        [Authored]
        public SceneObject F001Mesh { get; set; }

        [Authored]
        public SceneObject M001Mesh { get; set; }
    }
}
