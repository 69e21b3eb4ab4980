/*
 * Shares one member's camera parameters and places CameraTransform from them. For a sender,
 * IsDirty compares the manager's current parameters with those last sent, GetData serializes them
 * and ClearIsDirty records them as sent. For a receiver, SetData queues a parsed sample, and
 * Update blends the two around the present into _parameter. Apart from this, each
 * OnShouldCameraUpdate places the object and then notifies OnCameraTransformUpdated, until
 * Dispose.
 */
namespace Tesmira.Worlds;

/// <summary>Shares a member's camera. On their own device it places the real one, elsewhere an object that stands for it.</summary>
public sealed class WorldCameraSyncComponent : IWorldSyncComponent
{
    private readonly WorldSyncQueue<SyncData> _queue = new();
    private readonly Subject<SceneObject> _onCameraTransformUpdated = new();
    private readonly WorldPlayer _player;
    private readonly WorldCameraManager _cameraManager;
    private readonly IDisposable _placing;

    // For a sender the parameters last sent, for a receiver those played back now.
    private WorldCameraParameter _parameter;

    public WorldCameraSyncComponent(
        int memberId,
        string tag,
        bool isSender,
        SceneObject cameraTransform,
        WorldPlayer player,
        WorldCameraManager cameraManager
    )
    {
        MemberId = memberId;
        Tag = tag;
        IsSender = isSender;
        CameraTransform = cameraTransform;
        _player = player;
        _cameraManager = cameraManager;
        _placing = cameraManager.OnShouldCameraUpdate.Subscribe(_ => UpdateCameraTransform());
    }

    public int MemberId { get; }
    public string Tag { get; }
    public bool IsSender { get; set; }
    public bool IsDirty => SharedParameter != _parameter;
    public SceneObject CameraTransform { get; }
    /// <summary>
    /// A sender's own view comes straight from the manager, so it neither waits for ClearIsDirty
    /// nor switches to ChosenParameter while SharedRotation is set.
    /// </summary>
    public WorldCameraParameter Parameter => IsSender ? _cameraManager.RisenParameter : _parameter;
    public Observable<SceneObject> OnCameraTransformUpdated => _onCameraTransformUpdated;

    /// <summary>Who is seen facing another way than in their own picture is also seen from where they looked before.</summary>
    private WorldCameraParameter SharedParameter => _player.SharedRotation is null ? _cameraManager.RisenParameter : _cameraManager.ChosenParameter;

    public byte[] GetData()
    {
        var (mode, radius, offset, angle, origin) = SharedParameter;
        return new Protobuf.WorldCameraSyncData
        {
            Timestamp = _queue.SyncTime,
            CameraMode = (int)mode,
            Radius = radius,
            LookAtOffset = offset.ToWire(),
            Angle = angle.ToWire(),
            LookAtPositionOrigin = origin is null ? null : new() { Up = origin.Up.ToWire(), Position = origin.Position.ToWire() },
        }.ToByteArray();
    }

    /// <summary>
    /// Reads the parameters anew, so it belongs right after GetData: a change in between would
    /// count as sent.
    /// </summary>
    public void ClearIsDirty() => _parameter = SharedParameter;

    public void SetData(byte[] data)
    {
        var sent = Protobuf.WorldCameraSyncData.Parser.ParseFrom(data);
        var parameter = new WorldCameraParameter(
            sent.CameraMode == 0 ? WorldCameraMode.Tps : WorldCameraMode.Fps,
            WorldWire.Checked(sent.Radius),
            sent.LookAtOffset.ToVector(),
            sent.Angle.ToVector(),
            sent.LookAtPositionOrigin is { } origin ? new(origin.Up.ToVector(), origin.Position.ToVector()) : null
        );
        _queue.Enqueue(new(sent.Timestamp, parameter));
        Update();
    }

    public void Update()
    {
        // A sender's _parameter must stay what was last sent, or IsDirty would compare with a
        // played-back camera.
        if (IsSender || !_queue.TryDequeue(out var around))
            return;
        var (now, first, second) = around;
        // Two modes can't be blended, so the second sample applies at once.
        if (second is null || second.Parameter.Mode != first.Parameter.Mode)
            _parameter = (second ?? first).Parameter;
        else if (second.Timestamp > first.Timestamp)
        {
            var from = first.Parameter;
            var to = second.Parameter;
            // With samples at 1000 and 1100 and now at 1025, the ratio is 0.25; before the first
            // sample it stays 0. Equal timestamps don't get here, as they would divide by zero.
            var ratio = Math.Max(0, (float)(now - first.Timestamp) / (second.Timestamp - first.Timestamp));
            // Mode and pivot come whole from the second sample. For a yaw from 350 to 10 the
            // remainder is 20, so halfway it is 360, not 180.
            _parameter = to with
            {
                Radius = float.Lerp(from.Radius, to.Radius, ratio),
                LookAtOffset = Vector3.Lerp(from.LookAtOffset, to.LookAtOffset, ratio),
                // The yaw wraps around at 360 degrees, so this takes the shorter way round.
                Angle = from.Angle + ratio * new Vector2(to.Angle.X - from.Angle.X, MathF.IEEERemainder(to.Angle.Y - from.Angle.Y, 360)),
            };
        }
    }

    public void Dispose()
    {
        // Comes first, so that no update places the object after the manager has forgotten it.
        _placing.Dispose();
        _cameraManager.Forget(CameraTransform);
    }

    private void UpdateCameraTransform()
    {
        if ((!IsSender && _queue.SyncVersion == 0) || _player == null || CameraTransform == null)
            return;
        // The steps below change only this local copy, so the temporary pivot and the fit to this
        // window never reach IsDirty or GetData. An offset up to 0.001 long counts as none.
        var parameter = Parameter;
        // In third person the camera doesn't follow a jump or a move to a seat: the avatar moves through the view instead.
        if (parameter is { Mode: WorldCameraMode.Tps, LookAtPositionOrigin: null } && _player.CameraOffset.LengthSquared() > 1e-6f)
            parameter = parameter with { LookAtPositionOrigin = new(_player.Owner.Up, _player.Owner.Position + _player.CameraOffset) };
        else
            parameter = _cameraManager.FitToWindow(parameter, _player);
        _cameraManager.ApplyParameterToTransform(parameter, _player.Owner, CameraTransform);
        _onCameraTransformUpdated.OnNext(CameraTransform);
    }

    private sealed record SyncData(int Timestamp, WorldCameraParameter Parameter) : IWorldSyncQueueData;
}
