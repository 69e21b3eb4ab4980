/*
 * Switches a list of objects by comparing one state code with the group's own.
 * WorldSyncStateObjectOwner calls InitializeState once with the starting code and then ChangeState
 * at every SyncUpdate. Both pass a plain on or off to the listed objects, which may animate a
 * change but not the start.
 */
namespace Tesmira.Worlds;

/// <summary>Objects that are on while the state equals the group's code.</summary>
public sealed class WorldSyncStageGroup : Component
{
    [Authored]
    private readonly List<WorldSyncStateObjectBase> _syncObjects = [];

    [Authored]
    private readonly int _activeCode;

    private byte _state;

    /// <summary>
    /// Must come before ChangeState: _state starts at 0, so a first ChangeState(0) would return
    /// without setting the objects.
    /// </summary>
    public void InitializeState(byte statusCode)
    {
        _state = statusCode;
        foreach (var syncObject in _syncObjects)
            syncObject.OnInitializedState(statusCode == _activeCode);
    }

    public void ChangeState(byte statusCode)
    {
        // Without this check, the regular calls would start the objects' effects again each time.
        if (statusCode == _state)
            return;
        _state = statusCode;
        foreach (var syncObject in _syncObjects)
            syncObject.OnChangedState(statusCode == _activeCode);
    }
}

public abstract class WorldSyncStateObjectBase : Component
{
    public abstract void OnInitializedState(bool isOn);

    public virtual void OnChangedState(bool isOn) => OnInitializedState(isOn);
}

public sealed class WorldSyncStateGameObject : WorldSyncStateObjectBase
{
    [Authored]
    private readonly SceneObject _target;

    [Authored]
    private readonly bool _isEnableAnimation;

    public override void OnInitializedState(bool isOn) => _target.Active = isOn;

    public override void OnChangedState(bool isOn)
    {
        // Switching on takes effect before the pulse; with animation, switching off waits until
        // the pulse has ended.
        if (isOn || !_isEnableAnimation)
            _target.Active = isOn;
        if (_isEnableAnimation)
            Owner.Pulse().Then(() => _target.Active = isOn);
    }
}

public sealed class WorldSyncStateParticle : WorldSyncStateObjectBase
{
    [Authored]
    private readonly ParticleSystem? _target;

    public override void OnInitializedState(bool isOn) => _target.SetPlaying(isOn);
}
