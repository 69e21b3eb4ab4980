namespace Tesmira.Core;

/// <summary>Says whether two things on the screen are in each other's way.</summary>
public static class FreePlace
{
    /// <param name="margin">Two boxes that are nearer than this overlap, too.</param>
    public static bool Overlap(in Rect one, in Rect other, float margin = 0) =>
        one.X - margin < other.Max.X && other.X - margin < one.Max.X && one.Y - margin < other.Max.Y && other.Y - margin < one.Max.Y;
}
