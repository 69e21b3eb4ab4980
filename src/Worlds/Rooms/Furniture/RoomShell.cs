namespace Tesmira.Worlds;

/// <summary>A wall of the wallpaper. It fades away when it hides the room from the camera, and its window and what hangs on it go too.</summary>
public sealed class RoomWall : Component
{
    private const float FadeOutDuration = 0.4f;
    private const float FadeInDuration = 0.2f;

    private static readonly NameHash Beyond = "_Beyond";

    private readonly ShaderValues _values = new();

    [Authored]
    private readonly Renderer _renderer;

    public bool IsShown { get; private set; } = true;

    /// <summary>The hole for the window, as <see cref="RoomWindowsParent.Opening"/>.</summary>
    public void SetOpening(Vector4 opening) => _values.Set("_Opening", opening);

    /// <summary>Whether it goes on behind walls that open, so that a camera there sees a longer room and not the garden.</summary>
    public void SetBeyond(bool isShown) => _values.Set(Beyond, isShown ? 1f : 0);

    /// <param name="isForce">At once, without the fade.</param>
    public void SetEnableRenderer(bool isEnable, bool isForce)
    {
        if (isEnable == IsShown && !isForce)
            return;
        IsShown = isEnable;
        this.KillTweens();
        if (isForce)
            Show(isEnable ? 1 : 0);
        else
            Tween.Value(_renderer.Opacity, isEnable ? 1 : 0, isEnable ? FadeInDuration : FadeOutDuration, Show).BoundTo(this);
    }

    protected override void OnCreate() => _renderer.Overrides = _values;

    private void Show(float opacity)
    {
        _renderer.Opacity = opacity;
        _renderer.Enabled = opacity > 0;
    }
}

/// <summary>A wallpaper: it brings the four walls, and the roof in a colour that suits them.</summary>
public sealed class RoomFurnitureWallParentBase : RoomFurnitureBase
{
    /// <summary>Back, front, left and right, then the roof: the order of <see cref="RoomCameraMode"/>.</summary>
    [Authored(Count = 5)]
    private readonly List<RoomWall> _walls = [];

    public RoomWall this[RoomCameraMode surface] => _walls[(int)surface - 1];
}

/// <summary>The window frames, and the hole that they need in a wall.</summary>
public sealed class RoomWindowsParent : RoomFurnitureBase
{
    /// <summary>Front, left and right.</summary>
    [Authored(Count = 3)]
    private readonly List<SceneObject> _roomWindows = [];

    /// <summary>Width and height, and the radius of the upper and of the lower corners.</summary>
    [Authored]
    public Vector4 Opening { get; private set; }

    public SceneObject? WindowOf(RoomCameraMode surface) => _roomWindows.ElementAtOrDefault(surface - RoomCameraMode.FrontWall);
}
