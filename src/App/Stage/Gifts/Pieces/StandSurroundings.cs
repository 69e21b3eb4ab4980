namespace Tesmira.Features;

/// <summary>What a stand in a room or another world would be in or on: furniture, walls, people and the ground.</summary>
public sealed class StandSurroundings(MainCameraService cameras, PeopleAroundOwner people)
{
    /// <summary>Of each stand, up to the upper edge of its name.</summary>
    public const float Height = HeightOfName + HalfHeight;

    /// <summary>Where the name is above the lower end of a stand, half as wide as its board, and half as high.</summary>
    public const float HeightOfName = 0.77f;
    public const float HalfWidth = 0.2f;
    public const float HalfHeight = 0.09f;

    /// <summary>From the middle of the name down to where the flowers end.</summary>
    public const float HeightOfFlowers = 0.55f;

    /// <summary>From the joint of a head to the edge of its hair.</summary>
    public const float HalfHead = 0.23f;

    private const float HalfDepth = 0.06f;

    /// <summary>How far its feet are from the middle.</summary>
    private const float HalfWidthOfLegs = 0.14f;

    /// <summary>From the middle of a person. Flowers that are nearer are in them.</summary>
    private const float RadiusOfBody = 0.25f;

    /// <summary>Legs are at most so much longer than usual. Who rides may be high above the ground.</summary>
    private const float MaxDepth = 3;

    private const uint Ground = 1u << LayerValue.MultiGameLayer | 1u << LayerValue.WorldStageLayer;

    /// <summary>Wider things are ground.</summary>
    private const float MaxFurnitureWidth = 4;

    /// <summary>From the camera. What is farther away hides no stand.</summary>
    private const float Reach = 12;

    /// <summary>Nothing stands on beds and tables. On a rug it may, and on the back of a sofa that has no room behind it.</summary>
    private const float MaxHeightOfRug = 0.1f;
    private const float MaxHeightOfTable = 0.8f;

    /// <summary>A box around furniture reaches so much farther back than what is seen.</summary>
    private const float EdgeOfBox = 0.1f;

    /// <summary>Legs above the back of a sofa are out of it so much farther back. Legs above its seat are not.</summary>
    private const float DepthOfBack = 0.3f;

    /// <summary>A seat or a bed is as high as the first, and nothing is above it. How far behind a stand it is in the way of whoever sits down there.</summary>
    private const float HeightOfSeat = 0.3f;
    private const float HeightOverSeat = 0.65f;
    private const float ReachOfSeat = 0.7f;

    /// <summary>Not as far as the cushions and the back of a sofa right behind the stand.</summary>
    private const float ReachOverSeat = 0.3f;

    /// <summary>Around flowers and name, which face the camera. They are flat: between a sofa and the wall behind it is room for them.</summary>
    private static readonly Vector3[] Surface =
    [
        .. from height in (float[])[-0.5f, 0, 0.5f]
        from step in Enumerable.Range(0, 16)
        let angle = step * MathF.PI / 8
        select new Vector3(HalfWidth * MathF.Sin(angle), height * (HeightOfFlowers + HalfHeight), HalfDepth * MathF.Cos(angle)),
    ];

    /// <summary>A search for a place comes back to the same furniture a thousand times, so it is looked up once a frame.</summary>
    private readonly List<(MeshRenderer Piece, Bounds Bounds)> _furniture = [];
    private readonly List<MeshRenderer> _found = [];
    private int _foundAt = -1;

    /// <summary>How far its feet are below the lower end of a stand of the usual height. The back of a sofa at a wall hides them.</summary>
    public static float DepthBelow(Vector3 stand) => stand.Y - LookDown(BelowFlowers(stand))?.Ground ?? 0;

    /// <summary>Of flowers and name.</summary>
    public static Vector3 MiddleOf(Vector3 stand) => stand + (HeightOfName + (HalfHeight - HeightOfFlowers) / 2) * Vector3.UnitY;

    /// <summary>Whether the flowers are in somebody: from the feet, which are before those who sit, to the head.</summary>
    public static bool IsIn(AvatarModerator person, Vector3 stand)
    {
        var flowers = MiddleOf(stand);
        var head = PeopleAroundOwner.HeadOf(person);
        var toFeet = (PeopleAroundOwner.FeetOf(person) - head) with { Y = 0 };
        var part = Math.Clamp(Vector3.Dot(flowers - head, toFeet) / Math.Max(toFeet.LengthSquared(), float.Epsilon), 0, 1);
        var way = (flowers - head - part * toFeet) with { Y = 0 };
        return way.Length() < RadiusOfBody && flowers.Y - HeightOfFlowers / 2 < head.Y + HalfHead;
    }

    /// <summary>The direction from there to the camera, level.</summary>
    public Quaternion TurnToCamera(Vector3 place)
    {
        var toCamera = cameras.GetMainCamera() is { } camera ? camera.Owner.Position - place : Vector3.UnitZ;
        return Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.Atan2(toCamera.X, toCamera.Z));
    }

    public bool IsInSomething(Vector3 stand) => HasNoGround(stand) || AreFlowersInSomething(stand);

    /// <summary>Whether it would stand on a bed, for example, or in the seat of a sofa.</summary>
    public bool HasNoGround(Vector3 stand)
    {
        var toCamera = Vector3.Transform(Vector3.UnitZ, TurnToCamera(stand));
        return IsOnTable(stand - EdgeOfBox * toCamera) || (AreLegsInFurniture(stand) && AreLegsInFurniture(stand - DepthOfBack * toCamera));
    }

    /// <summary>Whether legs that reach the ground would be. Looks at what is drawn: the box around a sofa is as high above its seat as above its back.</summary>
    public bool AreLegsInFurniture(Vector3 stand)
    {
        var top = BelowFlowers(stand);
        var end = stand with { Y = MaxHeightOfRug + (LookDown(top)?.Ground ?? stand.Y) };
        var side = Vector3.Transform(HalfWidthOfLegs * Vector3.UnitX, TurnToCamera(stand));
        return IsFurnitureBetween(top, [end - side, end + side]);
    }

    /// <summary>Whether it would be before somebody who sits down there later.</summary>
    public bool IsBeforeSeat(Vector3 stand)
    {
        var floor = stand with { Y = LookDown(BelowFlowers(stand))?.Ground ?? stand.Y };
        var back = Vector3.Transform(-Vector3.UnitZ, TurnToCamera(stand));
        return IsFurnitureAt(HeightOfSeat, ReachOfSeat) && !IsFurnitureAt(HeightOverSeat, ReachOverSeat);

        bool IsFurnitureAt(float height, float reach) =>
            IsFurnitureBetween(floor + height * Vector3.UnitY, [floor + height * Vector3.UnitY + reach * back]);
    }

    /// <summary>Whether they are in furniture, a wall or somebody.</summary>
    public bool AreFlowersInSomething(Vector3 stand)
    {
        var middle = MiddleOf(stand);
        var turn = TurnToCamera(stand);
        var right = Vector3.Transform(Vector3.UnitX, turn);
        return people.All.Any(person => IsIn(person, stand))
            || ReachIntoWall(middle, right)
            || ReachIntoWall(middle, -right)
            || IsFurnitureBetween(middle, Array.ConvertAll(Surface, point => middle + Vector3.Transform(point, turn)));
    }

    public bool IsFurnitureBetween(Vector3 eye, Vector3[] points)
    {
        if (_foundAt != App.Time.FrameCount)
            FindFurniture();
        var between = new Bounds(eye, eye);
        foreach (var point in points)
            between = between.With(new Bounds(point, point));
        foreach (var (piece, bounds) in _furniture)
            if (bounds.Touches(between) && piece.IsBetween(eye, points))
                return true;
        return false;
    }

    private static Vector3 BelowFlowers(Vector3 stand) => stand + (HeightOfName - HeightOfFlowers) * Vector3.UnitY;

    private static bool IsOnTable(Vector3 stand) =>
        LookDown(stand + Height * Vector3.UnitY) is var (ground, furniture) && furniture - ground is > MaxHeightOfRug and < MaxHeightOfTable;

    /// <summary>The height of the ground below a point, and of the furniture on it. Null where there is no ground.</summary>
    private static (float Ground, float Furniture)? LookDown(Vector3 from)
    {
        Span<RayHit> hits = [default, default, default, default];
        var furniture = float.NegativeInfinity;
        foreach (var hit in hits[..App.Physics.CastAll(new Ray(from, -Vector3.UnitY), hits, MaxDepth, Ground)])
        {
            // The box around a lamp, for example, is also where nothing is.
            if (hit.Distance <= 0)
                continue;
            if (IsGround(hit.Collider))
                return (hit.Point.Y, furniture);
            // A rug may lie under a sofa.
            if (hit.Collider.Bounds.Size.Y > MaxHeightOfRug)
                furniture = hit.Point.Y;
        }
        return null;
    }

    private static bool IsGround(Collider collider) =>
        collider.Owner.Layer == LayerValue.WorldStageLayer || Math.Max(collider.Bounds.Size.X, collider.Bounds.Size.Z) > MaxFurnitureWidth;

    /// <summary>Whether flowers would reach into a wall on that side.</summary>
    private static bool ReachIntoWall(Vector3 flowers, Vector3 side) =>
        App.Physics.Cast(new Ray(flowers, side), out _, HalfWidth, 1u << LayerValue.WorldStageLayer);

    private void FindFurniture()
    {
        _foundAt = App.Time.FrameCount;
        var eye = cameras.GetMainCamera()?.Owner.Position ?? default;
        _found.Clear();
        App.Graphics.FindWithin(
            new Bounds(eye - new Vector3(Reach), eye + new Vector3(Reach)),
            1u << LayerValue.MultiGameLayer,
            MaxFurnitureWidth,
            _found
        );
        _furniture.Clear();
        _furniture.AddRange(_found.Select(static piece => (piece, piece.Bounds)));
    }
}
