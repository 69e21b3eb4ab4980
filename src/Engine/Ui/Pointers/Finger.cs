namespace Engine;

/// <summary>What the interface remembers of one finger, or of the mouse, between its events.</summary>
internal sealed class Finger(int id)
{
    public int Id => id;
    public Vector2 Position { get; set; }

    /// <summary>The front-most object under the finger, and when that was found out.</summary>
    public SceneObject? Over { get; set; }

    /// <summary>What lies right behind that object.</summary>
    public SceneObject? Behind { get; set; }
    public double SeenAt { get; set; }

    /// <summary>Since when that object has been the front-most.</summary>
    public double OverSince { get; set; }

    /// <summary>The object that was told that the finger is over it.</summary>
    public SceneObject? Hovered { get; set; }

    // The current press

    public bool Down { get; set; }

    /// <summary>Counts the presses, so that the timer of a long press knows whether its press still lasts.</summary>
    public int PressNumber { get; set; }
    public Vector2 PressPosition { get; set; }
    public SceneObject? PressHit { get; set; }
    public SceneObject? Pressed { get; set; }

    /// <summary>The object that gets the click if the finger is lifted over it.</summary>
    public SceneObject? ClickTarget { get; set; }

    /// <summary>The object that a click at the last press would go to. Kept to tell whether a double click hits the same object.</summary>
    public SceneObject? LastClickTarget { get; set; }

    /// <summary>Whether the last press that wasn't ignored was for a control, which may be destroyed by now.</summary>
    public bool HasPressedControl { get; set; }

    /// <summary>The layer of what that press has hit.</summary>
    public UiLayer LastLayer { get; set; }

    /// <summary>What was under the finger at that press, front to back.</summary>
    public List<SceneObject> LastHits { get; } = [];

    /// <summary>The last press should lead to a click that hasn't come yet. It never comes if the object moves, disappears or is disabled.</summary>
    public bool IsClickPending { get; set; }

    /// <summary>The finger has moved further from the press than <see cref="Pointers.DragThreshold"/>.</summary>
    public bool HasMoved { get; set; }
    public SceneObject? Dragged { get; set; }

    /// <summary>The press won't be a click, because it turned out to mean something else.</summary>
    public void CancelClick()
    {
        ClickTarget = null;
        IsClickPending = false;
    }
}
