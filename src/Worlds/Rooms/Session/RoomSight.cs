using WorldAvatar = Tesmira.Worlds.SimpleWorldAvatarContext;

namespace Tesmira.Worlds;

/// <summary>Rates how well the people in the room would be seen from a camera's place.</summary>
public sealed class RoomSight(WorldCameraManager cameras, AppDataHolder appDataHolder, ProfileAvatarService profileAvatarService)
{
    /// <summary>A face is large enough up to this distance.</summary>
    private const float GoodDistance = 2.8f;

    /// <summary>From the middle of a body to the edge of the free part of the picture.</summary>
    private const float Margin = 0.2f;

    /// <summary>Nearer, a face would fill the picture.</summary>
    private const float MinDistance = 2.2f;

    /// <summary>From the eyes to the tips of hats and ears, and from the ankles to the ground.</summary>
    public const float AboveFace = 0.36f;
    private const float BelowAnkles = 0.1f;

    /// <summary>What remains of a face's worth if it is turned away.</summary>
    private const float FromBehind = 0.3f;

    /// <summary>What remains of a view's worth if somebody is cut or hidden in it, or missing though near the star.</summary>
    private const float WithoutOne = 0.45f;

    /// <summary>What remains of a view's worth if the users don't see their own avatar, so that they have lost themselves.</summary>
    private const float WithoutUser = 0.1f;

    /// <summary>Further from the camera, and behind somebody who is twice as large, users have become so small that they have lost themselves, too.</summary>
    private const float MaxDistanceOfUser = 5;

    /// <summary>What has to be seen of somebody's worth: hair or ankles may be hidden.</summary>
    private const float Whole = 0.8f;
    private const float Recognisable = 0.5f;

    /// <summary>Towards the front wall: rooms are made to be seen that way.</summary>
    public const float UsualFront = 180;

    /// <summary>Whoever sits turned away further than this, in degrees, would be seen from the side or from behind there.</summary>
    private const float MaxTurnedAway = 60;

    /// <summary>Nearer, a camera doesn't have two people whole in its picture.</summary>
    private const float DistanceForTwo = 2.5f;

    /// <summary>In degrees from where somebody looks. Further aside, one would see them from the side.</summary>
    private static readonly float[] ViewsOfFace = [0, -45, 45];

    /// <summary>What a view loses with each degree by which it turns from there.</summary>
    private const float LossByDegree = 0.005f;

    /// <summary>The same from before a seat that looks elsewhere: with a friend in the picture, too, its rider would be seen from the side.</summary>
    private const float LossByDegreeFromSeat = 0.01f;

    /// <summary>What a view loses if those who are seen stand at its edge, as after a guest has left the picture.</summary>
    private const float LossAtEdge = 0.5f;

    /// <summary>What remains of a view's worth if something fills a large part of it, or the camera is behind a side wall.</summary>
    private const float BadPlace = 0.3f;

    /// <summary>A head this near to the camera would fill a large part of the picture.</summary>
    private const float MinHeadDistance = 1.6f;

    /// <summary>Furniture this near to the camera, or to what is just below it, would fill the lower part of the picture.</summary>
    private const float Clearance = 0.6f;
    private const float BelowCamera = 0.4f;

    /// <summary>Of the space before a moving camera in which nothing may be. It passes over the backs of chairs.</summary>
    private const float PassingRadius = 0.4f;

    /// <summary>As deep as curtains and shelves on a side wall.</summary>
    private const float WallClearance = 0.4f;

    /// <summary>Who sways while they breathe isn't cut at once. A part of the picture.</summary>
    private const float Tolerance = 0.01f;

    /// <summary>What is this near to a person does not hide them, such as the seat of one who sits.</summary>
    private const float Reach = 0.15f;
    private const float ReachOfSeat = 0.5f;
    private const float BodyRadius = 0.22f;

    /// <summary>From the middle of a face to where it ends below the hair. Half a face isn't enough.</summary>
    private const float FaceRadius = 0.14f;

    /// <summary>From the bone at the neck to the eyes, and from the ground to the eyes of an avatar that hasn't loaded.</summary>
    private const float AboveNeck = 0.1f;
    private const float UsualHeight = 1.25f;

    /// <summary>From the ground to the eyes of whoever sits.</summary>
    private const float SeatedHeight = 1.1f;

    /// <summary>What is at least this much nearer to the camera than everybody stands before them, not among them.</summary>
    private const float BeforePeople = 0.5f;

    /// <summary>How much a view loses by what stands there: with a tenth of the picture covered, half its worth.</summary>
    private const float ForegroundLoss = 10;

    /// <summary>Rugs are no obstacle.</summary>
    private const float MinObstacleHeight = 0.2f;

    /// <summary>A post between two points of the picture is noticed, too.</summary>
    private const float PointRadius = 0.08f;

    /// <summary>Where furniture is looked for, as parts of the way from the picture's middle to its edges.</summary>
    private static readonly Vector2[] PicturePoints =
    [
        .. from x in (float[])[-0.9f, -0.6f, -0.3f, 0, 0.3f, 0.6f, 0.9f]
        from y in (float[])[-0.9f, -0.6f, -0.2f, 0.2f, 0.6f]
        select new Vector2(x, y),
    ];

    /// <summary>Hair, face, chest, knees and ankles, as parts of the way down from the face to the feet, and how much of a person's worth is lost with them.</summary>
    private static readonly (float Down, float Worth)[] Body = [(-0.15f, 0.1f), (0, 0.4f), (0.3f, 0.2f), (0.65f, 0.15f), (0.9f, 0.15f)];

    private readonly Collider[] _inTheWay = new Collider[1];

    private bool IsBesideProfile => ProfileAvatarLaunchOption.MatchType(appDataHolder.LaunchOption) && !profileAvatarService.IsFullScreen;

    private IEnumerable<Rect> FreeAreas =>
        IsBesideProfile ? [LiveLayout.AreaBesideProfile(cameras.Camera.PixelSize)] : LiveLayout.FreeAreas(cameras.Camera.PixelSize);

    public static Vector3 FaceOf(WorldAvatar person) =>
        person.AvatarModerator.CharacterView?.GetTransform(Bone.Head) is { } head
            ? AtRest(person, head.Position) + Vector3.UnitY * AboveNeck
            : person.Root.Position + Vector3.UnitY * UsualHeight;

    /// <summary>Between the feet. Who sits has them before their seat.</summary>
    public static Vector3 FeetOf(WorldAvatar person) => AtRest(person, person.AvatarModerator.CharacterView.GetFeet() ?? person.Root.Position);

    /// <summary>A view in which a swing is seen as it comes forward would lose the rider at its way back. So they count where it hangs still.</summary>
    private static Vector3 AtRest(WorldAvatar person, Vector3 part)
    {
        var seat = person.WorldPlayer.RidableItem;
        var swing = seat != null && seat.FixCamera ? seat.Owner.GetAbove<RoomFurniture>() : null;
        if (swing == null)
            return part;
        // In front of its frame, which would hide them from the side.
        var rest = Vector3.Transform(seat!.Owner.LocalPosition, swing.Owner.LocalToWorld);
        return rest with { Y = part.Y };
    }

    /// <summary>The direction in which one looks to see this person. Who sits with their side or back to the usual place is seen from where they look.</summary>
    public static float FrontOf(WorldAvatar person)
    {
        var seat = person.WorldPlayer.RidableItem;
        return seat != null && IsTurnedAway(seat) ? seat.TargetPoint.Angles.Y + 180 : UsualFront;
    }

    /// <summary>Whether a camera before this seat has room for its rider's face and a friend: no wall is near there, nor a swing right before the face.</summary>
    public static bool HasRoomForCamera(WorldRidableItem seat)
    {
        if (!IsTurnedAway(seat))
            return true;
        var feet = seat.TargetPoint;
        var ahead = new Ray(feet.Position + SeatedHeight * Vector3.UnitY, feet.Forward);
        return !App.Physics.Cast(ahead, out _, DistanceForTwo, RoomSettings.FurnitureLayers, FaceRadius)
            && ViewsOfFace.Any(turn =>
                RoomPlaces.IsInside(
                    feet.Position + DistanceForTwo * Vector3.Transform(Vector3.UnitZ, Rotations.FromAngles(0, feet.Angles.Y + turn, 0))
                )
            );
    }

    private static bool IsTurnedAway(WorldRidableItem seat) =>
        MathF.Abs(Rotations.Difference(UsualFront, seat.TargetPoint.Angles.Y + 180)) > MaxTurnedAway;

    /// <summary>Whether a body that stands there hides this face from the eye.</summary>
    public static bool StandsBetween(Vector3 eye, Vector3 face, Vector3 body)
    {
        var way = face - eye;
        var flat = new Vector2(way.X, way.Z);
        var toBody = new Vector2(body.X - eye.X, body.Z - eye.Z);
        var part = Vector2.Dot(toBody, flat) / flat.LengthSquared();
        return part is > 0 and < 1 && Vector2.Distance(toBody, flat * part) < BodyRadius + FaceRadius * part;
    }

    /// <summary>How well these people are seen, each counting by their weight: near, free and turned to the camera.</summary>
    /// <param name="people">The one whose face counts most comes first.</param>
    /// <param name="front">The direction from which a view loses by turning.</param>
    /// <param name="toBeat">A view that is no better than this is not examined any further.</param>
    public float Rate(WorldCameraParameter view, Vector3 pivot, IReadOnlyList<RoomPerson> people, float front, float toBeat = 0)
    {
        var outward = WorldCameraManager.OutwardAt(view.Angle);
        var eye = EyeOf(view, pivot, outward);
        var seen = 0f;
        var rate = RateDirection(view, front) * RatePlace(eye, people) * RateMiddle(eye, -outward, people);
        foreach (var person in people)
        {
            var free = FreePartOf(person, eye, -outward, people);
            var unhidden = RateUnhidden(eye, outward, person);
            seen += free * unhidden;
            if ((free < Whole && (person.IsNear || unhidden > 0)) || (unhidden > 0 && !IsWhole(person, eye, -outward)))
                rate *= WithoutOne;
            var distance = Vector3.Distance(eye, person.Face);
            var isTiny = person == people[0] && distance > MaxDistanceOfUser && people.Any(IsMuchLarger);
            if (person.IsNear && person.Avatar.WorldPlayer.IsMyAvatar && (free < Recognisable || unhidden == 0 || isTiny))
                rate *= WithoutUser;

            bool IsMuchLarger(RoomPerson other) => Vector3.Distance(eye, other.Face) < distance / 2 && IsInFreePart(other.Face - eye, -outward);
        }
        rate *= seen;
        return rate > toBeat ? rate / (1 + ForegroundLoss * CoveredPart(eye, -outward, people)) : rate;
    }

    /// <summary>The same if nothing were in the way, which takes much less time. No view is better than this.</summary>
    public float RateUnhidden(WorldCameraParameter view, Vector3 pivot, IReadOnlyList<RoomPerson> people, float front)
    {
        var outward = WorldCameraManager.OutwardAt(view.Angle);
        var eye = EyeOf(view, pivot, outward);
        return RateDirection(view, front) * people.Sum(person => RateUnhidden(eye, outward, person));
    }

    /// <summary>The nearest place from which a camera that looks this way shows all these people in the free part of its picture.</summary>
    public Vector3 EyeFor(IReadOnlyList<RoomPerson> people, Vector3 forward)
    {
        var (right, up, half) = Picture(forward);
        var points = people
            .SelectMany(person => OutlineOf(person, right))
            .Select(point => new Vector3(Vector3.Dot(point, right), Vector3.Dot(point, up), Vector3.Dot(point, forward)))
            .ToList();
        var nearest = people.Min(person => Vector3.Dot(person.Face, forward)) - MinDistance;
        var eye = FreeAreas.Select(EyeForArea).MaxBy(static eye => eye.Z);
        return right * eye.X + up * eye.Y + forward * eye.Z;

        Vector3 EyeForArea(Rect area)
        {
            // The nearer the camera, the narrower is what it shows.
            var atZero = PlacesFor(area, depth: 0);
            var depths = (atZero.Max - atZero.Min) / (Slope(area.Max) - Slope(area.Min));
            var depth = Math.Min(nearest, Math.Min(depths.X, depths.Y));
            var places = PlacesFor(area, depth);
            var corner = MiddleFor(area) - area.Size / 2;
            var centred = PlacesFor(area with { X = corner.X, Y = corner.Y }, depth);
            return new Vector3(Vector2.Max(places.Min, Vector2.Min(places.Max, (centred.Min + centred.Max) / 2)), depth);
        }

        // From which a camera has all of them in this area.
        (Vector2 Min, Vector2 Max) PlacesFor(Rect area, float depth) =>
            (
                points.Select(point => point.AsVector2() + Slope(area.Max) * (depth - point.Z)).Aggregate(Vector2.Max),
                points.Select(point => point.AsVector2() + Slope(area.Min) * (depth - point.Z)).Aggregate(Vector2.Min)
            );

        Vector2 Slope(Vector2 part) => (part * 2 - Vector2.One) * half;
    }

    /// <summary>Whether this face will be in the free part of the picture, with nobody before it, nor a seat that is taken. Other things make way.</summary>
    public bool ShowsFace(WorldAvatar person, WorldCameraParameter view, Vector3 pivot, IEnumerable<WorldAvatar> people)
    {
        var outward = WorldCameraManager.OutwardAt(view.Angle);
        var eye = EyeOf(view, pivot, outward);
        var face = FaceOf(person);
        return IsInFreePart(face - eye, -outward)
            && !people.Any(other =>
                (other != person && WorldCameraManager.IsBefore(other.WorldPlayer, eye, face)) || IsBehindSeat(face, eye, outward, other)
            );
    }

    /// <summary>Whether a part of it, such as the post of a swing, is before the face. Its collider is simpler than what one sees.</summary>
    private static bool IsBehindSeat(Vector3 face, Vector3 eye, Vector3 outward, WorldAvatar rider)
    {
        var seat = RoomViewFinder.FurnitureOf(rider);
        if (seat == null)
            return false;
        var side = FaceRadius / 2 * Vector3.Normalize(Vector3.Cross(Vector3.UnitY, outward));
        var before = face + Reach * outward;
        var found = new List<MeshRenderer>();
        App.Graphics.FindBetween(eye, [before - side, before, before + side], minHidden: 1, ClearView.ThingLayers, ClearView.MaxWidth, found);
        return found.Any(part => part.Owner.GetAbove<RoomFurniture>() == seat);
    }

    /// <summary>Whether the camera would be inside furniture, or have it so near before it that it fills much of the picture.</summary>
    public bool IsRightBeforeFurniture(WorldCameraParameter view, Vector3 pivot)
    {
        var outward = WorldCameraManager.OutwardAt(view.Angle);
        var before = EyeOf(view, pivot, outward) - outward * PassingRadius;
        return App.Physics.Overlap(before, PassingRadius, _inTheWay, RoomSettings.FurnitureLayers) > 0;
    }

    /// <summary>Where the camera will be: a wall may keep it nearer than the view says.</summary>
    private Vector3 EyeOf(WorldCameraParameter view, Vector3 pivot, Vector3 outward)
    {
        var lookAt = pivot + view.LookAtOffset;
        return lookAt + outward * cameras.DistanceBeforeWalls(lookAt, outward, view.Radius);
    }

    private static float RateDirection(WorldCameraParameter view, float front) =>
        Math.Max(0, 1 - (front == UsualFront ? LossByDegree : LossByDegreeFromSeat) * MathF.Abs(Rotations.Difference(front, view.Angle.Y)));

    private float RateUnhidden(Vector3 eye, Vector3 outward, RoomPerson person) =>
        IsInFreePart(person.Face - eye, -outward)
            // Faces are loveliest at the height of one's eyes.
            ? person.Weight
                * MathF.Pow(DistanceOnFloor(eye, person.Face) / Vector3.Distance(eye, person.Face), 3)
                * FacingOf(person.Avatar, outward)
                // By its area: for a guest in front, the star must not become tiny.
                * Math.Min(1, MathF.Pow(GoodDistance / Vector3.Distance(eye, person.Face), 2))
            : 0;

    private float FreePartOf(RoomPerson person, Vector3 eye, Vector3 forward, IReadOnlyList<RoomPerson> people) =>
        Body.Sum(part =>
        {
            var point = Vector3.Lerp(person.Face, person.Feet, part.Down);
            return IsInFreePart(point - eye, forward) && !IsHidden(eye, point, person.Avatar, people) ? part.Worth : 0;
        });

    /// <summary>Where people are to be in the picture, as far as this free part of it allows.</summary>
    private Vector2 MiddleFor(Rect area) =>
        !IsBesideProfile && LiveLayout.HasRoomBesideChat(cameras.Camera.PixelSize) ? Vector2.One / 2 : area.Center;

    /// <returns>1 if the people that one came for are in the middle.</returns>
    private float RateMiddle(Vector3 eye, Vector3 forward, IReadOnlyList<RoomPerson> people)
    {
        var near = people.Where(static person => person.IsNear).Select(person => PointInPicture(person.Face - eye, forward).X).ToList();
        var middle = (near.Min() + near.Max()) / 2;
        var aside = FreeAreas.Min(area => MathF.Abs(middle - MiddleFor(area).X) / (area.Width / 2));
        return 1 - LossAtEdge * Math.Min(1, aside);
    }

    /// <returns>1 if nothing but the room is near the camera.</returns>
    private float RatePlace(Vector3 eye, IReadOnlyList<RoomPerson> people)
    {
        var isFree =
            MathF.Abs(eye.X) < RoomSettings.HalfWidth - WallClearance
            && people.All(person => Vector3.Distance(person.Face, eye) > MinHeadDistance)
            && App.Physics.Overlap(eye - Vector3.UnitY * BelowCamera, Clearance, _inTheWay, RoomSettings.FurnitureLayers) == 0;
        return isFree ? 1 : BadPlace;
    }

    /// <summary>The part of the picture in which furniture stands before everybody.</summary>
    private float CoveredPart(Vector3 eye, Vector3 forward, IReadOnlyList<RoomPerson> people)
    {
        var (right, up, half) = Picture(forward);
        var foreground = people.Min(person => DistanceOnFloor(eye, person.Face)) - BeforePeople;
        var covered = PicturePoints.Count(point =>
        {
            var ray = new Ray(eye, Vector3.Normalize(forward + right * (half.X * point.X) + up * (half.Y * point.Y)));
            return App.Physics.Cast(ray, out var hit, RoomSettings.HalfWidth * 2, RoomSettings.FurnitureLayers, PointRadius)
                && hit.Point.Y > MinObstacleHeight
                && DistanceOnFloor(eye, hit.Point) < foreground;
        });
        return (float)covered / PicturePoints.Length;
    }

    private static float DistanceOnFloor(Vector3 one, Vector3 other) => ((one - other) with { Y = 0 }).Length();

    /// <summary>The user's own avatar turns by itself, unless it sits.</summary>
    private static float FacingOf(WorldAvatar person, Vector3 outward) =>
        person.WorldPlayer.IsMyAvatar && person.WorldPlayer.RidableItem == null
            ? 1
            // A face that is turned by 45 degrees looks past the viewers.
            : float.Lerp(FromBehind, 1, MathF.Pow(Math.Max(0, Vector3.Dot(person.Root.Forward, outward)), 3));

    private static bool IsHidden(Vector3 eye, Vector3 part, WorldAvatar person, IEnumerable<RoomPerson> people)
    {
        var way = part - eye;
        var distance = way.Length();
        var reach = person.WorldPlayer.RidableItem != null ? ReachOfSeat : Reach;
        return App.Physics.Cast(new Ray(eye, way / distance), out _, distance - reach, RoomSettings.FurnitureLayers)
            || people.Any(other => other.Avatar != person && StandsBetween(eye, part, other.Avatar.Root.Position));
    }

    private static IEnumerable<Vector3> OutlineOf(RoomPerson person, Vector3 right) =>
        from height in (Vector3[])[person.Face + Vector3.UnitY * AboveFace, person.Feet - Vector3.UnitY * BelowAnkles]
        from side in (float[])[-FacesOnScreen.HalfBody, FacesOnScreen.HalfBody]
        select height + right * side;

    /// <summary>Whether the picture's free part has them from hat to feet, as <see cref="EyeFor"/> frames them.</summary>
    private bool IsWhole(RoomPerson person, Vector3 eye, Vector3 forward)
    {
        var outline = OutlineOf(person, Picture(forward).Right).Select(point => PointInPicture(point - eye, forward)).ToList();
        return FreeAreas.Any(area => outline.All(point => Vector2.Distance(point, Vector2.Clamp(point, area.Min, area.Max)) < Tolerance));
    }

    /// <summary>Whether a face is in the part of the picture that nothing of the screen covers.</summary>
    /// <param name="way">From the camera to it.</param>
    public bool IsInFreePart(Vector3 way, Vector3 forward)
    {
        var depth = Vector3.Dot(way, forward);
        if (depth <= 0)
            return false;
        var point = PointInPicture(way, forward);
        var margin = new Vector2(Margin / (Picture(forward).Half.X * depth) / 2, 0);
        return FreeAreas.Any(area => area.Contains(point - margin) && area.Contains(point + margin));
    }

    /// <summary>From the lower left, as parts of the picture. What is behind the camera has none.</summary>
    private Vector2 PointInPicture(Vector3 way, Vector3 forward)
    {
        var (right, up, half) = Picture(forward);
        return (new Vector2(Vector3.Dot(way, right), Vector3.Dot(way, up)) / (half * Vector3.Dot(way, forward)) + Vector2.One) / 2;
    }

    /// <summary>Its axes, and how far it reaches from its middle at a distance of one metre.</summary>
    private (Vector3 Right, Vector3 Up, Vector2 Half) Picture(Vector3 forward)
    {
        var camera = cameras.Camera;
        var height = MathF.Tan(float.DegreesToRadians(cameras.FieldOfView) / 2);
        var right = Vector3.Normalize(Vector3.Cross(Vector3.UnitY, forward));
        return (right, Vector3.Cross(forward, right), new(height * camera.PixelSize.X / camera.PixelSize.Y, height));
    }
}

/// <param name="Weight">How much more this face counts than another.</param>
/// <param name="IsNear">Whether they are the star, with them, or the user who wants to see themselves, too.</param>
public readonly record struct RoomPerson(WorldAvatar Avatar, Vector3 Face, Vector3 Feet, float Weight, bool IsNear);
