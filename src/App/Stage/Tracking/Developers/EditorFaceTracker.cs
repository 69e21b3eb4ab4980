/*
 * Publishes, once per frame while started, the face held by a component on a scene object of its
 * own. Construction makes that object, Setup adds the face values that StartTracking requires, and
 * TearDown destroys it. The holistic variant puts a dummy body tracker on the same object and
 * starts and stops it along with the face.
 */
namespace Tesmira.Features;

/// <summary>A tracker without a camera: it shows the face that a developer sets on its <see cref="EditorFaceTrackerValue"/>.</summary>
public class EditorFaceTracker : IFaceTracker
{
    private readonly ReactiveProperty<TrackingFace> _face = new(Features.TrackingFace.CreateDefault());
    private IDisposable? _frames;

    public ReadOnlyReactiveProperty<TrackingFace> TrackingFace => _face;
    public virtual string TrackingSystemName => "EditorFaceTracker";

    protected SceneObject HolderObject { get; } = new("_EDITOR_FACE_TRACKER_");

    public virtual void Setup()
    {
        HolderObject.KeepOnSceneChange();
        HolderObject.Add<EditorFaceTrackerValue>().Reset();
    }

    public virtual void StartTracking(FaceTrackingOption option)
    {
        var values = HolderObject.Require<EditorFaceTrackerValue>();
        // The ??= keeps a single subscription when tracking is started twice. OnNext publishes
        // even a face equal to the last one.
        _frames ??= App.Frame.Each(Stage.Update).Subscribe(_ => _face.OnNext(values.GetTrackingFace()));
    }

    public virtual void StopTracking()
    {
        _frames?.Dispose();
        _frames = null;
    }

    public void TearDown()
    {
        // This call is virtual, so the holistic variant also stops its body tracker while the
        // object still exists.
        StopTracking();
        HolderObject.Destroy();
    }
}

/// <summary>An <see cref="EditorFaceTracker"/> that also has a body, from an <see cref="IKTrackerDummy"/>.</summary>
public sealed class EditorHolisticTracker : EditorFaceTracker, IHolisticTracker
{
    private readonly IKTrackerDummy _ikTracker;

    public EditorHolisticTracker() => _ikTracker = HolderObject.Add<IKTrackerDummy>();

    public ReadOnlyReactiveProperty<FullIKMotion?> TrackingFullIK => _ikTracker.TrackingFullIK;
    public override string TrackingSystemName => "EditorHolisticTracker";

    public override void StartTracking(FaceTrackingOption option)
    {
        base.StartTracking(option);
        _ikTracker.StartTracking();
    }

    public override void StopTracking()
    {
        base.StopTracking();
        _ikTracker.StopTracking();
    }

    /// <summary>
    /// Copies the position once; the targets do not follow the parent if it moves later.
    /// </summary>
    public void SetTargetAvatar(SceneObject solverParent, Animator avatarAnimator) => _ikTracker.SetRelativePosition(solverParent.Position);
}
