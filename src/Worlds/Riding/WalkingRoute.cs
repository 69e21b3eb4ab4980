namespace Tesmira.Worlds;

/// <summary>Finds the way around what stands before a place, and through the entrance of what surrounds it.</summary>
public sealed class WalkingRoute
{
    /// <summary>Metres between the places that are tried. A wider grid would miss the gap between a tree and a hedge.</summary>
    private const float Grid = 0.2f;

    /// <summary>Enough for half a park. More would be felt as a pause where no way leads to the goal.</summary>
    private const int MaxPlaces = 5000;

    /// <summary>From here one reaches the goal by walking straight on.</summary>
    private const float NearGoal = 0.7f;
    private const float BodyRadius = 0.27f;

    private static readonly (int X, int Z)[] Directions = [(1, 0), (-1, 0), (0, 1), (0, -1), (1, 1), (1, -1), (-1, 1), (-1, -1)];

    private readonly FreePlaces _places = new();

    /// <summary>Returns the corners to walk to one after the other, up to a place beside the goal. None if nothing nearer to it can be reached.</summary>
    public Stack<Vector3> Find(Vector3 start, Vector3 goal)
    {
        var begin = new Step(default, start, 0, null);
        var tried = new HashSet<(int X, int Z)> { default };
        var open = new PriorityQueue<Step, float>([(begin, 0)]);
        var nearest = begin;
        while (tried.Count < MaxPlaces && Vector3.Distance(nearest.Place, goal) > NearGoal && open.TryDequeue(out var step, out _))
        {
            if (Vector3.Distance(step.Place, goal) < Vector3.Distance(nearest.Place, goal))
                nearest = step;
            foreach (var (x, z) in Directions)
            {
                var cell = (X: step.Cell.X + x, Z: step.Cell.Z + z);
                if (
                    !tried.Add(cell)
                    || _places.FindRoom(new(start.X + Grid * cell.X, step.Place.Y, start.Z + Grid * cell.Z), BodyRadius) is not { } place
                )
                    continue;
                var length = step.Length + Vector3.Distance(step.Place, place);
                open.Enqueue(new(cell, place, length, step), length + Vector3.Distance(place, goal));
            }
        }
        return FindCorners(nearest);
    }

    private Stack<Vector3> FindCorners(Step last)
    {
        var corners = new Stack<Vector3>();
        for (var corner = last; corner.From is { } before; corner = before)
        {
            corners.Push(corner.Place);
            while (before.From is { } earlier && _places.IsOpen(corner.Place, earlier.Place, BodyRadius))
                before = earlier;
        }
        return corners;
    }

    private sealed record Step((int X, int Z) Cell, Vector3 Place, float Length, Step? From);
}
