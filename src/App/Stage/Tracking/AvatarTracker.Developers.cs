namespace Tesmira.Features;

// What developers use in place of a camera, or to see the landmarks that the models find.
public sealed partial class AvatarTracker
{
    private AutoMotion? _autoMotion;
    private Func<IFaceTracker>? _developerTracker;

    public bool IsAutoMotionEnabled => _autoMotion is not null;

    /// <summary>The camera's image with the landmarks, hidden at first; null for a tracker that has none.</summary>
    public SceneObject? DebugWindow => (_faceTracker as MediaPipeTracker)?.DebugWindow;

    /// <summary>Sets a factory of other trackers, such as an <see cref="EditorFaceTracker"/>; null goes back to the real ones.</summary>
    public void UseTracker(Func<IFaceTracker>? create)
    {
        _developerTracker = create;
        ChangeTracker();
    }

    /// <summary>Starts a scripted movement in place of the tracker, or ends it.</summary>
    public void ToggleAutoMotion()
    {
        _autoMotion = IsAutoMotionEnabled ? null : new AutoMotion();
        HasFace = false;
        _lastFace = default;
        if (IsAutoMotionEnabled)
            CallTracker(static tracker => tracker.StopTracking());
        else if (_isFaceTracking.Value)
            StartFaceTracking();
    }

    protected override void OnUpdate()
    {
        // The scripted movement opens no camera, so it needs no permission.
        if (_autoMotion is null || !_isRequested)
            return;
        _autoMotion.Step(App.Time.Delta);
        UpdateFacial(new TrackingFace(_autoMotion.Pos, Rotations.FromAngles(_autoMotion.Rot), _autoMotion.BlendShapes));
    }
}
