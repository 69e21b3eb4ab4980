namespace Engine;

/// <summary>Which way a finger or the wheel means.</summary>
internal static class DragAxis
{
    public static bool IsAlong(Vector2 delta, bool vertical) => vertical == MathF.Abs(delta.Y) > MathF.Abs(delta.X);
}
