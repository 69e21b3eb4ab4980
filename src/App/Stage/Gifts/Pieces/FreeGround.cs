namespace Tesmira.Features;

/// <summary>
/// Where a gift stands in a room or another world: on free ground beside the owner, not between the owner's camera and anybody.
/// </summary>
public sealed class FreeGround(MainCameraService cameras, AvatarManagerService avatars, LiveService live)
{
    /// <summary>From the middle of a stand to that of a person or of another stand, across the view.</summary>
    private const float Clearance = 0.55f;

    /// <summary>The same behind somebody, so that most of it is seen beside them.</summary>
    private const float ShownBetween = 0.35f;

    /// <summary>Rugs are lower than this ball, and no obstacle.</summary>
    private const float MiddleHeight = 0.45f;
    private const float Radius = 0.22f;
    private const uint Obstacles = 1u << LayerValue.MultiGameLayer | 1u << LayerValue.WorldStageLayer;
    private const uint Ground = Obstacles | 1u << LayerValue.WorldLayer;

    /// <summary>That of a room, without its furniture.</summary>
    private const uint Floor = 1u << LayerValue.WorldStageLayer;

    /// <summary>The ground is looked for from this height above the feet: below seats, above steps.</summary>
    private const float StepHeight = 0.4f;

    /// <summary>Who rides may be higher than this, and then the stand is, too.</summary>
    private const float MaxDepth = 3;

    /// <summary>Who is farther away than this has left it behind.</summary>
    private const float MaxDistance = 4;

    /// <summary>Half as wide as a stand. From the side, less than this hides no face.</summary>
    private const float HalfWidth = 0.3f;

    /// <summary>Where the name is. A camera that looks down sees it nearer to the picture's edge than the ground below it.</summary>
    public const float HeightOfName = 0.85f;
    private const float HalfName = 0.2f;

    /// <summary>Where all other places are taken, a stand is so far behind another, and so much higher, that both names are read.</summary>
    private const float BehindAnother = 0.08f;
    private const float AboveAnother = 0.25f;

    /// <summary>Points of a stand, from its middle on the ground: across the picture, and up. Whatever covers two of them hides it.</summary>
    private static readonly Vector2[] Shape = [new(0.15f, 0.3f), new(-0.15f, 0.3f), new(0.15f, 0.8f), new(-0.15f, 0.8f)];
    private const int MaxCovered = 1;

    /// <summary>Wider things are ground.</summary>
    public const float MaxFurnitureWidth = 4;

    /// <summary>How far an owner who rests, or their camera, moves between two looks.</summary>
    private const float MaxUnrest = 0.2f;
    private static readonly TimeSpan LookInterval = TimeSpan.FromSeconds(0.7);

    /// <summary>
    /// To the side and towards the camera, nearest first. Who sits has a seat beside them, and the stand goes before it. Where friends fill the picture
    /// from edge to edge, it looks out between them from behind. The last ones are so far before another stand that its name is seen above theirs.
    /// </summary>
    private static readonly Vector2[] Steps = [.. StepsAside(0.6f, 0, 0.3f, -0.3f), .. StepsAside(0.45f, -0.8f, -1.1f), .. StepsAside(0.6f, 0.7f, 1)];

    private readonly Collider[] _inTheWay = new Collider[1];
    private readonly List<MeshRenderer> _covering = [];

    private IEnumerable<AvatarModerator> People => avatars.GetAvatars().Where(static avatar => avatar.Owner.ActiveInScene);

    /// <summary>Who sits has their feet before them: seen from the side, both have to stay free.</summary>
    private IEnumerable<Vector3> SeenPoints => People.SelectMany(static person => (Vector3[])[FeetOf(person), HeadOf(person)]);

    private AvatarModerator? OwnersAvatar => live.MediaOwnerPumloId.Value is { } id ? avatars.FindAvatar(id) : null;

    /// <summary>Again and again while the owner rests and doesn't turn the view.</summary>
    public Observable<Unit> OwnerRests =>
        Observable
            .Interval(LookInterval)
            .Select(_ => Look())
            .Pairwise()
            .Where(static looks =>
                looks is { Previous: var (formerFeet, formerEye), Current: var (feet, eye) }
                && Vector3.Distance(formerFeet, feet) < MaxUnrest
                && Vector3.Distance(formerEye, eye) < MaxUnrest
            )
            .AsUnitObservable();

    /// <summary>
    /// Whether the owner is behind a stand in their own picture, or has gone away from it. In a room they come back, but may have put furniture there.
    /// </summary>
    public bool MustLeave(Vector3 place, bool isInRoom)
    {
        if (cameras.GetMainCamera() is not { } camera || OwnersAvatar is not { } owner)
            return false;
        var eye = camera.Owner.Position;
        var face = HeadOf(owner);
        var isBeforeCamera = Vector3.Dot((place - eye) with { Y = 0 }, face - eye) > 0;
        return (isInRoom ? IsObstructed(place) : Vector3.Distance(place, FeetOf(owner)) > MaxDistance)
            || (isBeforeCamera && DistanceFromSight(eye, face, place) < HalfWidth && Distance(eye, place) < Distance(eye, face));
    }

    /// <summary>Whether the owner sees the whole name of a stand there, and everybody's face.</summary>
    public bool ShowsName(Vector3 place) =>
        cameras.GetMainCamera() is { } camera
        && IsWhole(place + HeightOfName * Vector3.UnitY, HalfName, camera)
        && !IsBehindFurniture(place, camera)
        && !HidesAnybody(place, camera.Owner.Position);

    /// <param name="present">Where it stands, and stays unless another place is better.</param>
    /// <param name="taken">Where other stands are.</param>
    /// <param name="isInRoom">There it stands on the floor, never on furniture or in it while any other place is free.</param>
    /// <returns>Null while the owner has not come, and where there is no ground.</returns>
    public Vector3? Find(Vector3? present, IReadOnlyCollection<Vector3> taken, bool isInRoom)
    {
        if (cameras.GetMainCamera() is not { } camera || OwnersAvatar is not { } owner)
            return null;
        var feet = FeetOf(owner);
        var eye = camera.Owner.Position;
        var forward = Vector3.Normalize((eye - feet) with { Y = 0 });
        var right = new Vector3(forward.Z, 0, -forward.X);
        var best = Steps
            .Select(step => FindGround(feet + right * step.X + forward * step.Y, isInRoom ? Floor : Ground))
            .Prepend(present)
            .Where(static place => place != null)
            .MinBy(Faults);
        if (best is not { } found || best == present)
            return best;
        return found + taken.Count(other => Distance(found, other) < HalfWidth) * (AboveAnother * Vector3.UnitY - BehindAnother * forward);

        // The worst fault first.
        (bool, bool, bool, bool, bool, int, bool, bool, bool, int, bool) Faults(Vector3? candidate)
        {
            var place = candidate!.Value;
            var isObstructed = IsObstructed(place);
            return (
                isInRoom && isObstructed,
                MustLeave(place, isInRoom),
                HidesAnybody(place, eye),
                IsBehindFurniture(place, camera),
                !IsWhole(place + HeightOfName * Vector3.UnitY, HalfName, camera),
                taken.Count(other => Distance(place, other) < Clearance),
                !IsWhole(place + HeightOfName * Vector3.UnitY, HalfWidth, camera),
                IsInLine(place, eye, ShownBetween) || IsBehindWall(place, eye),
                IsInLine(place, eye, Clearance),
                taken.Count(other => DistanceFromSight(eye, other, place) < Clearance),
                isObstructed
            );
        }
    }

    /// <summary>The direction from there to the camera, level.</summary>
    public Quaternion TurnToCamera(Vector3 place)
    {
        var toCamera = cameras.GetMainCamera() is { } camera ? camera.Owner.Position - place : Vector3.UnitZ;
        return Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.Atan2(toCamera.X, toCamera.Z));
    }

    private static IEnumerable<Vector2> StepsAside(float first, params float[] forward) =>
        from aside in Enumerable.Range(0, 12)
        from ahead in forward
        from side in (float[])[1, -1]
        select new Vector2(side * (first + 0.15f * aside), ahead);

    private static Vector3? FindGround(Vector3 place, uint layers) =>
        App.Physics.Cast(new Ray(place + Vector3.UnitY * StepHeight, -Vector3.UnitY), out var hit, StepHeight + MaxDepth, layers) ? hit.Point : null;

    public static Vector3 FeetOf(AvatarModerator person) => person.CharacterView.GetFeet() ?? person.Owner.Position;

    public static Vector3 HeadOf(AvatarModerator person) => person.CharacterView.GetTransform(Bone.Head)?.Position ?? person.Owner.Position;

    private static float Distance(Vector3 one, Vector3 other) => ((one - other) with { Y = 0 }).Length();

    /// <summary>Not in the closet, nor while decorating.</summary>
    public static bool ShowsGifts(Camera camera) => (camera.VisibleLayers & LayerValue.GiftLayerMask) != 0;

    /// <summary>Whether neither the left nor the right edge of the picture cuts off what stands there.</summary>
    public static bool IsWhole(Vector3 place, float halfWidth, Camera camera)
    {
        var side = halfWidth * camera.Owner.Right;
        return IsInPicture(place - side) && IsInPicture(place + side);

        bool IsInPicture(Vector3 edge) => camera.ToScreen(edge) is { Z: > 0, X: > 0 } point && point.X < camera.PixelSize.X;
    }

    private bool IsObstructed(Vector3 place) => App.Physics.Overlap(place + Vector3.UnitY * MiddleHeight, Radius, _inTheWay, Obstacles) > 0;

    /// <summary>Looks at what is drawn, since a bed's headboard, for example, has no collider.</summary>
    private bool IsBehindFurniture(Vector3 place, Camera camera)
    {
        _covering.Clear();
        var points = Array.ConvertAll(Shape, point => place + point.X * camera.Owner.Right + point.Y * Vector3.UnitY);
        App.Graphics.FindBetween(camera.Owner.Position, points, MaxCovered + 1, 1u << LayerValue.MultiGameLayer, MaxFurnitureWidth, _covering);
        return _covering.Count > 0;
    }

    private static bool IsBehindWall(Vector3 place, Vector3 eye)
    {
        var way = place + MiddleHeight * Vector3.UnitY - eye;
        return App.Physics.Cast(new Ray(eye, Vector3.Normalize(way)), out _, way.Length(), 1u << LayerValue.WorldStageLayer);
    }

    /// <summary>What stands well behind somebody does not.</summary>
    private bool HidesAnybody(Vector3 place, Vector3 eye) =>
        SeenPoints.Any(seen => DistanceFromSight(eye, seen, place) < Clearance && Distance(eye, place) < Distance(eye, seen) + Clearance);

    /// <summary>Whether it is so near to the line on which the camera sees somebody, before or behind them.</summary>
    private bool IsInLine(Vector3 place, Vector3 eye, float aside) => SeenPoints.Any(seen => DistanceFromSight(eye, seen, place) < aside);

    /// <summary>How far aside it is of the straight line on which the camera sees something.</summary>
    private static float DistanceFromSight(Vector3 eye, Vector3 seen, Vector3 place)
    {
        var sight = (seen - eye) with { Y = 0 };
        return Vector3.Cross(sight, (place - eye) with { Y = 0 }).Length() / sight.Length();
    }

    private (Vector3 Feet, Vector3 Eye)? Look() =>
        OwnersAvatar is { } owner && cameras.GetMainCamera() is { } camera && ShowsGifts(camera) ? (FeetOf(owner), camera.Owner.Position) : null;
}
