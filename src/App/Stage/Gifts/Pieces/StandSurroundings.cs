namespace Tesmira.Features;

/// <summary>
/// What is around a stand in a room or another world: the picture, people, furniture and the ground. It tells whether the stand may stay where it is.
/// </summary>
public sealed class StandSurroundings(MainCameraService cameras, PeopleAroundOwner people, RoomService roomService)
{
    /// <summary>Of each stand, up to the upper edge of its name.</summary>
    public const float Height = HeightOfName + HalfHeight;

    /// <summary>Where the name is above the lower end of a stand, half as wide as its board, and half as high.</summary>
    public const float HeightOfName = 0.77f;
    public const float HalfWidth = 0.2f;
    public const float HalfHeight = 0.09f;
    private const float HalfDepth = 0.06f;

    /// <summary>From the middle of the name down to where the flowers end.</summary>
    public const float HeightOfFlowers = 0.55f;

    /// <summary>Down to where one still sees the heart among them.</summary>
    public const float HeightOfHeart = 0.4f;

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
    public const float RoomToSway = 0.08f;

    /// <summary>Whose head has moved farther has not only swayed.</summary>
    private const float MaxSway = 0.15f;

    /// <summary>Legs are at most so much longer than usual. Who rides may be high above the ground.</summary>
    private const float MaxDepth = 3;

    /// <summary>What is nearer to the camera than this, and than this part of the way to the nearest person, is in the way.</summary>
    private const float Foreground = 3;
    private const float BeforePeople = 0.85f;

    /// <summary>The same while nobody is in the picture.</summary>
    private const float ForegroundAlone = 1.5f;

    /// <summary>So far may the owner be from a stand: it doesn't run after every few steps. Who is farther behind it is small, and seen beside it.</summary>
    private const float MaxDistance = 2.5f;

    /// <summary>Cameras that show several people see a face from up to so far aside: a part of the distance.</summary>
    private const float SideView = 0.3f;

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

    public static bool IsWith(AvatarModerator owner, Vector3 stand) => Vector3.Distance(HeadOf(owner), MiddleOf(stand)) < MaxDistance;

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
    /// <param name="headsWere">Where the heads of all were when it was last in nobody's way, the owner's first. Empty if it has just come.</param>
    public bool CanStay(Vector3 stand, IReadOnlyList<Vector3> headsWere)
    {
        if (cameras.GetMainCamera() is not { } camera || people.Owner is not { } owner)
            return true;
        var moved = people.All.Where(person => headsWere.All(head => Vector3.Distance(head, HeadOf(person)) > MaxSway)).ToList();
        return IsWith(owner, stand)
            && ((headsWere is [var ownerWas, ..] && Math.Abs(HeadOf(owner).Y - ownerWas.Y) < HeightOfSitting) || IsNameSeen(stand, camera))
            && !moved.Exists(person =>
                IsIn(person, MiddleOf(stand))
                || (person.Loader.IsVisible && Hides(stand, AreasOf(person, camera), camera))
                || IsBeforeFace(stand, person)
            );
    }

    public bool IsInSomething(Vector3 stand) => AreLegsInSomething(stand) || AreFlowersInSomething(stand);

    /// <summary>Whether they are, or stand on a bed, for example. Behind the back of a sofa nobody sees legs.</summary>
    public bool AreLegsInSomething(Vector3 stand)
    {
        var toCamera = Vector3.Transform(Vector3.UnitZ, TurnToCamera(stand));
        return IsOnFurniture(stand - EdgeOfBox * toCamera) || (AreLegsInFurniture(stand) && AreLegsInFurniture(stand - DepthOfBack * toCamera));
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

    /// <summary>In a room, each guest and viewer has a camera of their own, which looks at faces from the front. A stand there would hide somebody from them.</summary>
    public bool IsBeforeFace(Vector3 stand) => people.All.Any(person => IsBeforeFace(stand, person));

    private bool IsBeforeFace(Vector3 stand, AvatarModerator person)
    {
        var way = (stand - HeadOf(person)) with { Y = 0 };
        var before = Vector3.Dot(way, person.Owner.Forward);
        var aside = Math.Abs(Vector3.Dot(way, person.Owner.Right));
        return roomService.IsRunningInLive.CurrentValue
            && person.Loader.IsVisible
            && before is > 0 and < MaxDistance
            && aside < HalfWidth + HalfHead + SideView * before;
    }

    /// <summary>Whether a stand there would be before one of these bodies in the picture.</summary>
    public static bool Hides(Vector3 stand, IEnumerable<(Rect Area, float Distance)> bodies, Camera camera)
    {
        var flowers = AreaOf(stand, HeightOfFlowers, 0, camera);
        var distance = camera.ToScreen(stand).Z;
        return bodies.Any(part => part.Distance - distance is > 0 and < MaxDistance && part.Area.Overlaps(flowers));
    }

    /// <summary>Whether the name is in the picture, and nobody stands before it.</summary>
    private bool IsNameSeen(Vector3 stand, Camera camera)
    {
        var name = AreaOf(stand, HalfHeight, -RoomToSway, camera);
        var distance = camera.ToScreen(stand).Z;
        return IsNameInPicture(stand, camera)
            && !IsBeforeCamera(stand, wasSoBefore: true)
            && !people
                .All.Where(static person => person.Loader.IsVisible)
                .SelectMany(person => AreasOf(person, camera))
                .Any(part => part.Distance < distance && part.Area.Overlaps(name));
    }

    public static bool IsNameInPicture(Vector3 stand, Camera camera)
    {
        var size = camera.PixelSize;
        var picture = new Rect(Margin * size.X, HeightOfStick * size.Y, (1 - 2 * Margin) * size.X, (1 - HeightOfTitle - HeightOfStick) * size.Y);
        var name = AreaOf(stand, HalfHeight, 0, camera);
        return picture.Contains(name.Min) && picture.Contains(name.Max) && camera.ToScreen(stand).Z > 0;
    }

    public static IEnumerable<(Rect Area, float Distance)> AreasOf(AvatarModerator person, Camera camera)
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
    public static Rect AreaOf(Vector3 stand, float below, float spare, Camera camera)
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

    /// <summary>Of flowers and name.</summary>
    private static Vector3 MiddleOf(Vector3 stand) => stand + (HeightOfName + (HalfHeight - HeightOfFlowers) / 2) * Vector3.UnitY;

    /// <summary>Whether they are in furniture, a wall or somebody.</summary>
    public bool AreFlowersInSomething(Vector3 stand)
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

    public bool IsFurnitureBetween(Vector3 eye, Vector3[] points)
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

    public static float LevelDistance(Vector3 one, Vector3 other) => ((one - other) with { Y = 0 }).Length();

    public static Vector3 HeadOf(AvatarModerator person) => person.CharacterView.GetTransform(Bone.Head)?.Position ?? person.Owner.Position;
}
