namespace Tesmira.Worlds;

public enum WorldRecommendCameraPriority
{
    None = 0,
    Low = 1,
    Middle = 2,
    High = 3,
    Max = 100,
}

/// <summary>Shows a view of its own while the main player is inside its trigger.</summary>
public sealed class WorldRecommendCamera : WorldTriggerItemBase
{
    [Authored]
    private readonly VirtualCamera _targetCamera;

    [Authored]
    private readonly WorldRecommendCameraPriority _priority = WorldRecommendCameraPriority.Middle;

    [Authored]
    private readonly WorldVirtualCameraController _worldVirtualCameraController;

    [Inject]
    private readonly WorldMatchManager _matchManager;

    /// <summary>From the middle of its trigger to who has stepped back.</summary>
    private const float StepBack = 1;

    public bool IsShown => IsMonitorPlayerStay;

    /// <summary>There is nothing to walk to in a view through a telescope: a tap there puts it down.</summary>
    public Vector3 WayOut => Owner.Position - StepBack * Vector3.Normalize(_targetCamera.Owner.Forward with { Y = 0 });

    /// <summary>The back key does what a tap does. Its target lies on the camera, which is only active while it shows its view.</summary>
    protected override void OnStart() =>
        _targetCamera.Owner.GetOrAdd<BackKeyTarget>().Presses.Where(_ => MonitorWorldPlayer != null).Subscribe(_ => StepAway()).AddTo(this);

    protected override void OnTriggerEntered(WorldPlayer player)
    {
        if (!_matchManager.IsMainPlayer(player))
            return;
        _targetCamera.Priority = (int)_priority;
        _targetCamera.Owner.Active = true;
        _worldVirtualCameraController.EnableCameraGesture(false);
        _worldVirtualCameraController.LockPlayerInput(player, CancellationToken.None);
        MonitorWorldPlayer = player;
        IsMonitorPlayerStay = true;
    }

    protected override void OnTriggerExited(WorldPlayer player)
    {
        if (ReferenceEquals(player, MonitorWorldPlayer))
            Exit();
    }

    /// <summary>Also ends the view if the player has left the world, or if a viewer has got an avatar of their own.</summary>
    protected override void OnUpdate()
    {
        if (IsMonitorPlayerStay && !_matchManager.IsMainPlayer(MonitorWorldPlayer))
            Exit();
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        if (!IsMonitorPlayerStay)
            return;
        Exit();
        if (MonitorWorldPlayer != null)
            _worldVirtualCameraController.UnLockPlayerInput(MonitorWorldPlayer);
    }

    private void StepAway() => MonitorWorldPlayer!.GetFeature<WorldTapWalk>()?.Begin(Owner, WayOut);

    private void Exit()
    {
        IsMonitorPlayerStay = false;
        _targetCamera.Priority = 0;
        _targetCamera.Owner.Active = false;
        if (_worldVirtualCameraController.CurrentActiveCamera != _targetCamera)
            return;
        _worldVirtualCameraController.EnableCameraGesture(true);
        if (MonitorWorldPlayer != null && MonitorWorldPlayer.IsMyAvatar)
            _worldVirtualCameraController.LockPlayerInput(MonitorWorldPlayer, CancellationToken.None);
        MonitorWorldPlayer = null;
    }
}

/// <summary>Locks the player's controls while the view blends from one camera to another.</summary>
public sealed class WorldVirtualCameraController : Component
{
    [Authored]
    private readonly CameraBrain _brain;

    [Authored]
    private readonly int _lockInputMilliSeconds = 1100;

    [Inject]
    private readonly WorldCameraManager _cameraManager;

    public VirtualCamera? CurrentActiveCamera => _brain.Showing;

    public void EnableCameraGesture(bool isEnable)
    {
        if (isEnable)
            _cameraManager.EnableGesture();
        else
            _cameraManager.DisableGesture();
    }

    public void LockPlayerInput(WorldPlayer worldPlayer, CancellationToken cancellationToken)
    {
        worldPlayer.IsLockInput.Value = true;
        Observable
            .Timer(TimeSpan.FromMilliseconds(_lockInputMilliSeconds), cancellationToken)
            .Subscribe(_ => UnLockPlayerInput(worldPlayer))
            .AddTo(worldPlayer);
    }

    public void UnLockPlayerInput(WorldPlayer worldPlayer) => worldPlayer.IsLockInput.Value = false;
}
