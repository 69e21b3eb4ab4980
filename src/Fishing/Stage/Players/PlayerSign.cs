namespace Tesmira.Fishing;

/// <summary>Keeps the sign of a lost connection on its player's chest, however far from the crew the camera stands.</summary>
[Needs(typeof(GuestErrorComponent))]
public sealed class PlayerSign : Component
{
    private const float ChestHeight = 1;

    [Inject]
    private readonly BoatManager _boatManager;

    private Camera? _camera;
    private int _seat;

    /// <summary>Runs after the cameras are placed.</summary>
    protected override int LateOrder => 60;

    protected override void OnStart() => _seat = Owner.Require<GuestErrorComponent>().PlayerIndex;

    protected override void OnLate()
    {
        if (_camera == null)
            _camera = VodoCameraInjector.GetVodoCamera();
        var seats = _boatManager.GetAvatarLocators();
        if (_camera == null || _seat >= seats.Count)
            return;
        var point = _camera.ToScreen(seats[_seat].Position + ChestHeight * Vector3.UnitY);
        Owner.Rect.Position = Owner.Parent!.Rect.FromScreen(new(point.X, point.Y));
    }
}
