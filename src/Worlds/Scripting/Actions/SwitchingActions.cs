/*
 * Turns scene objects or components on or off together. A subclass reads its bool and passes it to
 * SwitchAll with a small setter, which is applied to the single target and then to the array in
 * order.
 */
namespace Tesmira.Worlds;

/// <summary>Switches one target and then many, all to a value that is read once.</summary>
public abstract class WorldToggleAction<T> : WorldAction
    where T : EngineObject
{
    [Authored]
    private readonly T? _target;

    [Authored]
    private readonly T[] _targets = [];

    protected void SwitchAll(bool isOn, Action<T, bool> set)
    {
        // The single target is optional. A target that is also in the array is just set twice to
        // the same value.
        if (_target != null)
            set(_target, isOn);
        foreach (var target in _targets)
            set(target, isOn);
    }
}

public sealed class WorldSetActiveAction : WorldToggleAction<SceneObject>
{
    [Authored]
    private readonly WorldBoolProperty _toActive = new();

    /// <summary>
    /// The value is a parameter of the setter, so the lambda can be static and captures nothing.
    /// </summary>
    protected override void OnInvokeAction(WorldActionArguments arguments) =>
        SwitchAll(_toActive.GetValue(arguments.VariableContext), static (target, isOn) => target.Active = isOn);
}

public abstract class WorldSetEnableAction<T> : WorldToggleAction<T>
    where T : Component
{
    [Authored]
    private readonly WorldBoolProperty _toEnable = new();

    protected override void OnInvokeAction(WorldActionArguments arguments) =>
        SwitchAll(_toEnable.GetValue(arguments.VariableContext), static (target, isOn) => target.Enabled = isOn);
}

/// <summary>In a template, the path of an object selects its first component.</summary>
public sealed class WorldSetEnableAction : WorldSetEnableAction<Component>;

public sealed class WorldSetEnableColliderAction : WorldSetEnableAction<Collider>;
