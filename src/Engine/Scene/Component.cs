namespace Engine;

/// <summary>
/// A piece of behaviour on a scene object. Override only the steps you need: a component without a per-frame step
/// costs nothing per frame.
/// </summary>
/// <remarks>
/// The order for one component: injection, <see cref="OnCreate"/>, <see cref="OnEnable"/>, <see cref="OnStart"/>,
/// per-frame steps, <see cref="OnDisable"/>, <see cref="EngineObject.OnDestroy"/>.
/// </remarks>
public abstract class Component : EngineObject
{
    private bool _enabled = true;
    private bool _created;
    private int _lateOrder;
    private SceneObject? _owner;

    /// <summary>The scene object that carries this component.</summary>
    public SceneObject Owner =>
        _owner ?? throw new InvalidOperationException($"{GetType().Name} is on no object yet; SceneObject.Add puts it on one.");

    /// <summary>False while it is being made and has no <see cref="Owner"/> yet.</summary>
    internal bool HasOwner => _owner is not null;

    /// <summary>The owner's name.</summary>
    public sealed override string Name
    {
        get => Owner.Name;
        set => Owner.Name = value;
    }

    /// <summary>The component's own switch.</summary>
    [Authored]
    public bool Enabled
    {
        get => _enabled;
        set
        {
            _enabled = value;
            if (_created)
                Refresh();
        }
    }

    /// <summary>True when it is switched on and its owner is active in the scene.</summary>
    public bool Running { get; private set; }

    /// <summary>
    /// Runs before <see cref="OnEnable"/>. The engine's own base classes use it, so that derived classes needn't call base.OnEnable.
    /// </summary>
    internal virtual void EnableCore() { }

    /// <summary>Undoes <see cref="EnableCore"/>. Runs after <see cref="OnDisable"/>.</summary>
    internal virtual void DisableCore() { }

    /// <summary>Once, as soon as the owner is active in the scene for the first time.</summary>
    protected virtual void OnCreate() { }

    /// <summary>Each time <see cref="Running"/> becomes true.</summary>
    protected virtual void OnEnable() { }

    /// <summary>Once, before the first per-frame step.</summary>
    protected virtual void OnStart() { }

    /// <summary>Before every physics step.</summary>
    protected virtual void OnFixed() { }

    protected virtual void OnUpdate() { }

    /// <summary>After the frame's animation, ordered by <see cref="LateOrder"/>.</summary>
    protected virtual void OnLate() { }

    /// <summary>Lower ones run first: pose 0, inverse kinematics 10, springs 20, followers 30, cameras 40.</summary>
    protected virtual int LateOrder => 30;

    /// <summary>After a physics step, for every collider of this object or of its body that touches another.</summary>
    protected virtual void OnContact(in Contact contact) { }

    /// <summary>Each time <see cref="Running"/> becomes false.</summary>
    protected virtual void OnDisable() { }

    /// <summary>What the scene knows about this class; set while the component is in a scene.</summary>
    internal ComponentKind? Kind { get; set; }

    /// <summary>Whether <see cref="OnStart"/> ran, so that steps may run.</summary>
    internal bool Started { get; private set; }

    internal void PutOn(SceneObject owner) => _owner = owner;

    /// <summary>Runs <see cref="OnCreate"/> once the owner is active in the scene, unless it ran before.</summary>
    internal void Create()
    {
        if (_created || Destroying || !Owner.ActiveInScene)
            return;
        _created = true;
        RunCallback(Callback.Create);
    }

    /// <summary>Updates <see cref="Running"/> after a change of <see cref="Enabled"/> or of the owner.</summary>
    internal void Refresh()
    {
        Create();
        var running = _enabled && _created && !Destroying && Owner.ActiveInScene;
        // While a tree is activated, all its components are created before the first one is enabled.
        if (running == Running || (running && Owner.Activating))
            return;
        Running = running;
        if (running)
        {
            _lateOrder = LateOrder;
            Kind!.AddRunning(this);
            RunCallback(Callback.Enable);
        }
        else
        {
            Kind!.RemoveRunning(this);
            RunCallback(Callback.Disable);
        }
    }

    /// <summary>Runs <see cref="OnStart"/> unless it ran or the component was switched off meanwhile.</summary>
    internal void Start()
    {
        if (Started || !Running)
            return;
        Started = true;
        RunCallback(Callback.Start);
    }

    /// <summary>Its order within the stage. <see cref="LateOrder"/> is read only when the component begins to run.</summary>
    internal virtual int OrderIn(Stage stage) => stage == Stage.Late ? _lateOrder : 0;

    /// <summary>The component's step of this stage.</summary>
    internal virtual void Step(Stage stage)
    {
        if (stage == Stage.Update)
            OnUpdate();
        else if (stage == Stage.Late)
            OnLate();
        else
            OnFixed();
    }

    /// <summary>Calls <see cref="OnContact"/> and logs its errors.</summary>
    internal void Tell(in Contact contact)
    {
        try
        {
            OnContact(contact);
        }
        catch (Exception error)
        {
            AppHost.Current.Log.Error(error, this);
        }
    }

    /// <summary>Runs <see cref="EngineObject.OnDestroy"/>, after <see cref="Refresh"/> has disabled the component.</summary>
    internal void RunOnDestroyIfCreated()
    {
        if (_created)
            RunOnDestroy();
    }

    /// <summary>Marks it as destroyed, the last step when its object is destroyed.</summary>
    internal void FinishDestroy()
    {
        if (Alive)
            MarkDestroyed();
    }

    /// <summary>Keeps everybody from switching it on again or destroying it twice.</summary>
    internal void BeginDestroy() => Destroying = true;

    private protected override void DestroyCore()
    {
        if (_owner is null)
        {
            MarkDestroyed();
            return;
        }
        if (Running)
            Refresh();
        RunOnDestroyIfCreated();
        Owner.Remove(this);
        MarkDestroyed();
    }

    private void RunCallback(Callback callback)
    {
        try
        {
            switch (callback)
            {
                case Callback.Create:
                    OnCreate();
                    break;
                case Callback.Enable:
                    EnableCore();
                    OnEnable();
                    break;
                case Callback.Start:
                    OnStart();
                    break;
                case Callback.Disable:
                    OnDisable();
                    DisableCore();
                    break;
            }
        }
        catch (Exception error)
        {
            AppHost.Current.Log.Error(error, this);
        }
    }

    private enum Callback
    {
        Create,
        Enable,
        Start,
        Disable,
    }
}
