namespace Engine;

/// <summary>
/// Plays the states of a controller on the objects below. It writes only what a clip animates: everything else keeps
/// what code wrote.
/// </summary>
public sealed class Animator : Component
{
    /// <summary>Replacing it resets parameters, weights and states.</summary>
    [Authored]
    public AnimatorController? Controller
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Lets clips move the object itself.</summary>
    [Authored]
    public bool RootMotion { get; set; }

    /// <summary>Speed of all layers; 0 holds the pose.</summary>
    public float Speed { get; set; } = 1;

    // Layers and states

    /// <summary>Index of the layer, -1 for an unknown name.</summary>
    public int LayerIndex(string name) => throw null!;

    /// <summary>How much a layer covers those before it. The first layer always has all.</summary>
    public float GetWeight(int layer) => throw null!;

    public void SetWeight(int layer, float weight) => throw null!;

    /// <summary>Enters the state of that name or path at once; <see cref="State"/> tells of it right after the call.</summary>
    public void Play(NameHash state, int layer = 0, float normalizedTime = 0) => throw null!;

    /// <summary>The state a layer is in; during a transition, the one it leaves.</summary>
    public AnimatorState State(int layer = 0) => throw null!;

    public bool InTransition(int layer = 0) => throw null!;

    /// <summary>Emits the layer's state at every Animate stage.</summary>
    public Observable<AnimatorState> States(int layer = 0) => throw null!;

    /// <summary>Moves on by this time and writes the pose now; 0 only writes.</summary>
    public void Update(float seconds) => throw null!;

    // Parameters

    public void Set(NameHash parameter, int value) => throw null!;

    public void Set(NameHash parameter, float value) => throw null!;

    public void Set(NameHash parameter, bool value) => throw null!;

    public int GetInt(NameHash parameter) => throw null!;

    public float GetFloat(NameHash parameter) => throw null!;

    public bool GetBool(NameHash parameter) => throw null!;

    /// <summary>Sets a trigger, which stays until a transition takes it.</summary>
    public void Trigger(NameHash parameter) => throw null!;

    public void ResetTrigger(NameHash parameter) => throw null!;

    // The body

    /// <summary>Names the bones, for <see cref="Bone"/> and for the masks of layers.</summary>
    [Authored]
    public HumanBody? Body
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>The object that plays the part of the bone, or null.</summary>
    public SceneObject? Bone(HumanBone bone) => throw null!;
}

/// <summary>Where a layer of an animator is. Time counts repetitions: 2.5 is the middle of the third.</summary>
public readonly record struct AnimatorState(NameHash Name, NameHash Path, float NormalizedTime, float Length, float Speed);
