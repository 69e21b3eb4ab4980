namespace Tesmira.Features;

/// <summary>
/// Where a stand is in a room or another world: behind the owner and those beside them, with its name whole in the owner's picture, beside or over heads.
/// </summary>
public sealed class PlacesBehindPeople(MainCameraService cameras, PeopleAroundOwner people)
{
    /// <summary>Of each stand, up to the upper edge of its name.</summary>
    public const float Height = HeightOfName + HalfHeight;

    /// <summary>Where the name is above the lower end of a stand, half as wide as its board, and half as high.</summary>
    private const float HeightOfName = 0.77f;
    private const float HalfWidth = 0.2f;
    private const float HalfHeight = 0.09f;
    private const float HalfDepth = 0.06f;

    /// <summary>From the middle of the name down to where the flowers end.</summary>
    private const float HeightOfFlowers = 0.55f;

    /// <summary>From the joint of a head to the edge of its hair, and down to the chin.</summary>
    private const float HalfHead = 0.23f;
    private const float BelowHead = 0.1f;

    /// <summary>Half as wide as a person whose arms hang down.</summary>
    private const float HalfBody = 0.27f;

    /// <summary>From the middle of a person. Flowers that are nearer are in them.</summary>
    private const float RadiusOfBody = 0.25f;

    /// <summary>What the title and the buttons take at the upper edge, and the stick with what is above it at the lower one: parts of the picture's height.</summary>
    private const float HeightOfTitle = 0.19f;
    private const float HeightOfStick = 0.35f;

    /// <summary>Guests see the same place from a little farther aside: a part of the picture's width that stays free there.</summary>
    private const float Margin = 0.03f;

    /// <summary>So much more room than its own, in metres, does a stand have where there is some: people sway.</summary>
    private const float RoomToSway = 0.08f;

    /// <summary>Whose head has moved farther has not only swayed.</summary>
    private const float MaxSway = 0.15f;

    /// <summary>Who is farther behind a stand has room to be seen beside it.</summary>
    private const float RightBehind = 1;

    /// <summary>
    /// From the hindmost head to the stand. Where a plant, for example, would hide the name, or a film leaves little room, others will do. The last is behind
    /// a bed on whose edge people sit.
    /// </summary>
    private static readonly float[] Depths = [0.3f, 0.1f, 1, 1.5f];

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

    /// <summary>On the floor, from the middle of one stand to the next.</summary>
    private const float DistanceInRow = 0.45f;

    /// <summary>How much lower a place has to be to be better than one that is nearer to the middle: a part of the distance.</summary>
    private const float Aside = 1.2f;

    /// <summary>Legs are at most so much longer than usual. Who rides may be high above the ground.</summary>
    private const float MaxDepth = 3;

    /// <summary>What is nearer to the camera than this, and than this part of the way to the nearest person, is in the way.</summary>
    private const float Foreground = 3;
    private const float BeforePeople = 0.85f;

    /// <summary>The same while nobody is in the picture.</summary>
    private const float ForegroundAlone = 1.5f;

    /// <summary>So far may the owner go without the stands. They don't run after every few steps.</summary>
    private const float MaxDistanceOfOwner = 2.5f;

    /// <summary>Whoever sits down or gets up moves their head at least so far down or up.</summary>
    private const float HeightOfSitting = 0.2f;

    private const uint Ground = 1u << LayerValue.MultiGameLayer | 1u << LayerValue.WorldStageLayer;

    /// <summary>Wider things are ground.</summary>
    private const float MaxFurnitureWidth = 4;

    /// <summary>Nothing stands on beds and tables. On a rug it may, and what is as high as the back of a sofa hides where legs end.</summary>
    private const float MaxHeightOfRug = 0.1f;
    private const float MaxHeightOfTable = 0.8f;

    /// <summary>A box around furniture reaches so much farther back than what is seen.</summary>
    private const float EdgeOfBox = 0.1f;

    /// <summary>Legs in the back of a sofa, which hides them, are out of it so much farther back. Legs in its seat are not.</summary>
    private const float DepthOfBack = 0.3f;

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

    /// <summary>The best first.</summary>
    private static readonly Clearance[] Clearances = [new(RoomToSway, HeightOfFlowers), new(RoomToSway, HalfHeight), new(-RoomToSway, -HalfHeight)];

    /// <summary>Around flowers and name, which face the camera. They are flat: between a sofa and the wall behind it is room for them.</summary>
    private static readonly Vector3[] Surface =
    [
        .. from height in (float[])[-0.5f, 0, 0.5f]
        from step in Enumerable.Range(0, 16)
        let angle = step * MathF.PI / 8
        select new Vector3(HalfWidth * MathF.Sin(angle), height * (HeightOfFlowers + HalfHeight), HalfDepth * MathF.Cos(angle)),
    ];

    private readonly List<MeshRenderer> _found = [];

    /// <summary>How far the ground is below the lower end of a stand of the usual height.</summary>
    public static float DepthBelow(Vector3 stand)
    {
        var flowers = stand + (HeightOfName - HeightOfFlowers) * Vector3.UnitY;
        Span<RayHit> hits = [default, default, default, default];
        // The box around a lamp, for example, is also where nothing is.
        foreach (var hit in hits[..App.Physics.CastAll(new Ray(flowers, -Vector3.UnitY), hits, MaxDepth, Ground)])
            if (hit.Distance > 0 && IsGround(hit.Collider))
                return stand.Y - hit.Point.Y;
        return 0;
    }

    /// <summary>The direction from there to the camera, level.</summary>
    public Quaternion TurnToCamera(Vector3 place)
    {
        var toCamera = cameras.GetMainCamera() is { } camera ? camera.Owner.Position - place : Vector3.UnitZ;
        return Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.Atan2(toCamera.X, toCamera.Z));
    }

    /// <summary>Whether it would stand large in this device's picture, nearer than anybody in it. The owner, for whom it is behind people, may look from elsewhere.</summary>
    /// <param name="wasSoBefore">Then it takes a little more distance to end, or it would flicker while people sway.</param>
    public bool IsBeforeCamera(Vector3 stand, bool wasSoBefore)
    {
        // In first person it may be as near as everything else.
        if (cameras.GetMainCamera() is not { } camera || people.All.Any(static person => !person.Loader.IsVisible))
            return false;
        var distance = camera.ToScreen(stand + HeightOfName * Vector3.UnitY).Z / (wasSoBefore ? 1.1f : 1);
        if (distance > Foreground)
            return false;
        var heads = people.All.Select(person => camera.ToScreen(HeadOf(person))).Where(camera.IsInPicture).ToList();
        return heads.Count == 0 ? distance < ForegroundAlone : heads.TrueForAll(head => distance < BeforePeople * head.Z);
    }

    /// <summary>Where the heads of all are, the owner's first.</summary>
    /// <param name="were">Where they were. Who has only swayed since is still there, or else many small steps would never count as a way.</param>
    public IReadOnlyList<Vector3> FindHeads(IReadOnlyCollection<Vector3> were) =>
        [
            .. from person in people.All.OrderByDescending(person => person == people.Owner)
            let head = HeadOf(person)
            select were.Where(other => Vector3.Distance(other, head) <= MaxSway).Append(head).First(),
        ];

    /// <summary>
    /// Whether a stand is in nobody's way. Like a real thing it then stays where it is, however the view turns: until the owner has gone elsewhere, or has
    /// sat down or got up and no longer sees it whole, or somebody has come to its place or right behind it.
    /// </summary>
    /// <param name="ownerWas">The owner's head when the stand came.</param>
    /// <param name="headsWere">Those of all when it was last in nobody's way.</param>
    public bool CanStay(Vector3 stand, Vector3 ownerWas, IReadOnlyCollection<Vector3> headsWere)
    {
        if (cameras.GetMainCamera() is not { } camera || people.Owner is not { } owner)
            return true;
        var moved = people.All.Where(person => headsWere.All(head => Vector3.Distance(head, HeadOf(person)) > MaxSway)).ToList();
        return Vector3.Distance(HeadOf(owner), ownerWas) < MaxDistanceOfOwner
            && (Math.Abs(HeadOf(owner).Y - ownerWas.Y) < HeightOfSitting || IsNameInPicture(stand, camera))
            && !moved.Exists(person => IsIn(person, MiddleOf(stand)) || Hides(stand, person, camera));
    }

    /// <summary>Whether its flowers are, or its legs are on a bed, for example. Behind the back of a sofa nobody sees legs.</summary>
    public bool IsInSomething(Vector3 stand)
    {
        var toCamera = Vector3.Transform(Vector3.UnitZ, TurnToCamera(stand));
        return IsOnFurniture(stand - EdgeOfBox * toCamera)
            || (AreLegsInFurniture(stand) && AreLegsInFurniture(stand - DepthOfBack * toCamera))
            || AreFlowersInSomething(stand);
    }

    /// <param name="taken">Where other stands are.</param>
    /// <returns>The lower end of a stand of the usual height, in the scene. Null only while the owner has not come.</returns>
    public Vector3? Find(IReadOnlyCollection<Vector3> taken)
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
        var places = Depths.SelectMany(depth => Places.Zip(ways, (step, way) => PutBehind(step, Math.Min(depth, way.Value))));
        var besideOthers = places.Where(place => taken.All(other => LevelDistance(place, other) > DistanceInRow)).Cast<Vector3?>();
        var inNarrowWindows = places.Where(place => Math.Abs(Vector3.Dot(place - middle, right)) < MaxAsideWhenNarrow);
        return FindFree(inNarrowWindows, taken, camera)
            ?? FindFree(places, taken, camera)
            // Where the picture has no room, it is seen by whoever turns the view.
            ?? besideOthers.FirstOrDefault(place => !IsInSomething(place!.Value))
            // Rather on a bed than in it.
            ?? besideOthers.FirstOrDefault(place => !AreFlowersInSomething(place!.Value))
            ?? places.First();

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
    }

    private static bool IsGround(Collider collider) =>
        collider.Owner.Layer == LayerValue.WorldStageLayer || Math.Max(collider.Bounds.Size.X, collider.Bounds.Size.Z) > MaxFurnitureWidth;

    /// <summary>Whether flowers would reach into a wall on that side.</summary>
    private static bool ReachIntoWall(Vector3 flowers, Vector3 side) =>
        App.Physics.Cast(new Ray(flowers, side), out _, HalfWidth, 1u << LayerValue.WorldStageLayer);

    private static bool IsOnFurniture(Vector3 stand)
    {
        Span<RayHit> hits = [default, default, default, default];
        var furniture = float.PositiveInfinity;
        foreach (var hit in hits[..App.Physics.CastAll(new Ray(stand + Height * Vector3.UnitY, -Vector3.UnitY), hits, MaxDepth, Ground)])
        {
            if (IsGround(hit.Collider))
                return furniture - hit.Point.Y is > MaxHeightOfRug and < MaxHeightOfTable;
            furniture = hit.Point.Y;
        }
        return false;
    }

    private static bool Hides(Vector3 stand, AvatarModerator person, Camera camera)
    {
        var flowers = AreaOf(stand, HeightOfFlowers, 0, camera);
        var distance = camera.ToScreen(stand).Z;
        return person.Loader.IsVisible
            && AreasOf(person, camera).Any(part => part.Distance - distance is > 0 and < RightBehind && part.Area.Overlaps(flowers));
    }

    private static bool IsNameInPicture(Vector3 stand, Camera camera)
    {
        var size = camera.PixelSize;
        var picture = new Rect(Margin * size.X, HeightOfStick * size.Y, (1 - 2 * Margin) * size.X, (1 - HeightOfTitle - HeightOfStick) * size.Y);
        var name = AreaOf(stand, HalfHeight, 0, camera);
        return picture.Contains(name.Min) && picture.Contains(name.Max) && camera.ToScreen(stand).Z > 0;
    }

    /// <summary>Where the name is in the picture, and the flowers are before no film and no other stand.</summary>
    private static IEnumerable<Vector3> FindInSight(IEnumerable<Vector3> places, IEnumerable<Vector3> taken, Camera camera)
    {
        var hidden = taken.Select(other => AreaOf(other, HeightOfFlowers, 0, camera)).Concat(FilmsOnScreen.Find(camera)).ToList();
        return places.Where(IsInSight);

        bool IsInSight(Vector3 stand)
        {
            if (!IsNameInPicture(stand, camera))
                return false;
            var flowers = AreaOf(stand, HeightOfFlowers, 0, camera);
            return !hidden.Exists(other => other.Overlaps(flowers));
        }
    }

    /// <returns>Of the places with the best clearance, the first.</returns>
    private Vector3? FindFree(IEnumerable<Vector3> places, IEnumerable<Vector3> taken, Camera camera)
    {
        // Nobody sees themselves in first person.
        var bodies = people.All.Where(static person => person.Loader.IsVisible).SelectMany(person => AreasOf(person, camera)).ToList();
        Vector3? best = null;
        var better = Clearances.Length;
        foreach (var place in FindInSight(places, taken, camera))
        {
            var found = Array.FindIndex(Clearances, 0, better, clearance => IsFree(place, clearance));
            if (found < 0)
                continue;
            best = place;
            better = found;
            if (better == 0)
                break;
        }
        return best;

        bool IsFree(Vector3 stand, Clearance clearance)
        {
            var distance = camera.ToScreen(stand).Z;
            var whole = AreaOf(stand, HeightOfName, clearance.Aside, camera);
            var roomy = AreaOf(stand, Math.Max(clearance.Below, HalfHeight), clearance.Aside, camera);
            return !bodies.Exists(body => body.Area.Overlaps(body.Distance > distance ? whole : roomy))
                && !IsCovered(stand, clearance.Below, camera)
                && !IsInSomething(stand);
        }
    }

    private static float LevelDistance(Vector3 one, Vector3 other) => ((one - other) with { Y = 0 }).Length();

    private static IEnumerable<float> Steps(float first, float last) =>
        Enumerable.Range(0, 1 + (int)MathF.Round((last - first) / Step)).Select(index => first + index * Step);

    private static IEnumerable<(Rect Area, float Distance)> AreasOf(AvatarModerator person, Camera camera)
    {
        var head = HeadOf(person);
        var distance = camera.ToScreen(head).Z;
        if (distance <= 0)
            yield break;
        var chin = head - BelowHead * Vector3.UnitY;
        var top = person.CharacterView.GetTopOfHeadwear() ?? head.Y + HalfHead;
        yield return (AreaOf(chin, head with { Y = top }, HalfHead, camera), distance);
        yield return (AreaOf(PeopleAroundOwner.FeetOf(person) with { X = head.X, Z = head.Z }, chin, HalfBody, camera), distance);
    }

    /// <param name="below">How far below the middle of the name it ends.</param>
    private static Rect AreaOf(Vector3 stand, float below, float spare, Camera camera)
    {
        var name = stand + HeightOfName * Vector3.UnitY;
        return AreaOf(name - below * Vector3.UnitY, name + HalfHeight * Vector3.UnitY, HalfWidth + spare, camera);
    }

    private static Rect AreaOf(Vector3 bottom, Vector3 top, float halfWidth, Camera camera)
    {
        var side = halfWidth * camera.Owner.Right;
        var left = camera.ToScreen(bottom - side);
        var right = camera.ToScreen(bottom + side);
        return new Rect(left.X, left.Y, right.X - left.X, camera.ToScreen(top).Y - left.Y);
    }

    /// <summary>Whether furniture hides a part of the stand, if only a leaf. Looks at what is drawn, since a headboard, for example, has no collider.</summary>
    private bool IsCovered(Vector3 stand, float seen, Camera camera)
    {
        var top = stand + Height * Vector3.UnitY;
        var side = HalfWidth * camera.Owner.Right;
        var points = Array.ConvertAll(Points, point => top + point.X * side - point.Y * (HalfHeight + seen) * Vector3.UnitY);
        return IsFurnitureBetween(camera.Owner.Position, points);
    }

    /// <summary>Of flowers and name.</summary>
    private static Vector3 MiddleOf(Vector3 stand) => stand + (HeightOfName + (HalfHeight - HeightOfFlowers) / 2) * Vector3.UnitY;

    /// <summary>Whether they are in furniture, a wall or somebody.</summary>
    private bool AreFlowersInSomething(Vector3 stand)
    {
        var middle = MiddleOf(stand);
        var turn = TurnToCamera(stand);
        var right = Vector3.Transform(Vector3.UnitX, turn);
        return people.All.Any(person => IsIn(person, middle))
            || ReachIntoWall(middle, right)
            || ReachIntoWall(middle, -right)
            || IsFurnitureBetween(middle, Array.ConvertAll(Surface, point => middle + Vector3.Transform(point, turn)));
    }

    /// <summary>Looks at what is drawn: the box around a sofa is as high above its seat as above its back.</summary>
    private bool AreLegsInFurniture(Vector3 stand)
    {
        var end = stand + (MaxHeightOfRug - DepthBelow(stand)) * Vector3.UnitY;
        var side = Vector3.Transform(HalfWidth / 2 * Vector3.UnitX, TurnToCamera(stand));
        return IsFurnitureBetween(stand + (HeightOfName - HeightOfFlowers) * Vector3.UnitY, [end - side, end + side]);
    }

    private bool IsFurnitureBetween(Vector3 eye, Vector3[] points)
    {
        _found.Clear();
        App.Graphics.FindBetween(eye, points, 1, 1u << LayerValue.MultiGameLayer, MaxFurnitureWidth, _found);
        return _found.Count > 0;
    }

    /// <summary>From the feet, which are before somebody who sits, to the head.</summary>
    private static bool IsIn(AvatarModerator person, Vector3 flowers)
    {
        var head = HeadOf(person);
        var feet = PeopleAroundOwner.FeetOf(person);
        var toFeet = (feet - head) with { Y = 0 };
        var part = Math.Clamp(Vector3.Dot(flowers - head, toFeet) / Math.Max(toFeet.LengthSquared(), float.Epsilon), 0, 1);
        return LevelDistance(flowers, head + part * toFeet) < RadiusOfBody && flowers.Y - HeightOfFlowers / 2 < head.Y + HalfHead;
    }

    private static Vector3 HeadOf(AvatarModerator person) => person.CharacterView.GetTransform(Bone.Head)?.Position ?? person.Owner.Position;

    /// <param name="Aside">How much more room than its own a name has on each side.</param>
    /// <param name="Below">How far below the middle of the name neither people nor furniture hide the stand. For people it is at least the name.</param>
    private readonly record struct Clearance(float Aside, float Below);
}
