namespace Tesmira.Worlds;

/// <summary>Keeps the names of those who stand close together apart: on the screen, the one further back is raised above the nearer.</summary>
public sealed class WorldNameplates : IDisposable
{
    /// <summary>The time in which a name covers two thirds of the way to a new height, so that it doesn't jump.</summary>
    private const float SmoothingSeconds = 0.08f;

    private const float MinDepth = 0.1f;

    /// <summary>The space that a name takes, relative to its size.</summary>
    private const float Spacing = 1.15f;

    /// <summary>This and the next two keep a name readable from afar, and from filling the screen when somebody comes near.</summary>
    private const float ReadingDistance = 4;
    private const float MinScale = 0.4f;
    private const float MaxScale = 1.8f;

    private readonly WorldCameraManager _cameraManager;
    private readonly List<WorldNameplate> _plates = [];
    private readonly List<Rect> _occupied = [];
    private readonly IDisposable _subscription;

    public WorldNameplates(WorldCameraManager cameraManager)
    {
        _cameraManager = cameraManager;
        _subscription = cameraManager.OnAfterCameraUpdated.Subscribe(_ => Arrange());
    }

    /// <summary>The friend whose name a marker shows. It would stand there twice.</summary>
    public ReactiveProperty<SceneObject?> NamedByMarker { get; } = new();

    public IDisposable Add(WorldNameplate plate)
    {
        _plates.Add(plate);
        return Disposable.Create(() => _plates.Remove(plate));
    }

    public void Dispose() => _subscription.Dispose();

    private void Arrange()
    {
        var eye = _cameraManager.Camera.Owner;
        var toEye = Quaternion.Inverse(eye.Rotation);
        foreach (var plate in _plates)
            plate.ViewPosition = Vector3.Transform(plate.Place - eye.Position, toEye);
        _plates.Sort(static (a, b) => a.ViewPosition.Z.CompareTo(b.ViewPosition.Z));
        _occupied.Clear();
        var part = 1 - MathF.Exp(-App.Time.Delta / SmoothingSeconds);
        foreach (var plate in _plates)
        {
            var depth = plate.ViewPosition.Z;
            if (!plate.IsShown || depth < MinDepth)
                continue;
            plate.Owner.LocalScale = new(Math.Clamp(depth / ReadingDistance, MinScale, MaxScale));
            // Projected onto a plane one metre in front of the camera.
            var size = plate.Size * Spacing / depth;
            var rectangle = new Rect(plate.ViewPosition.X / depth - size.X / 2, plate.ViewPosition.Y / depth, size.X, size.Y);
            var free = Above(rectangle);
            _occupied.Add(free);
            plate.Raise = float.Lerp(plate.Raise, (free.Y - rectangle.Y) * depth, part);
        }
    }

    /// <summary>Raises the rectangle until it overlaps no other.</summary>
    private Rect Above(Rect rectangle)
    {
        foreach (var other in _occupied)
            if (rectangle.X < other.Max.X && rectangle.Max.X > other.X && rectangle.Y < other.Max.Y && rectangle.Max.Y > other.Y)
                return Above(rectangle with { Y = other.Max.Y });
        return rectangle;
    }
}
