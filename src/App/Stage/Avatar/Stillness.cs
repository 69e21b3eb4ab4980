namespace Tesmira.Features;

/// <summary>Tells for how long people, or the view of them, have been still. Who only sways is.</summary>
/// <param name="maxSway">How far each point may be from where it was when all came to rest.</param>
public sealed class Stillness(float maxSway)
{
    private IReadOnlyList<Vector3> _points = [];
    private double _since;

    /// <param name="points">Where all are now. None if nobody can be seen, which is no rest.</param>
    /// <returns>In seconds.</returns>
    public double Look(IReadOnlyList<Vector3> points)
    {
        if (points.Count > 0 && AreNear(points, _points, maxSway))
            return App.Time.Now - _since;
        _points = points;
        _since = App.Time.Now;
        return 0;
    }

    public static bool AreNear(IReadOnlyList<Vector3> points, IReadOnlyList<Vector3> others, float maxDistance) =>
        points.Count == others.Count && points.Zip(others).All(pair => Vector3.Distance(pair.First, pair.Second) < maxDistance);
}
