namespace Tesmira.Features;

/// <summary>
/// Where a stand in a room has its name in sight when people and their seat fill the owner's picture: behind them, with the board over the backrest,
/// beside or above their heads.
/// </summary>
public sealed class PlacesBehindPeople(MainCameraService cameras, AvatarManagerService avatars, LiveService live)
{
    /// <summary>Half as wide as a board with a name, and half as high.</summary>
    private const float HalfWidth = 0.2f;
    private const float HalfHeight = 0.09f;

    /// <summary>From the middle of the name down to where the flowers end.</summary>
    private const float HeightOfFlowers = 0.5f;

    /// <summary>From the joint of a head to the edge of its hair, and down to the chin.</summary>
    private const float HalfHead = 0.2f;
    private const float BelowHead = 0.1f;

    /// <summary>Half as wide as a person whose arms hang down.</summary>
    private const float HalfBody = 0.27f;

    /// <summary>What buttons and the title take at the upper edge: a part of the picture's height.</summary>
    private const float HeightOfTitle = 0.19f;

    /// <summary>Who is farther away from the owner than this does not sit with them.</summary>
    private const float MaxDistance = 1.5f;

    /// <summary>Guests see the same place from a little farther aside: a part of the picture's width that stays free there.</summary>
    private const float Margin = 0.03f;

    /// <summary>From the hindmost head to the stand: beside a head, less will do where a plant, for example, would hide the name.</summary>
    private static readonly float[] Depths = [0.3f, 0.1f];

    /// <summary>From the stand to a wall. In between is room for others.</summary>
    private const float DistanceToWall = 0.17f;

    /// <summary>Of two stands where the flowers of one would hide the other's name, that one is so far behind.</summary>
    private const float DistanceOfRows = 0.05f;

    /// <summary>How far the name may be from the middle of the people, and how far above the lowest head.</summary>
    private const float MaxAside = 1.4f;
    private const float MaxAbove = 1.2f;
    private const float Step = 0.05f;

    /// <summary>How much lower a place has to be to be better than one that is nearer to the middle: a part of the distance.</summary>
    private const float Aside = 1.2f;

    /// <summary>From the middle of the name to its edges.</summary>
    private static readonly Vector2[] PointsOfName =
    [
        .. from up in (float[])[-1, 0, 1] from side in (float[])[-1, -0.5f, 0, 0.5f, 1] select new Vector2(side, up),
    ];

    /// <summary>Across the picture and up from the lowest place, the best first.</summary>
    private static readonly Vector2[] Places =
    [
        .. from aside in Steps(-MaxAside, MaxAside)
        from above in Steps(0, MaxAbove)
        orderby above + Aside * Math.Abs(aside)
        select new Vector2(aside, above),
    ];

    private readonly List<MeshRenderer> _covering = [];

    /// <summary>Where the owner and those beside them are, so that others notice when somebody has come, left or sat down.</summary>
    public Vector3 MiddleOfPeople => FindHeads() is { Count: > 0 } heads ? Middle(heads) : Vector3.Zero;

    /// <param name="present">Where the stand is, and stays while its name is in sight.</param>
    /// <param name="taken">Where other stands are.</param>
    /// <returns>The lower end of the stand, in the scene. Null where no name would be in sight.</returns>
    public Vector3? Find(Vector3? present, IReadOnlyCollection<Vector3> taken)
    {
        if (cameras.GetMainCamera() is not { } camera || FindHeads() is not { Count: > 0 } heads)
            return null;
        var eye = camera.Owner.Position;
        var middle = Middle(heads);
        var back = Vector3.Normalize((middle - eye) with { Y = 0 });
        var right = new Vector3(-back.Z, 0, back.X);
        var hindmost = heads.Max(head => Vector3.Dot(head - middle, back));
        var lowest = heads.Min(static head => head.Y) - HalfHead;
        var people = FindPeopleOnScreen(camera);
        var others = taken
            .Select(place => (Place: place, Name: OnScreen(place, HalfHeight, camera), Whole: OnScreen(place, HeightOfFlowers, camera)))
            .ToList();
        if (present is { } place && IsFree(place))
            return place;
        return (from depth in Depths from step in Places select FindBefore(middle + step.X * right + hindmost * back, lowest + step.Y, depth))
            .OfType<Vector3>()
            .Where(IsFree)
            .Select(place => (Vector3?)PutInRow(place))
            .FirstOrDefault();

        Vector3 PutInRow(Vector3 stand)
        {
            var name = OnScreen(stand, HalfHeight, camera);
            var whole = OnScreen(stand, HeightOfFlowers, camera);
            foreach (var other in others)
            {
                var distance = Vector3.Dot(other.Place - stand, back);
                if (name.Overlaps(other.Whole))
                    stand += Math.Min(0, distance - DistanceOfRows) * back;
                else if (whole.Overlaps(other.Name))
                    stand += Math.Max(0, distance + DistanceOfRows) * back;
            }
            return stand;
        }

        // A wall may be right behind the seat.
        Vector3? FindBefore(Vector3 head, float height, float depth)
        {
            var start = head with { Y = height };
            if (App.Physics.Cast(new Ray(start, back), out var wall, depth + DistanceToWall, 1u << LayerValue.WorldStageLayer))
                depth = Vector3.Distance(start, wall.Point) - DistanceToWall;
            return depth > 0 ? start + depth * back - FreeGround.HeightOfName * Vector3.UnitY : null;
        }

        bool IsFree(Vector3 stand)
        {
            var name = OnScreen(stand, HalfHeight, camera);
            return name.X > Margin * camera.PixelSize.X
                && name.Max.X < (1 - Margin) * camera.PixelSize.X
                && name.Y > 0
                && name.Max.Y < (1 - HeightOfTitle) * camera.PixelSize.Y
                && !people.Exists(person => person.Overlaps(name))
                && !others.Exists(other => other.Name.Overlaps(name))
                && !IsCovered(stand, camera);
        }
    }

    private static IEnumerable<float> Steps(float first, float last) =>
        Enumerable.Range(0, 1 + (int)MathF.Round((last - first) / Step)).Select(index => first + index * Step);

    private static Vector3 Middle(List<Vector3> heads) => heads.Aggregate(Vector3.Add) / heads.Count;

    /// <summary>Of the owner and of those beside them.</summary>
    private List<Vector3> FindHeads()
    {
        if (live.MediaOwnerPumloId.Value is not { } id || avatars.FindAvatar(id) is not { } owner)
            return [];
        var middle = FreeGround.HeadOf(owner);
        return [.. People.Select(FreeGround.HeadOf).Where(head => Vector3.Distance(head, middle) < MaxDistance)];
    }

    private IEnumerable<AvatarModerator> People => avatars.GetAvatars().Where(static avatar => avatar.Owner.ActiveInScene);

    private List<Rect> FindPeopleOnScreen(Camera camera)
    {
        List<Rect> areas = [];
        foreach (var person in People)
        {
            var head = FreeGround.HeadOf(person);
            if (camera.ToScreen(head).Z <= 0)
                continue;
            var chin = head - BelowHead * Vector3.UnitY;
            var top = person.CharacterView.GetTopOfHeadwear() ?? head.Y + HalfHead;
            areas.Add(OnScreen(chin, head with { Y = top }, HalfHead, camera));
            areas.Add(OnScreen(FreeGround.FeetOf(person) with { X = head.X, Z = head.Z }, chin, HalfBody, camera));
        }
        return areas;
    }

    /// <param name="below">How far below the middle of the name it ends.</param>
    private static Rect OnScreen(Vector3 stand, float below, Camera camera)
    {
        var name = stand + FreeGround.HeightOfName * Vector3.UnitY;
        return OnScreen(name - below * Vector3.UnitY, name + HalfHeight * Vector3.UnitY, HalfWidth, camera);
    }

    private static Rect OnScreen(Vector3 bottom, Vector3 top, float halfWidth, Camera camera)
    {
        var side = halfWidth * camera.Owner.Right;
        var left = camera.ToScreen(bottom - side);
        var right = camera.ToScreen(bottom + side);
        return new Rect(left.X, left.Y, right.X - left.X, camera.ToScreen(top).Y - left.Y);
    }

    /// <summary>Whether furniture hides a part of the name, if only a leaf.</summary>
    private bool IsCovered(Vector3 stand, Camera camera)
    {
        var name = stand + FreeGround.HeightOfName * Vector3.UnitY;
        var side = HalfWidth * camera.Owner.Right;
        var points = Array.ConvertAll(PointsOfName, point => name + point.X * side + point.Y * HalfHeight * Vector3.UnitY);
        _covering.Clear();
        App.Graphics.FindBetween(camera.Owner.Position, points, 1, 1u << LayerValue.MultiGameLayer, FreeGround.MaxFurnitureWidth, _covering);
        return _covering.Count > 0;
    }
}
