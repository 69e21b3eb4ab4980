namespace Tesmira.Fishing;

/// <summary>Keeps each plate below its seat on deck, wherever the camera stands. An empty seat outside the picture, or as far out as the chat, has none.</summary>
public sealed class SeatPlates : Component
{
    private const float PlateWidth = 80;

    /// <summary>The distance between neighbouring seats at which their plates still have their full size.</summary>
    private const float FullStep = 84;

    [Authored("Seat", Count = MarinaAvatarView.MaxAvatarNum)]
    private readonly List<SceneObject> _plates = [];

    [Authored("Taken", Count = MarinaAvatarView.MaxAvatarNum)]
    private readonly List<SceneObject> _taken = [];

    [Inject]
    private readonly BoatManager _boatManager;

    private Camera? _camera;

    /// <summary>Runs after the cameras are placed.</summary>
    protected override int LateOrder => 60;

    protected override void OnLate()
    {
        if (_camera == null)
            _camera = VodoCameraInjector.GetVodoCamera();
        var seats = _boatManager.GetAvatarLocators();
        if (_camera == null || seats.Count < _plates.Count)
            return;
        var scale = Math.Min(1, MathF.Abs(PlaceOf(seats[0]) - PlaceOf(seats[1])) / FullStep);
        var window = Owner.Parent!.Rect.Area;
        var chatWidth = ChatPlace.HasRoomBesideScene(window) ? LiveLayout.LeftSideWidth : 0;
        var edge = window.Width / 2 - chatWidth - scale * PlateWidth / 2;
        for (var i = 0; i < _plates.Count; i++)
        {
            var x = PlaceOf(seats[i]);
            _plates[i].Active = _taken[i].Active || MathF.Abs(x) <= edge;
            _plates[i].Rect.Position = new(x, 0);
            _plates[i].LocalScale = new(scale, scale, 1);
        }
    }

    private float PlaceOf(SceneObject seat)
    {
        var point = _camera!.ToScreen(seat.Position);
        return Owner.Rect.FromScreen(new(point.X, point.Y)).X;
    }
}
