namespace Engine;

/// <summary>One colour that covers a whole canvas.</summary>
/// <param name="Color">Of the graphic.</param>
/// <param name="Alpha">How far it has faded in.</param>
internal readonly record struct PlainFill(Color Color, float Alpha)
{
    public bool HidesAll => Color.A * Alpha >= 1;

    /// <summary>A page hides the world for as long as somebody reads. Black is only the pause between two scenes, and a veil lets it through.</summary>
    public bool IsPage => Color.A >= 1 && Color with { A = 1 } != Color.Black;
}
