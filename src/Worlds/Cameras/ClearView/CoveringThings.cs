namespace Tesmira.Worlds;

/// <summary>Finds what covers much of the picture, stands in its foreground, as a post does, or touches the camera.</summary>
public sealed class CoveringThings(ThingFinder finder, HidingThings hiding, FadedThings faded)
{
    /// <summary>What is nearer than this to the camera fades wherever it is in the picture.</summary>
    private const float TouchDistance = 1;

    /// <summary>What a carousel carries its rider's camera past fades from here on, also beside the picture: any nearer, a lamp post would fill it.</summary>
    private static readonly Vector3 PassingReach = new(2.5f, 0.5f, 2.5f);

    /// <summary>What stands beside a player may be large. So only this part of the way to them counts.</summary>
    private const float BeforePlayer = 0.6f;

    /// <summary>What is nearer than this to the camera fades if it covers a twentieth of the picture at its lower edge.</summary>
    private const float ForegroundDistance = 2.5f;
    private const float MinObstacleHeight = 0.2f;

    /// <summary>Even low furniture fades where the camera comes this near to it.</summary>
    private const float EnterDistance = 0.8f;

    /// <summary>In looks: before the camera is there, it must have been seen and have faded.</summary>
    private const float LooksAhead = 1 + FadedThings.SecondsToFade / ClearView.SecondsBetweenLooks;

    /// <summary>In metres from look to look. A camera that moves further has jumped.</summary>
    private const float MaxStep = 1;

    /// <summary>Directions from the camera, in halves of the picture's width and height.</summary>
    private static readonly float[] Columns = [-0.85f, -0.42f, 0, 0.42f, 0.85f];
    private static readonly float[] Rows = [-1, 0, 1];
    private static readonly float[] MiddleRows = [-0.33f, 0, 0.33f];
    private static readonly float[] ManyColumns = [-0.9f, -0.7f, -0.5f, -0.3f, -0.1f, 0.1f, 0.3f, 0.5f, 0.7f, 0.9f];
    private static readonly float[] ManyRows = [-0.9f, -0.6f, -0.3f, 0, 0.3f, 0.6f, 0.9f];
    private static readonly float[] ForegroundRows = [-1, -0.8f, -0.6f, -0.4f];

    /// <summary>Much of the picture: so many of the directions around its middle.</summary>
    private const int MinCovered = 6;
    private const int MinCoveredByForeground = 4;

    /// <summary>More than the pole of a lamp covers, and less than the post of a swing.</summary>
    private const int MinCoveredByPosts = 5;

    /// <summary>Low furniture that hides legs fades if it covers a sixth of the picture.</summary>
    private const int MinCoveredByLow = 12;

    /// <summary>What has faded and would cover so many directions all over the picture again stays away, or it would come back before who stands still.</summary>
    private const int MinCoveredByReturn = 4;

    /// <summary>Between two columns, a metre before the camera: in a window of any width, no post as thin as a hand's width slips through.</summary>
    private const float PostStep = 0.02f;

    /// <summary>Across the whole picture, for a window of this shape.</summary>
    private float[] _postColumns = [];
    private float _halfWidth;
    private readonly HashSet<MeshRenderer> _posts = [];

    /// <summary>Where the camera was at the last look.</summary>
    private Vector3 _lastEye;

    /// <summary>What the camera is inside of.</summary>
    /// <returns>Valid until the next search.</returns>
    public List<SceneObject> FindAround(Camera camera) => finder.FindCovering(camera, Columns, Rows, TouchDistance, MinCovered);

    /// <summary>Call it at each look.</summary>
    /// <param name="isFirstPerson">Only what touches the camera counts then.</param>
    public void AddCovering(HashSet<SceneObject> inTheWay, Camera camera, WorldPlayer player, bool isFirstPerson)
    {
        var eye = camera.Owner.Position;
        var step = eye - _lastEye;
        _lastEye = eye;
        inTheWay.UnionWith(finder.FindCovering(camera, Columns, Rows, TouchDistance, minHidden: 1));
        if (isFirstPerson)
        {
            // Whoever steps up to a board doesn't want to look through it.
            inTheWay.RemoveWhere(thing => thing.GetAllBelow<ViewTarget>().Any(target => target.IsBefore(eye)));
            return;
        }
        var distance = Vector3.Distance(eye, player.Owner.Position);
        inTheWay.UnionWith(finder.FindCovering(camera, Columns, MiddleRows, BeforePlayer * distance, MinCovered));
        var foreground = Math.Min(ForegroundDistance, BeforePlayer * distance);
        AddObstacles(inTheWay, finder.FindCovering(camera, ManyColumns, ForegroundRows, foreground, MinCoveredByForeground));
        if (App.Scene.Get<RoomFurniture>() != null)
        {
            AddSwings(inTheWay, camera, foreground);
            ChooseLowFurniture(inTheWay, camera, player, distance);
            var ahead = step.Length() < MaxStep ? LooksAhead * step : Vector3.Zero;
            inTheWay.UnionWith(finder.FindCovering(camera, ManyColumns, ManyRows, EnterDistance, minHidden: 1, ahead));
        }
        else
            AddPosts(inTheWay, camera, foreground);
        if (!faded.IsEmpty)
            AddReturning(inTheWay, camera, distance);
    }

    /// <summary>What the camera is carried past, also beside the picture.</summary>
    public void AddPassing(HashSet<SceneObject> inTheWay, Vector3 eye) =>
        AddObstacles(inTheWay, finder.FindWithin(new Bounds(eye - PassingReach, eye + PassingReach)));

    private static void AddObstacles(HashSet<SceneObject> inTheWay, IEnumerable<SceneObject> things)
    {
        foreach (var thing in things)
            if (IsObstacle(thing))
                inTheWay.Add(thing);
    }

    /// <summary>A room is too full to fade each lamp, but the posts of a swing do.</summary>
    private void AddSwings(HashSet<SceneObject> inTheWay, Camera camera, float distance)
    {
        foreach (var thing in finder.FindCovering(camera, PostColumnsOf(camera), ForegroundRows, distance, MinCoveredByPosts))
            if (ThingFinder.IsFurniture(thing) && !IsLowFurniture(thing, camera))
                inTheWay.Add(thing);
    }

    /// <summary>
    /// Furniture lower than the camera, such as a bed, stays unless somebody's legs are behind it. Otherwise there would be bare floor where one knows it
    /// to be.
    /// </summary>
    private void ChooseLowFurniture(HashSet<SceneObject> inTheWay, Camera camera, WorldPlayer player, float distance)
    {
        inTheWay.UnionWith(
            finder.FindCovering(camera, ManyColumns, ManyRows, distance, MinCoveredByLow).Where(thing => IsLowFurniture(thing, camera))
        );
        var hidingLegs = hiding.FindBeforeLegs(camera.Owner, player);
        inTheWay.RemoveWhere(thing => IsLowFurniture(thing, camera) && !hidingLegs.Contains(thing));
    }

    /// <summary>The meshes that stand before all of these rows, from the picture's lower edge up.</summary>
    private void AddPosts(HashSet<SceneObject> inTheWay, Camera camera, float distance)
    {
        _posts.Clear();
        foreach (var row in ForegroundRows)
        {
            finder.FindCovering(camera, PostColumnsOf(camera), [row], distance, minHidden: 1);
            if (row == ForegroundRows[0])
                _posts.UnionWith(finder.Found);
            else
                _posts.IntersectWith(finder.Found);
            if (_posts.Count == 0)
                return;
        }
        AddObstacles(inTheWay, _posts.Select(ThingFinder.WholeOf));
    }

    /// <summary>In a room, furniture comes back as soon as it hides nobody, and so does a board that one can read.</summary>
    private void AddReturning(HashSet<SceneObject> inTheWay, Camera camera, float distance)
    {
        foreach (var thing in finder.FindCovering(camera, ManyColumns, ManyRows, distance, MinCoveredByReturn))
            if (faded.Contains(thing) && !ThingFinder.IsFurniture(thing) && !IsReadable(thing, camera.Owner.Position) && IsObstacle(thing))
                inTheWay.Add(thing);
    }

    private float[] PostColumnsOf(Camera camera)
    {
        var halfWidth = ThingFinder.HalfSizeOf(camera).X;
        if (halfWidth != _halfWidth)
        {
            _halfWidth = halfWidth;
            var half = (int)(halfWidth / PostStep);
            _postColumns = [.. Enumerable.Range(-half, 2 * half + 1).Select(step => step * PostStep / halfWidth)];
        }
        return _postColumns;
    }

    private static bool IsLowFurniture(SceneObject thing, Camera camera) =>
        ThingFinder.IsFurniture(thing) && thing.GetAllBelow<MeshRenderer>().All(part => part.Bounds.Max.Y < camera.Owner.Position.Y);

    private static bool IsReadable(SceneObject thing, Vector3 eye) =>
        thing.GetAllBelow<ViewTarget>().Any(target => Vector3.Dot(target.Owner.Position - eye, target.Owner.Forward) > 0);

    /// <summary>Not what lies flat, such as a rug or a path, nor what passes by itself.</summary>
    private static bool IsObstacle(SceneObject thing) =>
        thing.GetAbove<WorldMovementSync>() is null && thing.GetAllBelow<MeshRenderer>().Any(static part => part.Bounds.Size.Y > MinObstacleHeight);
}
