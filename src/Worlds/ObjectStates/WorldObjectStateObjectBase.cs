/*
 * Connects scene objects to a state code that can change while the world runs. Follow compares the
 * code with the object's own value, once for the start and then on each change, and the subclasses
 * show the result on a scene object or a particle system. The starting state is applied without
 * animation.
 */
namespace Tesmira.Worlds;

/// <summary>Something that is on while the remote-controlled state code of its key equals its own value.</summary>
public abstract class WorldObjectStateObjectBase : Component
{
    [Authored]
    public WorldObjectStateParameter Parameter { get; private set; } = new();

    public void Follow(ReadOnlyReactiveProperty<byte> state)
    {
        OnInitializedState(state.CurrentValue == Parameter.Value);
        // Subscribing emits the current value first; Skip drops it, as it has just been applied.
        // An object with value 1 gets false again when the code goes from 2 to 3.
        state.Skip(1).Subscribe(code => OnChangedState(code == Parameter.Value)).AddTo(this);
    }

    protected abstract void OnInitializedState(bool isOn);

    protected virtual void OnChangedState(bool isOn) => OnInitializedState(isOn);
}

public sealed class WorldObjectStateGameObject : WorldObjectStateObjectBase
{
    private const float PauseSeconds = 0.5f;

    [Authored]
    private readonly SceneObject _target;

    [Authored]
    private readonly bool _isEnableAnimation;

    private Tween? _effect;

    protected override void OnInitializedState(bool isOn) => _target.Active = isOn;

    /// <summary>With animation, objects that appear wait until those that disappear have gone.</summary>
    protected override void OnChangedState(bool isOn)
    {
        // Ends a running effect first, so that its delayed switch can't undo the new state later.
        _effect?.Complete();
        if (!_isEnableAnimation)
            _target.Active = isOn;
        else if (isOn)
            _effect = new Sequence().Wait(PauseSeconds).Call(() => _target.Active = true).Append(Owner.Pulse()).BoundTo(this);
        else
            _effect = Owner.Pulse().Then(() => _target.Active = false);
    }
}

public sealed class WorldObjectStateParticle : WorldObjectStateObjectBase
{
    [Authored]
    private readonly ParticleSystem? _target;

    protected override void OnInitializedState(bool isOn) => _target.SetPlaying(isOn);
}
