namespace Engine;

/// <summary>One colour that covers a whole canvas.</summary>
/// <param name="Color">The graphic's own colour.</param>
/// <param name="Alpha">How far it has faded in.</param>
internal readonly record struct PlainFill(Color Color, float Alpha)
{
    public bool HidesAll => Color.A * Alpha >= 1;

    /// <summary>Whether it is the background of a page. Black only shows between two scenes, and the dimming behind dialogs is translucent.</summary>
    public bool IsPage => Color.A >= 1 && Color with { A = 1 } != Color.Black;
}
