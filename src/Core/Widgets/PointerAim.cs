namespace Tesmira.Core;

/// <summary>Tells whether the user is on the way to something, which must not move then. Ask it at regular intervals.</summary>
public sealed class PointerAim(SceneObject target)
{
    /// <summary>As a part of the window's height. A pointer that moves this near to the target is on its way to it.</summary>
    private const float Reach = 0.09f;

    private Vector2 _pointer;

    /// <summary>Whether a finger is down, or the pointer has moved near the target since the last look.</summary>
    public bool Look()
    {
        var pointer = App.Input.HoverPosition;
        var hasMoved = pointer != _pointer;
        _pointer = pointer;
        var isNear = target.Rect.OnScreen().Overlaps(new Rect(pointer.X, pointer.Y, 0, 0), Reach * App.Screen.Height);
        return App.Input.Touches.Count > 0 || (hasMoved && isNear);
    }
}
