namespace Tesmira.Worlds;

/// <summary>The room's shell, and the object under which the furniture of each surface hangs. It decides which of them are visible.</summary>
public sealed class RoomObjectHolder : Component
{
    /// <summary>A layer that the room's camera doesn't draw. Furniture hidden there stays active, so that its seats and timers still work.</summary>
    private const int HiddenLayer = LayerValue.WaterLayer;

    /// <summary>Indexed by <see cref="RoomCameraMode"/>.</summary>
    [Authored(Count = 6)]
    private readonly List<SceneObject> _basePositions = [];

    [Authored]
    private readonly SceneObject _roomDoor;

    [Inject]
    private readonly LightColorService _lightColorService;

    /// <summary>Whether each wall is hidden now.</summary>
    private readonly bool[] _isWallHidden = new bool[6];
    private RoomFurnitureWallParentBase? _walls;
    private RoomWindowsParent? _windows;
    private SceneObject? _environment;
    private RoomCameraMode? _buildSurface;

    /// <summary>The parent of wallpaper, carpet, windows, garden and view.</summary>
    [Authored]
    public SceneObject ShellParent { get; private set; }

    public SceneObject GetBuildModeParentTransform(RoomCameraMode mode) => _basePositions[(int)mode];

    /// <summary>Hangs a piece under its surface, where it is seen or hidden with the others.</summary>
    public void AttachToSurface(RoomFurniture furniture, RoomCameraMode mode)
    {
        furniture.Owner.SetParent(GetBuildModeParentTransform(mode), Keep.World);
        furniture.Owner.SetLayerRecursively(furniture.Owner.Parent!.Layer);
    }

    /// <summary>Uses a piece that has just filled a slot as part of the shell.</summary>
    public void SetShell(RoomFurnitureBase furniture)
    {
        if (furniture is RoomFurnitureWallParentBase walls)
            _walls = walls;
        else if (furniture is RoomWindowsParent windows)
            _windows = windows;
        else if (furniture.PlacementType == PlacementType.Environment)
            _environment = furniture.Owner;
        Refresh(isForce: true);
    }

    /// <summary>Opens the room towards the build camera of a surface. Null closes it again, for walking.</summary>
    public void SetBuildSurface(RoomCameraMode? surface)
    {
        _buildSurface = surface;
        Array.Clear(_isWallHidden);
        if (surface is not null)
        {
            var opposite = surface switch
            {
                RoomCameraMode.LeftWall => RoomCameraMode.RightWall,
                RoomCameraMode.RightWall => RoomCameraMode.LeftWall,
                _ => RoomCameraMode.BackWall,
            };
            _isWallHidden[(int)opposite] = true;
            _isWallHidden[(int)RoomCameraMode.Ceiling] = surface == RoomCameraMode.Floor;
        }
        Refresh(isForce: true);
    }

    /// <param name="isForce">At once, without the fade.</param>
    public void SetWallHidden(RoomCameraMode wall, bool isHidden, bool isForce)
    {
        if (_isWallHidden[(int)wall] == isHidden)
            return;
        _isWallHidden[(int)wall] = isHidden;
        Refresh(isForce);
    }

    /// <summary>The window of that wall, if it has one.</summary>
    public (Vector3 Center, Vector2 Size)? WindowOf(RoomCameraMode wall) =>
        _windows != null && _windows.WindowOf(wall) is { } window ? (window.Position, new(_windows.Opening.X, _windows.Opening.Y)) : null;

    /// <summary>Resets the light, which the view through the windows has changed.</summary>
    protected override void OnDestroy() => _lightColorService.ResetLightColor();

    private void Refresh(bool isForce)
    {
        foreach (var surface in Enum.GetValues<RoomCameraMode>())
        {
            var isShown = !_isWallHidden[(int)surface];
            var layer =
                isShown && (_buildSurface is null or RoomCameraMode.Floor || _buildSurface == surface) ? LayerValue.MultiGameLayer : HiddenLayer;
            var parent = GetBuildModeParentTransform(surface);
            if (parent.Layer != layer)
                parent.SetLayerRecursively(layer);
            var window = _windows != null ? _windows.WindowOf(surface) : null;
            if (window != null)
                window.Active = isShown;
            if (_walls == null || surface == RoomCameraMode.Floor)
                continue;
            _walls[surface].SetOpening(window != null ? _windows!.Opening : Vector4.Zero);
            _walls[surface].SetBeyond(_buildSurface != RoomCameraMode.Floor);
            _walls[surface].SetEnableRenderer(isShown, isForce);
        }
        _roomDoor.Active = !_isWallHidden[(int)RoomCameraMode.BackWall];
        // The view outside is meant to be seen through the windows. From above it would surround the room.
        if (_environment != null)
            _environment.Active = _buildSurface != RoomCameraMode.Floor;
    }
}
