namespace Engine;

/// <summary>What the interface remembers of one finger, or of the mouse, between its events.</summary>
internal sealed class Finger(int id)
{
    public int Id => id;
    public Vector2 Position { get; set; }

    /// <summary>The object that was told that the finger is over it.</summary>
    public SceneObject? Over { get; set; }

    // The present press

    public bool Down { get; set; }

    /// <summary>Counts the presses, so that a late timer knows its own.</summary>
    public int Press { get; set; }
    public Vector2 PressPosition { get; set; }
    public SceneObject? PressHit { get; set; }
    public SceneObject? Pressed { get; set; }

    /// <summary>Who gets the click if the finger leaves over the same object.</summary>
    public SceneObject? Clicked { get; set; }

    /// <summary>What would get a click there, kept until the next press.</summary>
    public SceneObject? Meant { get; set; }

    /// <summary>The last press means a click, which has not come. It never does where what was pressed moves, goes or is disabled.</summary>
    public bool OwesClick { get; set; }

    /// <summary>It went further than a finger trembles.</summary>
    public bool Strayed { get; set; }
    public SceneObject? Dragged { get; set; }

    /// <summary>The press means something else.</summary>
    public void TakeBackClick()
    {
        Clicked = null;
        OwesClick = false;
    }
}
