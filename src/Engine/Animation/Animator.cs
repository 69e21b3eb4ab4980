namespace Engine;

/// <summary>
/// Plays the states of a controller on the objects below. It writes only what a clip animates: everything else keeps
/// what code wrote.
/// </summary>
public sealed class Animator : Component
{
    private static readonly int BoneCount = Enum.GetValues<HumanBone>().Length;
    private AnimatorMachine? _machine;
    private PoseTargets? _targets;
    private SceneObject?[] _bones = [];
    private Subject<AnimatorState>?[] _states = [];
    private bool _startsOver;

    /// <summary>Replacing it resets parameters, weights and states.</summary>
    [Authored]
    public AnimatorController? Controller
    {
        get;
        set
        {
            field = value;
            _machine = value == null ? null : new AnimatorMachine(value);
        }
    }

    /// <summary>Lets clips move the object itself.</summary>
    [Authored]
    public bool RootMotion
    {
        get;
        set
        {
            // Avatars set it with every motion, and finding all bones again takes long.
            if (value == field)
                return;
            field = value;
            ForgetTargets();
        }
    }

    /// <summary>Speed of all layers; 0 holds the pose.</summary>
    public float Speed { get; set; } = 1;

    // Layers and states

    /// <summary>Index of the layer, -1 for an unknown name.</summary>
    public int LayerIndex(string name) => _machine?.LayerIndex(name) ?? -1;

    /// <summary>How much a layer overrides those before it. The first layer always has full weight.</summary>
    public void SetWeight(int layer, float weight) => _machine?.SetWeight(layer, weight);

    /// <summary>Enters the state of that name or path at once; <see cref="State"/> returns it right after the call.</summary>
    public void Play(NameHash state, int layer = 0, float normalizedTime = 0)
    {
        if (_machine?.Play(state, layer, normalizedTime) == false)
            App.Log.Warning($"The animator of '{Name}' has no such state on layer {layer}.", this);
    }

    /// <summary>The state a layer is in; during a transition, the one it leaves.</summary>
    public AnimatorState State(int layer = 0) => _machine?.State(layer) ?? default;

    public bool InTransition(int layer = 0) => _machine?.InTransition(layer) ?? false;

    /// <summary>Emits the layer's state at every Animate stage.</summary>
    public Observable<AnimatorState> States(int layer = 0)
    {
        if (layer >= _states.Length)
            Array.Resize(ref _states, layer + 1);
        return _states[layer] ??= new Subject<AnimatorState>();
    }

    /// <summary>Advances by this time and writes the pose now; 0 only writes.</summary>
    public void Update(float seconds)
    {
        if (_machine is null)
            return;
        _machine.Advance(seconds * Speed);
        _targets ??= new PoseTargets(Owner) { RootMotion = RootMotion, Regions = Body == null ? null : new BodyRegions(Body) };
        if (_targets.ShouldSearchAgain())
            _machine.ForgetSlots();
        _machine.Fill(_targets.Pose, _targets);
        _targets.Write();
    }

    // Parameters

    public void Set(NameHash parameter, int value) => Set(parameter, (float)value);

    public void Set(NameHash parameter, float value)
    {
        if (_machine is not null)
            _machine.Parameters[parameter] = value;
    }

    public void Set(NameHash parameter, bool value) => Set(parameter, value ? 1f : 0f);

    public int GetInt(NameHash parameter) => (int)GetFloat(parameter);

    public float GetFloat(NameHash parameter) => _machine?.Parameters[parameter] ?? 0;

    /// <summary>Sets a trigger, which stays until a transition takes it.</summary>
    public void Trigger(NameHash parameter) => Set(parameter, true);

    public void ResetTrigger(NameHash parameter) => Set(parameter, false);

    // The body

    /// <summary>Names the bones, for <see cref="Bone"/> and for the masks of layers.</summary>
    [Authored]
    public HumanBody? Body
    {
        get;
        set
        {
            field = value;
            _bones = [];
            ForgetTargets();
        }
    }

    /// <summary>The object that is this bone of the body, or null.</summary>
    public SceneObject? Bone(HumanBone bone)
    {
        if (Body == null)
            return null;
        if (_bones.Length == 0)
            _bones = new SceneObject?[BoneCount];
        ref var found = ref _bones[(int)bone];
        if (found == null && Body.NameOf(bone) is { } name)
            found = Owner.Find(name);
        return found;
    }

    protected override void OnEnable()
    {
        if (_startsOver)
            _machine?.Restart();
        _startsOver = false;
    }

    /// <summary>An animator starts over after its object was inactive. It goes on if only the component was switched off.</summary>
    protected override void OnDisable() => _startsOver = !Owner.ActiveInScene;

    /// <summary>Emits the states of this frame and calls its clip events, after all animators have written their poses.</summary>
    internal void EmitEvents()
    {
        if (_machine is null)
            return;
        for (var layer = 0; layer < Math.Min(_states.Length, _machine.LayerCount); layer++)
            _states[layer]?.OnNext(_machine.State(layer));
        ClipEventCalls.Send(Owner, _machine.Events);
    }

    protected override void OnDestroy()
    {
        foreach (var states in _states)
            states?.OnCompleted();
    }

    private void ForgetTargets()
    {
        _targets = null;
        _machine?.ForgetSlots();
    }
}
