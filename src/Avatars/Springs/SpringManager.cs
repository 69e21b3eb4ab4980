using Tesmira.Core;

namespace Tesmira.Avatars;

/// <summary>Lets a character's hair, clothes and bust swing.</summary>
public sealed class SpringManager : Component
{
    /// <summary>Longer steps would make stiff bones tremble.</summary>
    private const float MaxStep = 1 / 60f;

    /// <summary>In metres, for a body of the default size.</summary>
    private const float KneeToSeat = 0.06f;

    /// <summary>A skirt's shape around the legs of somebody who sits.</summary>
    private const string SeatedShape = "Waist.seated";

    private readonly List<SpringBone> _bones = [];
    private DebugPerformanceConfig? _debugPerformanceConfig;

    /// <summary>How far the physics have moved the body since it last swung.</summary>
    private float _physicsSeconds;

    public SpringManagerUpdateTiming UpdateTiming { get; set; }

    /// <summary>What swings stays above this height.</summary>
    public float GroundHeight { get; set; } = float.MinValue;

    public IReadOnlyList<SpringBone> Bones => _bones;
    public List<SpringCollider> Colliders { get; } = [];

    /// <summary>The mesh of a skirt, and one of the bones around which it hangs.</summary>
    internal (SkinnedRenderer Cloth, SpringBone Side)? Skirt { get; set; }

    /// <summary>After the pose and the hands, so that everything swings from where the body is shown.</summary>
    protected override int LateOrder => 20;

    /// <summary>The height of the seat below a knee, for somebody who sits.</summary>
    public static float SeatBelow(SceneObject knee) => knee.Position.Y - KneeToSeat * knee.Scale.X;

    /// <summary>Receives the switch with which developers stop all swinging.</summary>
    public void Setup(DebugPerformanceConfig? debugPerformanceConfig) => _debugPerformanceConfig = debugPerformanceConfig;

    /// <summary>Bones of a chain are added from its root on.</summary>
    public void Add(SpringBone bone) => _bones.Add(bone);

    /// <summary>Makes everything hang still in the current pose.</summary>
    public void Reset() => _bones.ForEach(bone => bone.Reset());

    /// <summary>Makes one step at once, however much time the frame has taken.</summary>
    public void UpdateDynamics() => Step(MaxStep);

    protected override void OnFixed() => _physicsSeconds += App.Time.FixedStep;

    protected override void OnLate()
    {
        var isMovedByPhysics = UpdateTiming == SpringManagerUpdateTiming.PhysicsStep;
        var seconds = isMovedByPhysics ? _physicsSeconds : App.Time.Delta;
        _physicsSeconds = 0;
        // Between two steps of the physics the legs still move, and a skirt has to follow them.
        if ((seconds > 0 || isMovedByPhysics) && _debugPerformanceConfig?.DisableSpringBone.Value != true)
            Update(seconds);
    }

    private void Update(float seconds)
    {
        // The margin keeps a frame of just one step from being cut in two by a rounding error.
        var steps = Math.Max(1, (int)MathF.Ceiling(seconds / MaxStep - 0.01f));
        for (var i = 0; i < steps; i++)
            Step(seconds / steps);
    }

    private void Step(float seconds)
    {
        foreach (var bone in _bones)
            bone.Step(seconds, GroundHeight);
        if (Skirt is var (cloth, side))
            cloth.SetBlendShape(SeatedShape, 100 * side.Hold);
    }
}

/// <summary>Whose time counts. Everything swings after the animation in either case, or a skirt would hang around the legs of the frame before.</summary>
public enum SpringManagerUpdateTiming
{
    /// <summary>That of the frame.</summary>
    AfterAnimation,

    /// <summary>That of the physics, which move the body: a frame may have several of their steps, or none.</summary>
    PhysicsStep,
}
