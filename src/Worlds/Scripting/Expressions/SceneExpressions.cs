/*
 * Reads the placement and motion of scene objects for world scripts, and finds an object's
 * transform or rigid body. The target comes from a property and is checked for being alive at
 * every read, so a missing or destroyed one gives a default instead of being accessed. The two
 * component expressions share GetTarget, which chooses the object to look at. A script that needs
 * the current position of a moving object has to read again by itself.
 */
namespace Tesmira.Worlds;

// These expressions only report changes of their inputs, not that an object has moved.

public sealed class WorldTransformGetPositionExpression : WorldExpression<Vector3>
{
    [Authored]
    private readonly WorldTransformProperty _targetTransform = new();

    [Authored]
    private readonly bool _useGlobalPosition;

    protected override IWorldValueSourceProvider[] Inputs => [_targetTransform];

    /// <summary>
    /// The Alive pattern fails for null as well as for a destroyed object; both read as the zero
    /// vector, which looks the same as an object at the origin.
    /// </summary>
    protected override Vector3 OnGetValue(IWorldVariableContext context) =>
        _targetTransform.GetValue(context) is { Alive: true } target ? (_useGlobalPosition ? target.Position : target.LocalPosition) : default;
}

public sealed class WorldTransformGetRotationExpression : WorldExpression<Quaternion>
{
    [Authored]
    private readonly WorldTransformProperty _targetTransform = new();

    [Authored]
    private readonly bool _useGlobalRotation;

    protected override IWorldValueSourceProvider[] Inputs => [_targetTransform];

    /// <summary>
    /// Without a living target the result is the default quaternion, whose four components are all
    /// 0, and not the identity rotation.
    /// </summary>
    protected override Quaternion OnGetValue(IWorldVariableContext context) =>
        _targetTransform.GetValue(context) is { Alive: true } target ? (_useGlobalRotation ? target.Rotation : target.LocalRotation) : default;
}

public sealed class WorldTransformGetForwardExpression : WorldExpression<Vector3>
{
    [Authored]
    private readonly WorldTransformProperty _targetTransform = new();

    protected override IWorldValueSourceProvider[] Inputs => [_targetTransform];

    protected override Vector3 OnGetValue(IWorldVariableContext context) =>
        _targetTransform.GetValue(context) is { Alive: true } target ? target.Forward : default;
}

public sealed class WorldRigidbodyGetVelocityExpression : WorldExpression<Vector3>
{
    [Authored]
    private readonly WorldRigidbodyProperty _targetRigidbody = new();

    protected override IWorldValueSourceProvider[] Inputs => [_targetRigidbody];

    protected override Vector3 OnGetValue(IWorldVariableContext context) =>
        _targetRigidbody.GetValue(context) is { Alive: true } body ? body.Velocity : default;
}

/// <summary>Finds something on an object or, if that is gone, on a component's object.</summary>
public abstract class WorldComponentExpression<T> : WorldExpression<T>
{
    [Authored]
    private readonly WorldGameObjectProperty _gameObject = new();

    [Authored]
    private readonly WorldComponentProperty _component = new();

    protected override IWorldValueSourceProvider[] Inputs => [_gameObject, _component];

    /// <summary>
    /// The game object wins when both are set and alive. The component is read only if the first
    /// test fails, so its source spends no call from the budget otherwise. With neither alive the
    /// result is null, which the derived expressions pass on.
    /// </summary>
    protected SceneObject? GetTarget(IWorldVariableContext context) =>
        _gameObject.GetValue(context) is { Alive: true } target ? target
        : _component.GetValue(context) is { Alive: true } component ? component.Owner
        : null;
}

public sealed class WorldComponentGetTransformExpression : WorldComponentExpression<SceneObject>
{
    protected override SceneObject? OnGetValue(IWorldVariableContext context) => GetTarget(context);
}

public sealed class WorldComponentGetRigidbodyExpression : WorldComponentExpression<RigidBody>
{
    /// <summary>
    /// The body is looked up anew at every read and not cached, so one that is added or removed
    /// later is seen by the next read.
    /// </summary>
    protected override RigidBody? OnGetValue(IWorldVariableContext context) => GetTarget(context)?.Get<RigidBody>();
}
