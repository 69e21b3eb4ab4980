namespace Tesmira.Worlds;

public enum WorldRecommendCameraPriority
{
    None = 0,
    Low = 1,
    Middle = 2,
    High = 3,
    Max = 100,
}

/// <summary>Shows a view of its own while the main player stands inside its trigger. Who only walks through keeps their own.</summary>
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

    /// <summary>From the middle of its trigger to who has stepped away: so far aside, and as far back.</summary>
    private const float StepOff = 0.8f;

    /// <summary>Who moves less for so long, in metres a second, has stopped.</summary>
    private const float MaxSpeedAtRest = 0.05f;
    private const float SecondsToStop = 0.2f;

    /// <summary>Who has entered, but not stopped yet.</summary>
    private WorldPlayer? _newcomer;
    private Vector3 _newcomerPlace;
    private float _secondsAtRest;

    protected override void OnStart()
    {
        // It lies on the camera, which is only active while it shows its view.
        var backKey = _targetCamera.Owner.GetOrAdd<BackKeyTarget>();
        // Viewers see what the owner looks at. Their back key leaves the live.
        backKey.IsReady = () => MonitorWorldPlayer != null && MonitorWorldPlayer.IsMyAvatar;
        backKey.IsOfPlace = true;
        backKey.Presses.Subscribe(_ => StepAway()).AddTo(this);
    }

    /// <summary>Puts the user beside the way that leads on in the direction of the view, or their next step would lead back into it.</summary>
    public void StepAway()
    {
        var view = _targetCamera.Owner;
        // Not to the side of what they look at, which may stand beside them.
        var side = Vector3.Dot(Owner.Position - view.Position, view.Right) < 0 ? -1 : 1;
        var place = Owner.Position + StepOff * (side * view.Right - Vector3.Normalize(view.Forward with { Y = 0 }));
        _worldVirtualCameraController.LookTo(view.Angles.Y);
        var rider = MonitorWorldPlayer!.GetFeature<WorldAvatarRidableController>()!;
        rider.HeldBy = null;
        rider.StepTo(place);
    }

    protected override void OnTriggerEntered(WorldPlayer player)
    {
        if (!_matchManager.IsMainPlayer(player))
            return;
        _newcomer = player;
        _secondsAtRest = 0;
    }

    protected override void OnTriggerExited(WorldPlayer player)
    {
        if (ReferenceEquals(player, _newcomer))
            _newcomer = null;
        if (ReferenceEquals(player, MonitorWorldPlayer))
            Exit();
    }

    /// <summary>Also ends the view if the player has left the world, or if a viewer has got an avatar of their own.</summary>
    protected override void OnUpdate()
    {
        if (_newcomer != null && HasStopped(_newcomer))
        {
            Show(_newcomer);
            _newcomer = null;
        }
        if (IsMonitorPlayerStay && !_matchManager.IsMainPlayer(MonitorWorldPlayer))
            Exit();
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        _newcomer = null;
        if (!IsMonitorPlayerStay)
            return;
        Exit();
        if (MonitorWorldPlayer != null)
            _worldVirtualCameraController.UnLockPlayerInput(MonitorWorldPlayer);
    }

    private bool HasStopped(WorldPlayer player)
    {
        var place = player.Owner.Position;
        var isAtRest = Vector3.Distance(place, _newcomerPlace) <= MaxSpeedAtRest * App.Time.Delta;
        _newcomerPlace = place;
        _secondsAtRest = isAtRest ? _secondsAtRest + App.Time.Delta : 0;
        return _secondsAtRest >= SecondsToStop;
    }

    private void Show(WorldPlayer player)
    {
        _targetCamera.Priority = (int)_priority;
        _targetCamera.Owner.Active = true;
        _worldVirtualCameraController.EnableCameraGesture(false);
        _worldVirtualCameraController.LockPlayerInput(player, CancellationToken.None);
        MonitorWorldPlayer = player;
        IsMonitorPlayerStay = true;
        player.GetFeature<WorldAvatarRidableController>()?.HeldBy = this;
    }

    private void Exit()
    {
        IsMonitorPlayerStay = false;
        if (MonitorWorldPlayer != null)
            MonitorWorldPlayer.GetFeature<WorldAvatarRidableController>()?.HeldBy = null;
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

    /// <summary>Turns the user's own view, in degrees around the vertical.</summary>
    public void LookTo(float direction) => _cameraManager.LookTo(direction);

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
