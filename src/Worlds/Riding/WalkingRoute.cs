namespace Tesmira.Worlds;

/// <summary>
/// Finds the way around what and who stands before a place, past plates and gates, and through the entrance of what surrounds it. It searches
/// from there back to the walker: whatever surrounds the place is soon searched through, while the walker may have a whole park around them.
/// </summary>
public sealed class WalkingRoute(WorldPlayer walker)
{
    /// <summary>Metres between the places that are tried. A wider grid would miss the gap between a tree and a hedge.</summary>
    private const float Grid = 0.2f;

    /// <summary>More would be felt as a pause. A tenth of it leads around most things, the most of it out of a hedge and across a park.</summary>
    private const int MaxPlaces = 8000;

    /// <summary>A metre through things, or over plates, counts as so many on free ground. So there is always a way, if only up to what bars it.</summary>
    private const float Detour = 20;

    /// <summary>The same for people. It is less, or a friend in a doorway would be worse than the wall beside it.</summary>
    private const float PersonDetour = 7;

    /// <summary>How much more the distance to the walker counts than the way so far, which leads there sooner by a way that is hardly longer.</summary>
    private const float Haste = 1.5f;

    /// <summary>Just outside the walker's own body, and never beyond a fence.</summary>
    private const float NearWalker = 0.45f;
    private const float BodyRadius = 0.27f;

    /// <summary>From the feet to the middle of what must not touch anything: just above a step, so that a low bench is in the way, too.</summary>
    private const float BodyHeight = 0.6f;

    private static readonly (int X, int Z)[] Directions = [(1, 0), (-1, 0), (0, 1), (0, -1), (1, 1), (1, -1), (-1, 1), (-1, -1)];

    private readonly FreePlaces _places = new();

    /// <summary>Nothing and nobody stands between the two, nor a plate or gate that isn't the goal.</summary>
    public bool IsStraight(Vector3 start, Vector3 goal) =>
        _places.IsOpen(start, goal, BodyRadius, BodyHeight) && !_places.CrossesPlate(start, goal) && !PassesThroughSomebody(start, goal);

    /// <summary>Returns the corners to walk to one after the other, up to the goal or to what bars the way to it. None if no way was found.</summary>
    public Stack<Vector3> Find(Vector3 start, Vector3 goal)
    {
        var people = FindPeople().ToArray();
        var tried = new HashSet<(int X, int Z)> { default };
        var open = new PriorityQueue<Step, float>([(new(default, goal, _places.FindRoom(goal, BodyRadius, BodyHeight) != null, 0, null), 0)]);
        while (tried.Count < MaxPlaces && open.TryDequeue(out var step, out _))
        {
            if (step.IsFree && Vector3.Distance(step.Place, start) < NearWalker)
                return FindCorners(step);
            foreach (var (x, z) in Directions)
            {
                var cell = (X: step.Cell.X + x, Z: step.Cell.Z + z);
                if (!tried.Add(cell))
                    continue;
                var place = new Vector3(goal.X + Grid * cell.X, step.Place.Y, goal.Z + Grid * cell.Z);
                var room = _places.FindRoom(place, BodyRadius, BodyHeight);
                // Beside a die or a table on which the place is, the walker's ground goes on.
                place = room ?? place with { Y = start.Y };
                var cost = room != null && !_places.IsOnPlate(place) ? 1 + PersonDetour * people.Sum(person => NearnessOf(person, place)) : Detour;
                var length = step.Length + Vector3.Distance(step.Place, place) * cost;
                open.Enqueue(new(cell, place, room != null, length, step), length + Haste * Vector3.Distance(place, start));
            }
        }
        return [];
    }

    /// <summary>Who walks will be elsewhere by then, and a seat is itself in the way.</summary>
    private IEnumerable<Vector3> FindPeople() =>
        App.Scene.GetAll<WorldPlayer>().Where(other => other != walker && other.StandsStill).Select(static other => other.Owner.Position);

    /// <summary>Whoever already stands close to somebody may leave, and the way may end there.</summary>
    private bool PassesThroughSomebody(Vector3 start, Vector3 goal)
    {
        var way = goal - start;
        return FindPeople()
            .Any(person =>
                Vector3.Dot(person - start, way) / way.LengthSquared() is > 0 and < 1 and var part && NearnessOf(person, start + part * way) > 0
            );
    }

    /// <summary>From 0 at the distance at which one passes to 1 inside them.</summary>
    private static float NearnessOf(Vector3 person, Vector3 place) => Math.Max(0, 1 - Vector3.Distance(person, place) / FreePlaces.Clearance);

    private Stack<Vector3> FindCorners(Step first)
    {
        var way = new List<Vector3>();
        for (var step = first; step is { IsFree: true }; step = step.Next)
            way.Add(step.Place);
        var corners = new Stack<Vector3>();
        var i = way.Count - 1;
        while (i > 0)
        {
            var corner = way[i];
            corners.Push(corner);
            i--;
            while (i > 0 && IsStraight(corner, way[i - 1]))
                i--;
        }
        return corners;
    }

    /// <param name="Next">On the way to the goal.</param>
    private sealed record Step((int X, int Z) Cell, Vector3 Place, bool IsFree, float Length, Step? Next);
}
