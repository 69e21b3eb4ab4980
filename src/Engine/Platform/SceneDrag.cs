namespace Engine;

/// <summary>A drag with the right mouse button. It moves the scene as the left one does, but never the interface, and a mere click does nothing.</summary>
internal sealed class SceneDrag(Input input)
{
    private Vector2? _pressedAt;
    private bool _isDragging;

    /// <param name="position">In render pixels, as all positions here.</param>
    public void Press(Vector2 position) => _pressedAt = position;

    public void Move(Vector2 position)
    {
        // What moves less would be a tap or a long press for the scene.
        if (_pressedAt is not { } start || Vector2.Distance(start, position) <= Gesture.DragThreshold)
            return;
        _pressedAt = null;
        _isDragging = true;
        input.SceneDown(Input.Mouse, start);
    }

    public void End(Vector2 position)
    {
        _pressedAt = null;
        if (_isDragging)
            input.PointerUp(Input.Mouse, position);
        _isDragging = false;
    }
}
