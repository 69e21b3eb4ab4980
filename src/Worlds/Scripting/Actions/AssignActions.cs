/*
 * Writes values into script variables when a chain of actions reaches them. WorldAssignAction
 * reads its right side and stores it in its left, and its sealed subclasses only fix the types.
 * WorldAssignAnyAction does the same with boxed values, WorldAssignPersonalAction stores a value
 * under a player's member id, and WorldCountAction adds a fixed step to an int. The sources are
 * read through the VariableContext of the running chain.
 */
namespace Tesmira.Worlds;

public abstract class WorldAssignAction<T, TAssignableProperty, TProperty> : WorldAction
    where TAssignableProperty : WorldAssignableProperty<T>, new()
    where TProperty : WorldProperty<T>, new()
{
    [Authored]
    private readonly TAssignableProperty _left = new();

    [Authored]
    private readonly TProperty _right = new();

    /// <summary>
    /// The right side is read before the left is written, so both may name the same variable.
    /// </summary>
    protected override void OnInvokeAction(WorldActionArguments arguments) =>
        _left.SetValue(arguments.VariableContext, _right.GetValue(arguments.VariableContext));
}

public sealed class WorldAssignBoolAction : WorldAssignAction<bool, WorldAssignableBoolProperty, WorldBoolProperty>;

public sealed class WorldAssignIntAction : WorldAssignAction<int, WorldAssignableIntProperty, WorldIntProperty>;

public sealed class WorldAssignFloatAction : WorldAssignAction<float, WorldAssignableFloatProperty, WorldFloatProperty>;

public sealed class WorldAssignStringAction : WorldAssignAction<string, WorldAssignableStringProperty, WorldStringProperty>;

public sealed class WorldAssignVector3Action : WorldAssignAction<Vector3, WorldAssignableVector3Property, WorldVector3Property>;

public sealed class WorldAssignQuaternionAction : WorldAssignAction<Quaternion, WorldAssignableQuaternionProperty, WorldQuaternionProperty>;

public sealed class WorldAssignPlayerAction : WorldAssignAction<WorldPlayer, WorldAssignablePlayerProperty, WorldPlayerProperty>;

public sealed class WorldAssignTransformAction : WorldAssignAction<SceneObject, WorldAssignableTransformProperty, WorldTransformProperty>;

public sealed class WorldAssignRigidbodyAction : WorldAssignAction<RigidBody, WorldAssignableRigidbodyProperty, WorldRigidbodyProperty>;

/// <summary>Does nothing if the value has another type.</summary>
public sealed class WorldAssignAnyAction : WorldAction
{
    [Authored]
    private readonly WorldAnyProperty _left = new();

    [Authored]
    private readonly WorldAnyProperty _right = new();

    protected override void OnInvokeAction(WorldActionArguments arguments)
    {
        // An empty right side writes nothing, so the left keeps its value. The outcome of
        // TrySetBoxedValue is dropped, so the chain goes on after a type mismatch as well.
        if (_right.GetBoxedValue(arguments.VariableContext) is { } value)
            _left.TrySetBoxedValue(arguments.VariableContext, value, out _);
    }
}

public abstract class WorldAssignPersonalAction<T, TProperty> : WorldAction
    where TProperty : WorldProperty<T>, new()
{
    [Authored]
    private readonly WorldPersonalVariableDefinition<T> _definition;

    [Authored]
    private readonly WorldPlayerProperty _player = new();

    [Authored]
    private readonly TProperty _right = new();

    protected override void OnInvokeAction(WorldActionArguments arguments)
    {
        // The value is stored under the member id, which keeps the players' values apart. Without
        // a live member the right side isn't even read, and the chain simply continues.
        if (_player.GetValue(arguments.VariableContext).LiveMember is { } member)
            _definition.TrySetValue(member.MemberId, _right.GetValue(arguments.VariableContext), out _);
    }
}

public sealed class WorldAssignPersonalBoolAction : WorldAssignPersonalAction<bool, WorldBoolProperty>;

public sealed class WorldAssignPersonalIntAction : WorldAssignPersonalAction<int, WorldIntProperty>;

public abstract class WorldCountAction(int step) : WorldAction
{
    [Authored]
    private readonly WorldAssignableIntProperty _value = new();

    /// <summary>
    /// Reads and writes the same variable in one run: 5 becomes 6 with a step of 1, and 4 with a
    /// step of -1.
    /// </summary>
    protected override void OnInvokeAction(WorldActionArguments arguments) =>
        _value.SetValue(arguments.VariableContext, _value.GetValue(arguments.VariableContext) + step);
}

public sealed class WorldIncrementAction() : WorldCountAction(1);

public sealed class WorldDecrementAction() : WorldCountAction(-1);
