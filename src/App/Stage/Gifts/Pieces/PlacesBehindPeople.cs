using static Tesmira.Features.PeopleAroundOwner;
using static Tesmira.Features.StandAmongPeople;
using static Tesmira.Features.StandSurroundings;

namespace Tesmira.Features;

/// <summary>
/// Where a stand is in a room or another world: behind the owner and those beside them, with its name whole in the owner's picture, beside or over heads,
/// and as many of its flowers as can be.
/// </summary>
public sealed class PlacesBehindPeople(
    MainCameraService cameras,
    PeopleAroundOwner people,
    StandAmongPeople standAmongPeople,
    StandSurroundings surroundings
)
{
    /// <summary>
    /// From the hindmost head to the stand. Where a plant, for example, would hide the name, or a film leaves little room, others will do. The last is behind
    /// a bed on whose edge people sit.
    /// </summary>
    private static readonly float[] Depths = [0.3f, 0.1f, 1, 1.5f];

    /// <summary>Where furniture leaves no floor behind people, as a sofa at a wall, a stand is beside it.</summary>
    private static readonly float[] DepthsBeside = [-0.3f, -0.45f];

    /// <summary>From the lowest stand to a wall.</summary>
    private const float DistanceToWall = 0.2f;

    /// <summary>Higher stands are farther back, by this part of their height. So no flowers hide another's name.</summary>
    private const float Slope = 0.1f;

    /// <summary>How far the name may be from the middle of the people, and above that of a stand on their floor.</summary>
    private const float MaxAside = 1.4f;
    private const float MaxAbove = 0.7f;
    private const float Step = 0.05f;

    /// <summary>So far aside, people in narrow windows still see it, too.</summary>
    private const float MaxAsideWhenNarrow = 0.8f;

    /// <summary>So much more do they see on each side for every metre farther back.</summary>
    private const float AsideFartherBack = 0.25f;

    /// <summary>On the floor, from the middle of one stand to the next.</summary>
    private const float DistanceInRow = 0.45f;

    /// <summary>So far apart that people walk through between two of them.</summary>
    private const float DistanceToPass = 0.75f;

    /// <summary>So far aside, the legs of one are beside the flowers of the other.</summary>
    private const float WidthOfColumn = 0.35f;

    /// <summary>How much lower a place has to be to be better than one that is nearer to the middle: a part of the distance.</summary>
    private const float Aside = 1.2f;

    /// <summary>From the middle of the name down to where one still sees the heart among the flowers.</summary>
    private const float HeightOfHeart = 0.4f;

    /// <summary>From the middle to both sides, and from the upper edge of the name down.</summary>
    private static readonly Vector2[] Points =
    [
        .. from down in (float[])[0, 0.5f, 1] from side in (float[])[-1, -0.5f, 0, 0.5f, 1] select new Vector2(side, down),
    ];

    /// <summary>Across the picture and up from the lowest place, the best first.</summary>
    private static readonly Vector2[] Places =
    [
        .. from aside in Steps(-MaxAside, MaxAside)
        from above in Steps(0, MaxAbove)
        orderby above + Aside * Math.Abs(aside)
        select new Vector2(aside, above),
    ];

    /// <summary>The best first: one sees all of the stand, or most of it.</summary>
    private static readonly Clearance[] WithFlowers =
    [
        new(RoomToSway, HeightOfFlowers),
        new(-RoomToSway, HeightOfFlowers),
        new(-RoomToSway, HeightOfHeart),
    ];

    /// <summary>Where there is no such place, one sees at least the name.</summary>
    private static readonly Clearance[] WithName = [new(RoomToSway, HalfHeight), new(-RoomToSway, -HalfHeight)];

    private int _searchedAt = -1;

    /// <summary>As <see cref="Find"/>, for one stand a frame: a search takes time. Null for all others.</summary>
    public Vector3? FindInTurn(IReadOnlyCollection<Vector3> taken, Vector3? former)
    {
        if (_searchedAt == App.Time.FrameCount)
            return null;
        _searchedAt = App.Time.FrameCount;
        return Find(taken, former);
    }

    /// <param name="taken">Where other stands are.</param>
    /// <param name="former">Where it is. It stays there if it is seen, or would be seen nowhere else.</param>
    /// <returns>The lower end of a stand of the usual height, in the scene. Null only while the owner has not come.</returns>
    public Vector3? Find(IReadOnlyCollection<Vector3> taken, Vector3? former = null)
    {
        if (cameras.GetMainCamera() is not { } camera || people.Owner is not { } owner)
            return null;
        var heads = people.All.Select(HeadOf).Where(head => Vector3.Distance(head, HeadOf(owner)) < PeopleAroundOwner.MaxDistance).ToList();
        var middle = heads.Aggregate(Vector3.Add) / heads.Count;
        // Not from the camera to the people: for whoever looks with their own eyes, these may be behind it.
        var back = Vector3.Normalize(camera.Owner.Forward with { Y = 0 });
        var right = new Vector3(-back.Z, 0, back.X);
        var behind = (middle + heads.Max(head => Vector3.Dot(head - middle, back)) * back) with { Y = PeopleAroundOwner.FeetOf(owner).Y };
        // To look for walls takes time: it is done once for all depths, and no more after the first free place.
        Lazy<float>[] ways = Array.ConvertAll(Places, step => new Lazy<float>(() => FindWayBack(step)));
        var places = FindAt(Depths);
        // Nobody sees themselves in first person.
        var bodies = people.All.Where(static person => person.Loader.IsVisible).SelectMany(person => AreasOf(person, camera)).ToList();
        var besideOthers = places
            .Where(place => taken.All(other => ((place - other) with { Y = 0 }).Length() > DistanceInRow) && !Hides(place, bodies, camera))
            .Cast<Vector3?>();
        // Each of the searches below comes to most places again.
        var isInSight = Once<Vector3>(IsInSight(taken, camera));
        var isBeforeFace = Once<Vector3>(standAmongPeople.IsBeforeFace);
        var areFlowersInSomething = Once<Vector3>(surroundings.AreFlowersInSomething);
        var isBeforeSeat = Once<Vector3>(surroundings.IsBeforeSeat);
        var isInSomething = Once<Vector3>(place => surroundings.HasNoGround(place) || areFlowersInSomething(place));
        var areLegsInFurniture = Once<Vector3>(surroundings.AreLegsInFurniture);
        var isCovered = Once<(Vector3 Stand, float Below)>(place => IsCovered(place.Stand, place.Below, camera));
        var isFree = Once<(Vector3 Stand, Clearance Clearance)>(place => IsFree(place.Stand, place.Clearance));
        if (
            former is { } now
            && isInSight(now)
            && !isBeforeFace(now)
            && !standAmongPeople.IsBeforeCamera(now, wasSoBefore: true)
            && isFree((now, WithFlowers[^1]))
        )
            return now;
        var inSight = places.Where(isInSight);
        var free = inSight.Where(place => !isBeforeFace(place));
        var besideFurniture = FindAt(DepthsBeside).Where(place => isInSight(place) && !isBeforeFace(place) && !isBeforeSeat(place));
        return FindOutOfWay()
            ?? FindWithFlowers(MaxAsideWhenNarrow)
            ?? FindWithFlowers(MaxAside)
            ?? FindClearest(free, WithName)
            ?? FindClearest(inSight, [.. WithFlowers, .. WithName])
            // Where the picture has no room, it is seen by whoever turns the view.
            ?? former
            ?? besideOthers.FirstOrDefault(place => !isInSomething(place!.Value))
            // Rather on a bed than in it.
            ?? besideOthers.FirstOrDefault(place => !areFlowersInSomething(place!.Value))
            // Rather before another stand than in furniture.
            ?? places.Cast<Vector3?>().FirstOrDefault(place => !isInSomething(place!.Value))
            ?? places.FirstOrDefault(behind);

        Vector3 PutBehind(Vector2 step, float depth) => behind + step.X * right + step.Y * Vector3.UnitY + (depth + Slope * step.Y) * back;

        float FindWayBack(Vector2 step)
        {
            var name = behind + step.X * right + (step.Y + HeightOfName) * Vector3.UnitY;
            var way = Depths.Max();
            // The wall may be at an angle to the picture.
            foreach (var edge in (Vector3[])[name - HalfWidth * right, name + HalfWidth * right])
                if (App.Physics.Cast(new Ray(edge, back), out var wall, way + DistanceToWall, 1u << LayerValue.WorldStageLayer))
                    way = Vector3.Distance(edge, wall.Point) - DistanceToWall;
            return way;
        }

        IEnumerable<Vector3> FindAt(float[] depths) =>
            depths
                .SelectMany(depth => Places.Zip(ways, (step, way) => PutBehind(step, Math.Min(depth, way.Value))))
                .Where(place => IsWith(owner, place));

        // At last behind the back of a sofa at a wall.
        Vector3? FindWithFlowers(float maxAside)
        {
            var near = free.Where(place => IsNear(place, maxAside));
            var onFloor = near.Where(IsOnFloor);
            var beside = besideFurniture.Where(place => IsNear(place, maxAside)).Where(IsOnFloor);
            // One that looks over another seems to stand in it.
            return FindClearest(onFloor.Where(IsInOwnColumn), WithFlowers)
                ?? FindClearest(beside.Where(IsInOwnColumn), WithFlowers)
                ?? FindClearest(onFloor, WithFlowers)
                ?? FindClearest(beside, WithFlowers)
                ?? FindClearest(near, WithFlowers);
        }

        // Stands stay when people walk on and sit down, so they leave ways and seats free, as long as each is seen whole.
        Vector3? FindOutOfWay() =>
            FindClearest(
                free.Where(place =>
                    IsNear(place, MaxAsideWhenNarrow + AsideFartherBack * Vector3.Dot(place - behind, back))
                    && CanPass(place)
                    && IsInOwnColumn(place)
                    && IsOnFloor(place)
                    && !isBeforeSeat(place)
                ),
                WithFlowers[..1]
            );

        bool CanPass(Vector3 place) => taken.All(other => ((place - other) with { Y = 0 }).Length() > DistanceToPass);

        bool IsNear(Vector3 place, float maxAside) => Math.Abs(Vector3.Dot(place - middle, right)) <= maxAside;

        bool IsOnFloor(Vector3 place) => !areLegsInFurniture(place);

        bool IsInOwnColumn(Vector3 place) => taken.All(other => Math.Abs(Vector3.Dot(place - other, right)) > WidthOfColumn);

        // Of the places with the best clearance, the first.
        Vector3? FindClearest(IEnumerable<Vector3> places, Clearance[] clearances)
        {
            Vector3? best = null;
            var better = clearances.Length;
            foreach (var place in places)
            {
                var found = Array.FindIndex(clearances, 0, better, clearance => isFree((place, clearance)));
                if (found < 0)
                    continue;
                best = place;
                better = found;
                if (better == 0)
                    break;
            }
            return best;
        }

        bool IsFree(Vector3 stand, Clearance clearance)
        {
            var distance = camera.ToScreen(stand).Z;
            var whole = AreaOf(stand, HeightOfName, Math.Max(clearance.Aside, 0), camera);
            var roomy = AreaOf(stand, Math.Max(clearance.Below, HalfHeight), clearance.Aside, camera);
            return !bodies.Exists(body => body.Area.Overlaps(body.Distance > distance ? whole : roomy))
                && !isCovered((stand, clearance.Below))
                && !isInSomething(stand);
        }
    }

    /// <summary>The same test, which remembers what it has found.</summary>
    private static Func<T, bool> Once<T>(Func<T, bool> test)
        where T : notnull
    {
        var known = new Dictionary<T, bool>();
        return place => known.TryGetValue(place, out var result) ? result : known[place] = test(place);
    }

    /// <summary>Whether the name is in the picture, and the flowers are before no film and no other stand.</summary>
    private static Func<Vector3, bool> IsInSight(IEnumerable<Vector3> taken, Camera camera)
    {
        var hidden = taken.Select(other => AreaOf(other, HeightOfFlowers, 0, camera)).Concat(FilmsOnScreen.Find(camera)).ToList();
        return stand =>
        {
            if (!IsNameInPicture(stand, camera))
                return false;
            var flowers = AreaOf(stand, HeightOfFlowers, 0, camera);
            return !hidden.Exists(other => other.Overlaps(flowers));
        };
    }

    private static IEnumerable<float> Steps(float first, float last) =>
        Enumerable.Range(0, 1 + (int)MathF.Round((last - first) / Step)).Select(index => first + index * Step);

    /// <summary>Whether furniture hides a part of the stand, if only a leaf. Looks at what is drawn, since a headboard, for example, has no collider.</summary>
    private bool IsCovered(Vector3 stand, float seen, Camera camera)
    {
        var top = stand + Height * Vector3.UnitY;
        var side = HalfWidth * camera.Owner.Right;
        var points = Array.ConvertAll(Points, point => top + point.X * side - point.Y * (HalfHeight + seen) * Vector3.UnitY);
        return surroundings.IsFurnitureBetween(camera.Owner.Position, points);
    }

    /// <param name="Aside">How much more room than its own a name has on each side.</param>
    /// <param name="Below">How far below the middle of the name neither people nor furniture hide the stand. For people it is at least the name.</param>
    private readonly record struct Clearance(float Aside, float Below);
}
