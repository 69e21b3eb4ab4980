/*
 * Links the pose of one scene object to the data that is sent for it. For sending, IsDirty
 * compares the live pose with the last baseline, GetData serialises the live pose, and
 * ClearIsDirty makes it the new baseline. For receiving, SetData hands the pose to the
 * interpolator, and Update lets that move the object.
 */
namespace Tesmira.Worlds;

/// <summary>Synchronises the pose of a member's object. On other devices it is hidden until its first pose arrives.</summary>
public sealed class WorldTransformSyncComponent : IWorldSyncComponent
{
    private const float DefaultMessageReceiveInterval = 0.1f;
    private const float WarpSqrMagnitude = 4;

    private readonly WorldPoseInterpolator _interpolator = new(DefaultMessageReceiveInterval);
    private readonly SceneObject _transform;
    private WorldPose _lastSentPose;

    public WorldTransformSyncComponent(int memberId, string tag, bool isSender, SceneObject transform)
    {
        MemberId = memberId;
        Tag = tag;
        IsSender = isSender;
        _transform = transform;
        // The starting pose is the first baseline, so an object that hasn't moved yet isn't dirty.
        _lastSentPose = WorldPose.Of(transform);
        if (!isSender)
            transform.Active = false;
    }

    public int MemberId { get; }
    public string Tag { get; }
    public bool IsSender { get; set; }
    public bool IsDirty => WorldPose.Of(_transform).DiffersFrom(_lastSentPose);

    public byte[] GetData() => WorldPose.Of(_transform).ToBytes();

    public void SetData(byte[] data) => _interpolator.Receive(WorldPose.FromBytes(data), _transform);

    public void ClearIsDirty() => _lastSentPose = WorldPose.Of(_transform);

    public void Update()
    {
        // Checked in each update because IsSender can be set later: a new sender stops being moved
        // by received poses.
        if (!IsSender)
            _interpolator.Move(_transform, WarpSqrMagnitude);
    }

    public void Dispose() { }
}
