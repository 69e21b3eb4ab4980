namespace Engine;

/// <summary>What the mouse pointer looks like. It tells what a press would do.</summary>
public enum PointerShape
{
    Arrow,

    /// <summary>Can be pressed.</summary>
    Hand,

    /// <summary>Can be typed into.</summary>
    Text,

    /// <summary>Can be dragged to another place.</summary>
    Move,

    /// <summary>That of what lies behind the element, which gets the press by <see cref="Ui.PassOn"/>.</summary>
    Behind,
}
