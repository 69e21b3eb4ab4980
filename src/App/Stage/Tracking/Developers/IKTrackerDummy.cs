/*
 * Publishes a body pose on each update from cubes in the scene. StartTracking places the targets
 * and lets OnUpdate run; OnUpdate first moves the hands if AutoMotion is on, then reads targets
 * and sliders into a new FullIKMotion. The flag behind IsValid guards that path: without it,
 * OnUpdate would use targets that have no scene objects yet. Start positions are relative to the
 * owner, so SetRelativePosition moves the whole set.
 */
namespace Tesmira.Features;

/// <summary>From 0 for a bent finger to 1 for a stretched one.</summary>
public sealed record FingerSlider(float Thumb = 0, float Index = 0, float Middle = 0, float Ring = 0, float Pinky = 0)
{
    /// <summary>
    /// Zip pairs by position, so the list must keep the order of FingerType's values. A slider with
    /// only Thumb at 1 gives 1 for the thumb and 0 for the rest.
    /// </summary>
    public FingerMotion ToMotion(HandType hand) => new(hand, Enum.GetNames<FingerType>().Zip([Thumb, Index, Middle, Ring, Pinky]).ToDictionary());
}

/// <summary>A body tracker without a camera. Its targets for the limbs are small cubes that a developer moves.</summary>
public sealed class IKTrackerDummy : Component
{
    private const float CubeSize = 0.05f;
    private const float SwingHeight = 0.3f;
    /// <summary>
    /// Null until the first update that tracks; StopTracking leaves the last motion in it.
    /// </summary>
    private readonly ReactiveProperty<FullIKMotion?> _trackingFullIK = new();
    private readonly ReactiveProperty<bool> _isTracking = new();

    /// <summary>
    /// A target reads as null unless enabled, so at first hands and feet are published, but elbows,
    /// knees, chest and pelvis are not.
    /// </summary>
    public Target LeftHand { get; } = new("leftHandTarget", new(0.2f, 1, -0.2f), -90) { Enable = true };
    public Target RightHand { get; } = new("rightHandTarget", new(-0.2f, 1, -0.2f), -90) { Enable = true };
    public Target LeftElbow { get; } = new("leftElbowTarget", new(0.2f, 1, -0.1f), 0);
    public Target RightElbow { get; } = new("rightElbowTarget", new(-0.2f, 1, -0.1f), 0);
    public Target LeftFoot { get; } = new("leftFootTarget", new(0.2f, 0, 0), -90) { Enable = true };
    public Target RightFoot { get; } = new("rightFootTarget", new(-0.2f, 0, 0), -90) { Enable = true };
    public Target LeftKnee { get; } = new("leftKneeTarget", new(0.1f, 0.4f, 0), -90);
    public Target RightKnee { get; } = new("rightKneeTarget", new(-0.1f, 0.4f, 0), -90);
    public Target Chest { get; } = new("chestTarget", new(0, 1, 0), 90);
    public Target Pelvis { get; } = new("pelvisTarget", new(0, 0.8f, 0), 90);
    public FingerSlider LeftFinger { get; set; } = new();
    public FingerSlider RightFinger { get; set; } = new();

    /// <summary>The hands go up and down by themselves.</summary>
    public bool AutoMotion { get; set; }

    public ReadOnlyReactiveProperty<FullIKMotion?> TrackingFullIK => _trackingFullIK;
    public ReadOnlyReactiveProperty<bool> IsTracking => _isTracking;
    public bool IsValid => _isTracking.Value;

    /// <summary>Puts all targets where they begin.</summary>
    public void StartTracking()
    {
        // A second start returns here, so it does not put back cubes that a developer has moved.
        if (IsValid)
            return;
        _isTracking.Value = true;
        foreach (var target in (Target[])[LeftHand, RightHand, LeftElbow, RightElbow, LeftFoot, RightFoot, LeftKnee, RightKnee, Chest, Pelvis])
            target.Place(Owner);
    }

    public void StopTracking()
    {
        LeftHand.Remove();
        RightHand.Remove();
        _isTracking.Value = false;
    }

    public void SetRelativePosition(Vector3 pos) => Owner.Position = pos;

    protected override void OnUpdate()
    {
        if (!IsValid)
            return;
        if (AutoMotion)
        {
            // Cosine and sine keep the hands a quarter turn apart: at time 0 the left one is at
            // height 1 + 0.3 = 1.3 and the right one at 1. This overrides positions set by hand.
            LeftHand.Raise(SwingHeight * (float)Math.Cos(App.Time.Now));
            RightHand.Raise(SwingHeight * (float)Math.Sin(App.Time.Now));
        }
        _trackingFullIK.OnNext(
            new FullIKMotion
            {
                LeftHand = LeftHand.Read(),
                RightHand = RightHand.Read(),
                LeftElbow = LeftElbow.Read(),
                RightElbow = RightElbow.Read(),
                LeftFoot = LeftFoot.Read(),
                RightFoot = RightFoot.Read(),
                LeftKnee = LeftKnee.Read(),
                RightKnee = RightKnee.Read(),
                Chest = Chest.Read(),
                Pelvis = Pelvis.Read(),
                LeftFinger = LeftFinger.ToMotion(HandType.LeftHand),
                RightFinger = RightFinger.ToMotion(HandType.RightHand),
            }
        );
    }

    /// <summary>A cube to move, and below it an object with the axes of the bone.</summary>
    public sealed class Target(string name, Vector3 start, float yaw)
    {
        /// <summary>
        /// Set by Place, so an enabled target may be read only after that.
        /// </summary>
        private SceneObject _orientation = null!;

        /// <summary>Whether it is published.</summary>
        public bool Enable { get; set; }

        /// <summary>The object to move; null until tracking starts.</summary>
        public SceneObject? Handle { get; private set; }

        internal void Place(SceneObject parent)
        {
            // A later start reuses a handle that was not removed and only puts it back.
            if (Handle == null)
            {
                Handle = new SceneObject(name, parent);
                // The scale sits on a child that has only the mesh; on the handle it would also
                // shrink the orientation object below it.
                var cube = new SceneObject(name + "_mesh", Handle) { LocalScale = new Vector3(CubeSize) }.Add<MeshRenderer>();
                cube.Mesh = Mesh.Primitive(MeshShape.Cube);
                cube.SharedMaterials = [App.Assets.Load<Material>("Stage/Solid")!];
                _orientation = new SceneObject(name + "_ikTarget", Handle);
            }
            Handle.LocalPosition = start;
            _orientation.LocalAngles = new Vector3(0, yaw, 0);
        }

        /// <summary>
        /// Counts from the start position, not the present one, so repeated calls do not add up.
        /// </summary>
        internal void Raise(float height) => Handle!.LocalPosition = start + height * Vector3.UnitY;

        internal TransformData? Read() => Enable ? new TransformData(_orientation) : null;

        internal void Remove()
        {
            if (Handle != null)
                Handle.Destroy();
            // Makes the next Place build new objects instead of moving destroyed ones.
            Handle = null;
        }
    }
}
