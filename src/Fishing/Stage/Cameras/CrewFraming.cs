namespace Tesmira.Fishing;

/// <summary>Keeps a camera as close to the crew as their number allows.</summary>
public sealed class CrewFraming : Component
{
    private const int MaxCrew = 4;
    private const float StepSeconds = 0.8f;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly StageObjects _stage;

    [Authored]
    private readonly SceneObject _camera;

    /// <summary>Where the camera stands for one player, for two, and so on.</summary>
    [Authored("Place", Count = MaxCrew)]
    private readonly List<SceneObject> _places = [];

    /// <summary>Whether the crew is on the water, where players who wait in the harbour don't count.</summary>
    [Authored]
    private readonly bool _isOnWater;

    private SceneObject? _viewpoint;

    protected override void OnStart()
    {
        _viewpoint = Choose();
        _camera.Position = _viewpoint.Position;
    }

    protected override void OnUpdate()
    {
        var viewpoint = Choose();
        if (viewpoint == _viewpoint)
            return;
        _viewpoint = viewpoint;
        Step(_camera, viewpoint.Position);
        // In the harbour, players look through the free camera. It moves too, wherever they have dragged it, to show who comes aboard.
        if (!_isOnWater && _playerManager.IsPlayer)
            Step(_stage.TouchControllCam.Owner, viewpoint.Position);
    }

    private static void Step(SceneObject camera, Vector3 goal)
    {
        camera.KillTweens();
        Tween.To(() => camera.Position, at => camera.Position = at, goal, StepSeconds).With(Ease.InOutSine).BoundTo(camera);
    }

    private SceneObject Choose()
    {
        var crew = 0;
        var players = _playerManager.Players;
        // By index, since this runs every frame and an enumerator of the interface would be allocated.
        for (var i = 0; i < players.Count; i++)
            if (_isOnWater ? PlayerManager.IsFishingStatus(players[i].MatchStatus) : players[i].MatchStatus != MatchStatus.InActive)
                crew++;
        return _places[Math.Clamp(crew, 1, MaxCrew) - 1];
    }
}
