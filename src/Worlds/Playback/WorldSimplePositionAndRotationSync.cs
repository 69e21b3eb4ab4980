namespace Tesmira.Worlds;

/// <summary>Synchronises its object's position and rotation. On other devices the object is hidden until its first pose arrives.</summary>
public sealed class WorldSimplePositionAndRotationSync : WorldSyncMonoBehaviour
{
    private const float DirtySqrDistance = 0.1f;

    private readonly WorldPoseInterpolator _interpolator = new(WorldSyncComponentManager.SendIntervalSeconds);

    /// <summary>From this squared distance on it jumps instead of gliding.</summary>
    [Authored]
    private readonly float _warpSqrMagnitude = 8;

    private Vector3 _sentPosition = new(float.MaxValue);
    private RigidBody? _body;

    public override bool IsDirty => Vector3.DistanceSquared(Owner.Position, _sentPosition) > DirtySqrDistance;

    protected override string SyncTypeTag => "wspar";

    public override void OnInitialized(byte[]? latestData)
    {
        _body = Owner.Get<RigidBody>() is { Kinematic: false } falling ? falling : null;
        if (!IsSender)
            Owner.Active = false;
    }

    public override byte[] GetData() => WorldPose.Of(Owner).ToBytes();

    public override void SetData(byte[] data) => _interpolator.Receive(WorldPose.FromBytes(data), Owner);

    public override void ClearIsDirty() => _sentPosition = Owner.Position;

    public override void SyncUpdate()
    {
        // Only the sender's physics move it.
        if (_body != null && _body.Kinematic == IsSender)
            _body.Kinematic = !IsSender;
        if (!IsSender)
            _interpolator.Move(Owner, _warpSqrMagnitude);
    }
}
