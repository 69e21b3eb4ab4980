namespace Tesmira.Features;

/// <summary>The face that a developer sets by hand.</summary>
public sealed class EditorFaceTrackerValue : Component
{
    private Dictionary<string, float> _blendShape = [];

    [Authored]
    public Vector3 Position { get; set; }

    /// <summary>In degrees.</summary>
    [Authored]
    public Vector3 FaceRotation { get; set; }

    /// <summary>A weight by its name in <see cref="BlendShapeLocation"/>. A change makes a new dictionary: published faces keep theirs.</summary>
    public float this[string name]
    {
        get => _blendShape[name];
        set
        {
            if (_blendShape[name] != value)
                _blendShape = new Dictionary<string, float>(_blendShape) { [name] = value };
        }
    }

    public void Reset()
    {
        Position = TrackingFace.CreateDefault().Position;
        FaceRotation = TrackingFace.DefaultRot;
        _blendShape = BlendShapeLocation.DictionaryZero();
    }

    public TrackingFace GetTrackingFace() => new(Position, Rotations.FromAngles(FaceRotation), _blendShape);
}
