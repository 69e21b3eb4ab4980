namespace Tesmira.Worlds;

/// <summary>One value for the whole world on this device. A <see cref="WorldVariableSync"/> makes it the same on all devices.</summary>
public abstract class WorldVariableBase<T> : WorldValueSourceProvider, IWorldValueSourceProvider<T>
{
    private readonly WorldVariableCore<T> _core = new();

    /// <summary>The current value, at first the authored one. Setting it here doesn't notify observers.</summary>
    [Authored]
    public T? Value
    {
        get => _core.Box.Value;
        set => _core.Box.Value = value;
    }

    public override IWorldValueSource GetValueSource() => _core;

    public IWorldValueSourceGetter<T> GetValueSourceGetter() => _core;

    public IWorldValueSource<T> GetValueSourceSetter() => _core;
}

public sealed class WorldIntVariable : WorldVariableBase<int>;

public sealed class WorldBoolVariable : WorldVariableBase<bool>;

public sealed class WorldFloatVariable : WorldVariableBase<float>;

public sealed class WorldStringVariable : WorldVariableBase<string>;

public sealed class WorldVector3Variable : WorldVariableBase<Vector3>;

public sealed class WorldQuaternionVariable : WorldVariableBase<Quaternion>;

public sealed class WorldGameObjectVariable : WorldVariableBase<SceneObject>;

public sealed class WorldComponentVariable : WorldVariableBase<Component>;

public sealed class WorldTransformVariable : WorldVariableBase<SceneObject>;

public sealed class WorldRigidbodyVariable : WorldVariableBase<RigidBody>;

public sealed class WorldPlayerVariable : WorldVariableBase<WorldPlayer>;

public sealed class WorldRidableItemVariable : WorldVariableBase<WorldRidableItem>;
