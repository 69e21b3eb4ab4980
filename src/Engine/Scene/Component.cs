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
    /// <summary>The scene object that carries this component.</summary>
    public SceneObject Owner => throw null!;

    /// <summary>The owner's name.</summary>
    public sealed override string Name
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>The component's own switch.</summary>
    [Authored]
    public bool Enabled
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>True when it is switched on and its owner is active in the scene.</summary>
    public bool Running => throw null!;

    /// <summary>
    /// Before <see cref="OnEnable"/>, for the engine's own open classes: whoever derives from them need not call anything.
    /// </summary>
    internal virtual void Join() { }

    /// <summary>The way back of <see cref="Join"/>, after <see cref="OnDisable"/>.</summary>
    internal virtual void Leave() { }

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
}
