namespace Tesmira.Worlds;

/// <summary>Shows its targets while a player with the chosen role is inside.</summary>
public sealed class WorldSetActiveTrigger : WorldTriggerItemBase
{
    // The ids of those players. They are removed on leaving, even if their role has changed.
    private readonly HashSet<int> _memberIdsInside = [];

    [Authored]
    private readonly bool _onlyMyAvatar;

    [Authored]
    private readonly ActiveTarget _activeTarget;

    [Authored]
    private readonly List<SceneObject> _targetGameObjects = [];

    public bool IsTarget(WorldPlayer player) => (!_onlyMyAvatar || player.IsMyAvatar) && player.Is(_activeTarget);

    protected override void OnCreate() => _targetGameObjects.SetActive(false);

    protected override void OnTriggerEntered(WorldPlayer player)
    {
        if (IsTarget(player) && _memberIdsInside.Add(player.Member!.MemberId) && _memberIdsInside.Count == 1)
            _targetGameObjects.SetActive(true);
    }

    protected override void OnTriggerExited(WorldPlayer player)
    {
        if (_memberIdsInside.Remove(player.Member!.MemberId) && _memberIdsInside.Count == 0)
            _targetGameObjects.SetActive(false);
    }
}

/// <summary>Shows its targets when somebody comes in.</summary>
public sealed class WorldEnableObjectTrigger : WorldTriggerItemBase
{
    private readonly HashSet<int> _memberIdsInside = [];

    [Authored]
    private readonly List<SceneObject> _activateTargets = [];

    /// <summary>If true, only the main player counts, and the targets stay. If false, everybody counts, and the last to leave hides them.</summary>
    [Authored]
    private readonly bool _isOnlySelf = true;

    [Inject]
    private readonly WorldMatchManager _matchManager;

    public bool IsAllowedPlayer(WorldPlayer? player) => player != null && (!_isOnlySelf || _matchManager.IsMainPlayer(player));

    protected override void OnTriggerEntered(WorldPlayer player)
    {
        if (!IsAllowedPlayer(player))
            return;
        _memberIdsInside.Add(player.Member!.MemberId);
        _activateTargets.SetActive(true);
    }

    protected override void OnTriggerExited(WorldPlayer player)
    {
        if (_memberIdsInside.Remove(player.Member!.MemberId) && _memberIdsInside.Count == 0 && !_isOnlySelf)
            _activateTargets.SetActive(false);
    }
}
