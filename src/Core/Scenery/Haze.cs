namespace Tesmira.Core;

/// <summary>While it is on, things and water fade into a colour with their distance from the camera.</summary>
public sealed class Haze : Component
{
    [Authored]
    private readonly Color _color = Color.White;

    /// <summary>Metres at which it begins.</summary>
    [Authored]
    private readonly float _near = 20;

    /// <summary>Metres from which only the colour is seen.</summary>
    [Authored]
    private readonly float _far = 100;

    protected override void OnEnable()
    {
        App.Graphics.Globals.Set("_HazeColor", _color);
        App.Graphics.Globals.Set("_HazeRange", new Vector4(_near, _far, 0, 0));
    }

    protected override void OnDisable() => App.Graphics.Globals.Set("_HazeColor", Color.Clear);
}
