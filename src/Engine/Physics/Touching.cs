namespace Engine;

/// <summary>Two shapes that touch; the first has the lower id, and the normal points from it to the second.</summary>
internal readonly record struct Touching(SolidShape First, SolidShape Second, Vector3 Point, Vector3 Normal, float Depth)
{
    public (int, int) Key => (First.Id, Second.Id);

    /// <summary>The deepest contact point of a pair counts. If two are equally deep, position and normal decide, not chance.</summary>
    public bool IsPreferredTo(in Touching other) => Rank().CompareTo(other.Rank()) > 0;

    private (float, float, float, float, float, float, float) Rank() => (Depth, Point.X, Point.Y, Point.Z, Normal.X, Normal.Y, Normal.Z);
}
