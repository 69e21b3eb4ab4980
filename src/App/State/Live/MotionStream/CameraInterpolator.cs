namespace Tesmira.Features;

/// <summary>Plays received camera poses a moment behind their arrival, so that there is a next one to move towards.</summary>
public sealed class CameraInterpolator
{
    /// <summary>How far behind their arrival the poses are played.</summary>
    private const double KeyframeBuffSeconds = 0.1;
    private readonly Queue<(double Time, CameraData Data)> _keyframes = [];
    private (double Time, CameraData Data)? _current;

    public Vector3 Position { get; private set; }
    public Quaternion Rotation { get; private set; }

    public void UpdateCameraKeyframe(CameraData? data)
    {
        if (data is { } pose)
            _keyframes.Enqueue((App.Time.UnscaledNow, pose));
    }

    /// <summary>Whether there is a new pose in <see cref="Position"/> and <see cref="Rotation"/>.</summary>
    public bool Update()
    {
        if (_keyframes.Count == 0)
            return false;
        var time = App.Time.UnscaledNow - KeyframeBuffSeconds;
        while (_keyframes.TryPeek(out var due) && due.Time <= time)
            _current = _keyframes.Dequeue();
        if (_current is not var (since, from))
            return false;
        var (ratio, to) = _keyframes.TryPeek(out var next) ? ((float)Math.Clamp((time - since) / (next.Time - since), 0, 1), next.Data) : (0, from);
        Position = Vector3.Lerp(from.Position, to.Position, ratio);
        Rotation = Quaternion.Lerp(from.Rotation, to.Rotation, ratio);
        return true;
    }
}
