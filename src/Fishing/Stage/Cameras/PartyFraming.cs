namespace Tesmira.Fishing;

/// <summary>Shows the whole crew when a catch is celebrated, also in a narrow window, with the catcher as near to the middle as that allows.</summary>
public sealed class PartyFraming : Component
{
    /// <summary>From the middle of the catcher, with their fish, and of the others to where the picture may end.</summary>
    private const float CatcherReach = 0.65f;
    private const float PersonReach = 0.3f;

    /// <summary>When the timeline's camera leaves the catcher, and when it has arrived.</summary>
    private const double StepBackAt = 1.2;
    private const double ArrivesAt = 2.4;

    /// <summary>Where it arrives. The boat then lies so that the catcher stands before it.</summary>
    private const float CameraX = -1.53f;
    private const float CameraDistance = 4.6f;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly StageObjects _stage;

    [Inject]
    private readonly Camera _gameCamera;

    [Authored]
    private readonly VirtualCamera _camera;

    private TimelinePlayer _timeline = null!;

    protected override void OnCreate() => _timeline = Owner.GetAbove<TimelinePlayer>()!;

    protected override void OnUpdate()
    {
        var part = (float)Math.Clamp((_timeline.Time - StepBackAt) / (ArrivesAt - StepBackAt), 0, 1);
        Owner.LocalPosition = Ease.InOutSine.At(part) * FindOffset();
    }

    private Vector3 FindOffset()
    {
        var left = -CatcherReach;
        var right = CatcherReach;
        var players = _playerManager.Players;
        // By index, since this runs every frame and an enumerator of the interface would be allocated.
        for (var i = 0; i < players.Count; i++)
        {
            if (!PlayerManager.IsFishingStatus(players[i].MatchStatus))
                continue;
            var slot = Math.Min(_playerManager.GetPlayerSlotNumSafe(players[i].PumloId), CutSceneUtility.Slots - 1);
            var x = _stage.AvatarLocators[slot].Owner.Position.X - CameraX;
            left = Math.Min(left, x - PersonReach);
            right = Math.Max(right, x + PersonReach);
        }
        var visible = CameraDistance * MathF.Tan(float.DegreesToRadians(_camera.FieldOfView) / 2) * AspectOf(_gameCamera);
        var needed = Math.Max(visible, (right - left) / 2);
        return new Vector3(Math.Max(right - needed, Math.Min(0, left + needed)), 0, CameraDistance * (1 - needed / visible));
    }

    /// <summary>A window that is narrower still shows the same width.</summary>
    private static float AspectOf(Camera camera) =>
        Math.Max(camera.PixelSize.X / camera.PixelSize.Y, camera.Owner.Require<CameraBrain>().UsualAspect);
}
