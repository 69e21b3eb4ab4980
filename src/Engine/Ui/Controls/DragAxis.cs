namespace Engine;

/// <summary>Tells vertical from horizontal movements of a finger or the wheel.</summary>
internal static class DragAxis
{
    public static bool IsAlong(Vector2 delta, bool vertical) => vertical == MathF.Abs(delta.Y) > MathF.Abs(delta.X);
}
