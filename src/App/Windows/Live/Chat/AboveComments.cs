namespace Tesmira.Features;

/// <summary>On what a world shows below the upper edge, such as the score of a race: in a narrow window, comments begin below it.</summary>
public sealed class AboveComments : Component
{
    private const float Margin = 4;

    /// <summary>How far below the window's upper edge comments may begin, in its own units; 0 if nothing is shown.</summary>
    public static float FindTop(AnchoredRect window)
    {
        var edge = float.PositiveInfinity;
        foreach (var sign in App.Scene.GetAll<AboveComments>())
            edge = Math.Min(edge, sign.Owner.Rect.OnScreen().Y);
        return float.IsFinite(edge) ? window.Area.Max.Y - window.FromScreen(new(0, edge)).Y + Margin : 0;
    }
}
