namespace Tesmira.Worlds;

/// <summary>Where an object is in the world, and how it is turned.</summary>
public readonly record struct WorldPose(Vector3 Position, Quaternion Rotation)
{
    public static WorldPose Of(SceneObject target) => new(target.Position, target.Rotation);

    public static WorldPose FromBytes(byte[] data)
    {
        var message = Protobuf.WorldPositionAndRotation.Parser.ParseFrom(data);
        return new(message.Position.ToVector(), message.RotationEuler.ToRotation());
    }

    public byte[] ToBytes() =>
        new Protobuf.WorldPositionAndRotation { Position = Position.ToWire(), RotationEuler = Rotation.ToWire() }.ToByteArray();

    public void ApplyTo(SceneObject target)
    {
        target.Position = Position;
        target.Rotation = Rotation;
    }

    /// <summary>By more than a hundredth of a millimetre, or a sixth of a degree.</summary>
    public bool DiffersFrom(WorldPose other) =>
        Vector3.DistanceSquared(Position, other.Position) >= 1e-10f || MathF.Abs(Quaternion.Dot(Rotation, other.Rotation)) <= 0.999999f;
}

/// <summary>Moves an object from one received pose to the next, in the usual time between two poses.</summary>
/// <param name="interval">The initial estimate of the seconds between two poses.</param>
public sealed class WorldPoseInterpolator(float interval)
{
    private const float WeightOfNewInterval = 0.1f;

    /// <summary>A longer silence means that the object lay still; it says nothing of how fast poses come when it moves.</summary>
    private const float MaxInterval = 0.5f;

    private WorldPose _from;
    private WorldPose _to;
    private double _arrival;

    public bool HasPose { get; private set; }

    public void Receive(WorldPose pose, SceneObject target)
    {
        if (HasPose)
            interval = float.Lerp(interval, Math.Min((float)(App.Time.Real - _arrival), MaxInterval), WeightOfNewInterval);
        else
        {
            pose.ApplyTo(target);
            target.Active = true;
        }
        _from = WorldPose.Of(target);
        _to = pose;
        _arrival = App.Time.Real;
        HasPose = true;
    }

    /// <param name="warpSqrMagnitude">From this squared distance on, the object jumps.</param>
    public void Move(SceneObject target, float warpSqrMagnitude)
    {
        if (!HasPose)
            return;
        var ratio = Math.Clamp((float)(App.Time.Real - _arrival) / Math.Max(interval, 1e-3f), 0, 1);
        var jumps = Vector3.DistanceSquared(_from.Position, _to.Position) >= warpSqrMagnitude;
        target.Position = jumps ? _to.Position : Vector3.Lerp(_from.Position, _to.Position, ratio);
        target.Rotation = Quaternion.Lerp(_from.Rotation, _to.Rotation, ratio);
    }
}
