namespace Tesmira.DevTools;

/// <summary>On the tip of a breast bone: turns it back by a share of how far the bone has swung.</summary>
public sealed class TestBreast : Component
{
    [Authored]
    private readonly float _angleScale = 0.5f;

    private (Vector3 Direction, Quaternion Local, Quaternion Grandparent) _rest;

    private Vector3 Direction => Owner.Position - Owner.Parent!.Position;

    protected override void OnStart() => _rest = (Direction, Owner.LocalRotation, Owner.Parent!.Parent!.Rotation);

    protected override void OnUpdate()
    {
        var atRest = Vector3.Transform(_rest.Direction, Owner.Parent!.Parent!.Rotation * Quaternion.Inverse(_rest.Grandparent));
        var axis = Vector3.Cross(Direction, atRest);
        var angle = MathF.Atan2(axis.Length(), Vector3.Dot(Direction, atRest));
        var back = axis.Length() > 0 ? Quaternion.CreateFromAxisAngle(Vector3.Normalize(axis), angle * _angleScale) : Quaternion.Identity;
        Owner.Rotation = back * Owner.Parent.Rotation * _rest.Local;
    }
}
