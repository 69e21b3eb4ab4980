/*
 * Moves, turns and pushes things in the scene from a script. Each action first resolves its target
 * and returns quietly if that is null or no longer alive, so the chain continues without it. Only
 * then are the other properties read and applied, in global or local space where the action offers
 * the choice. Setting a player's position can also turn their avatar and, on their own device, the
 * camera.
 */
namespace Tesmira.Worlds;

public sealed class WorldTransformSetPositionAction : WorldAction
{
    [Authored]
    private readonly bool _useGlobalPosition;

    [Authored]
    private readonly WorldTransformProperty _targetTransform = new();

    [Authored]
    private readonly WorldVector3Property _position = new();

    protected override void OnInvokeAction(WorldActionArguments arguments)
    {
        // The pattern rejects null as well as an object that has been destroyed.
        if (_targetTransform.GetValue(arguments.VariableContext) is not { Alive: true } target)
            return;
        if (_useGlobalPosition)
            target.Position = _position.GetValue(arguments.VariableContext);
        else
            target.LocalPosition = _position.GetValue(arguments.VariableContext);
    }
}

public sealed class WorldTransformSetRotationAction : WorldAction
{
    [Authored]
    private readonly bool _useGlobalRotation;

    [Authored]
    private readonly WorldTransformProperty _targetTransform = new();

    [Authored]
    private readonly WorldQuaternionProperty _rotation = new();

    protected override void OnInvokeAction(WorldActionArguments arguments)
    {
        if (_targetTransform.GetValue(arguments.VariableContext) is not { Alive: true } target)
            return;
        // A failed read returns four zeros, which is no rotation at all.
        var rotation = _rotation.GetValue(arguments.VariableContext) is var read && read.LengthSquared() > 0 ? read : Quaternion.Identity;
        if (_useGlobalRotation)
            target.Rotation = rotation;
        else
            target.LocalRotation = rotation;
    }
}

/// <summary>
/// Impulse and VelocityChange act at once, Force and Acceleration as a force over time.
/// VelocityChange and Acceleration ignore the body's mass.
/// </summary>
public enum ForceMode
{
    Force,
    Impulse,
    VelocityChange,
    Acceleration,
}

public sealed class WorldRigidbodyAddForceAction : WorldAction
{
    [Authored]
    private readonly ForceMode _forceMode;

    [Authored]
    private readonly WorldRigidbodyProperty _targetRigidbody = new();

    [Authored]
    private readonly WorldVector3Property _force = new();

    protected override void OnInvokeAction(WorldActionArguments arguments)
    {
        if (_targetRigidbody.GetValue(arguments.VariableContext) is not { Alive: true } body)
            return;
        // The body only takes forces and impulses, so the modes that ignore mass are multiplied by
        // it here. A VelocityChange of 3 on a mass of 4 becomes an impulse of 12, which again
        // changes the speed by 3.
        var force = _force.GetValue(arguments.VariableContext) * (_forceMode is ForceMode.VelocityChange or ForceMode.Acceleration ? body.Mass : 1);
        if (_forceMode is ForceMode.Impulse or ForceMode.VelocityChange)
            body.AddImpulse(force);
        else
            body.AddForce(force);
    }
}

public sealed class WorldPlayerSetPositionAction : WorldAction
{
    [Authored]
    private readonly bool _useGlobalPosition;

    [Authored]
    private readonly WorldPlayerProperty _targetPlayer = new();

    [Authored]
    private readonly WorldVector3Property _position = new();

    /// <summary>What the player looks at on arrival; null leaves their view as it is.</summary>
    [Authored]
    private readonly SceneObject? _lookAt;

    [Inject]
    private readonly WorldCameraManager _cameraManager;

    protected override void OnInvokeAction(WorldActionArguments arguments)
    {
        if (_targetPlayer.GetValue(arguments.VariableContext) is not { Alive: true } player)
            return;
        // Must come before the turn, which computes its direction from the avatar's position.
        player.SetPosition(_position.GetValue(arguments.VariableContext), _useGlobalPosition);
        if (_lookAt == null)
            return;
        var avatar = player.Owner;
        // Clearing X keeps the avatar upright: a target above or below turns it sideways but
        // doesn't tip it.
        avatar.Angles = Rotations.Look(_lookAt.Position - avatar.Position, Vector3.UnitY).ToAngles() with { X = 0 };
        // The camera belongs to this device's user, so another player's move must not touch it. It
        // gets the full target position, including the height that the avatar ignores.
        if (player.IsMyAvatar)
            _cameraManager.LookPast(avatar.Position, _lookAt.Position);
    }
}
