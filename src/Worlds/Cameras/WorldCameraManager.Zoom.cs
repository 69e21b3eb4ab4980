namespace Tesmira.Worlds;

// Zooming in on a face, and back.
public sealed partial class WorldCameraManager
{
    /// <summary>From here a head and its shoulders fill the picture, also in a narrow window.</summary>
    private const float MinFaceRadius = 0.9f;

    /// <summary>From the eyes to the middle of the picture, so that ears and hair have room above.</summary>
    private const float BelowEyes = 0.18f;

    /// <summary>In metres for each metre of zoom. Faster, the view would jump from one face to another.</summary>
    private const float MaxLead = 3;

    /// <summary>From a friend to the user, in metres: as long as a room. Further away, the user would lose themselves.</summary>
    private const float MaxReach = 8;

    /// <summary>So near to a person, in metres, one points at them.</summary>
    private const float PointerReach = 0.5f;

    /// <summary>A face counts before a body that may stand before it.</summary>
    private static readonly float[] FromHeadToFeet = [0, 0.5f, 1];

    /// <summary>So near to where it returns, in metres, the view is back.</summary>
    private const float Arrived = 0.01f;

    /// <summary>A pointer that has moved this far, as a part of the picture's height, points at something else.</summary>
    private const float PointerRest = 0.03f;

    /// <summary>Where the user last pointed while zooming.</summary>
    private Vector2 _pointer;

    /// <summary>Whom the user has zoomed in on: themselves or a friend. Null until then, once they have zoomed out, and where others choose the view.</summary>
    public WorldPlayer? Chosen
    {
        get => _views[^1].Chosen;
        private set => _views[^1].Chosen = value;
    }

    /// <summary>Whom the view is about, and around whom it turns.</summary>
    private WorldPlayer? LookedAt => _shown != null && Chosen != null ? Chosen : _shown;

    /// <summary>Zooming out no longer leads back to where the user has zoomed in. Call it when the view is chosen anew.</summary>
    public void EndZoom()
    {
        Chosen = null;
        _views[^1].BeforeZoom = null;
    }

    /// <summary>Moves the middle of the view to the side on which the person is whom it is about.</summary>
    /// <param name="part">Of the way there.</param>
    public void LeadToChosen(float part)
    {
        if (LookedAt is not { } person)
            return;
        var way = OffsetOf(HeadOf(person), _shown!) - Parameter.LookAtOffset;
        SetTpsParameter(Parameter.Radius, Parameter.LookAtOffset + part * way with { Y = 0 }, Parameter.Angle);
    }

    /// <summary>
    /// The nearer the camera comes, the more it looks at the face at which the user points, and it stops before that. On the way out it returns to the view
    /// from which they zoomed in, and stays as they have moved it from there on.
    /// </summary>
    /// <param name="shown">Whom the camera follows.</param>
    /// <returns>What the camera looks at, as an offset.</returns>
    private Vector3 LeadToFace(WorldPlayer shown, Vector2 pointer, ref float radius)
    {
        var view = _views[^1];
        var zoom = Parameter.Radius - radius;
        if (zoom < 0)
        {
            if (view.BeforeZoom is not { } before)
                return Parameter.LookAtOffset;
            var back = Lead(before.LookAtOffset, -zoom, before.Radius - Parameter.Radius);
            if (radius >= before.Radius && Vector3.Distance(back, before.LookAtOffset) < Arrived)
                EndZoom();
            return back;
        }
        view.BeforeZoom ??= Parameter;
        // The face moves away under a pointer that rests.
        if (Chosen == null || Vector2.Distance(pointer, _pointer) > PointerRest * Camera.PixelSize.Y)
            Chosen = FindChosen(shown, pointer);
        _pointer = pointer;
        var face = OffsetOf(HeadOf(Chosen!), shown);
        view.ChosenFace = face;
        var nearest = Math.Min(Parameter.Radius, MinFaceRadius);
        radius = Math.Max(radius, nearest);
        return Lead(face - BelowEyes * Vector3.UnitY, zoom, Parameter.Radius - nearest);
    }

    /// <summary>Reaches the goal together with the camera.</summary>
    /// <param name="zoom">How far the camera moves now.</param>
    /// <param name="rest">How far it has to, in all.</param>
    private Vector3 Lead(Vector3 goal, float zoom, float rest)
    {
        var way = (goal - Parameter.LookAtOffset) * (zoom < rest ? zoom / rest : 1);
        return Parameter.LookAtOffset + way * Math.Min(1, MaxLead * zoom / Math.Max(way.Length(), 1e-5f));
    }

    /// <summary>Whoever points at nobody stays with whom they have chosen, or else with themselves, or with who is nearest to the middle.</summary>
    private WorldPlayer FindChosen(WorldPlayer shown, Vector2 pointer)
    {
        var ray = Camera.RayThrough(pointer);
        var people = FindPeople().ToList();
        foreach (var part in FromHeadToFeet)
            if (people.Where(player => DistanceTo(player, part) < PointerReach).MinBy(player => DistanceTo(player, part)) is { } pointedAt)
                return pointedAt;
        if (Chosen != null)
            return Chosen;
        var isSeen = people.Contains(shown) && Camera.IsInPicture(Camera.ToScreen(HeadOf(shown)));
        return isSeen ? shown : FindNearest(people, Parameter.LookAtOffset - OffsetOf(default, shown)) ?? shown;

        float DistanceTo(WorldPlayer player, float part)
        {
            var way = Vector3.Lerp(HeadOf(player), player.FeetBelowHead, part) - ray.Origin;
            return Vector3.Dot(way, ray.Direction) < 0 || Vector3.Distance(HeadOf(player), HeadOf(shown)) > MaxReach
                ? float.PositiveInfinity
                : Vector3.Cross(way, ray.Direction).Length();
        }
    }

    /// <summary>In a friend's profile, the user's own avatar is hidden.</summary>
    private static IEnumerable<WorldPlayer> FindPeople() =>
        App
            .Scene.GetAll<WorldPlayer>()
            .Where(static player => player.Owner.GetBelow<AvatarModerator>(inactiveToo: true) is not { Owner.ActiveInScene: false });

    private static WorldPlayer? FindNearest(IEnumerable<WorldPlayer> people, Vector3 point) =>
        people.MinBy(player => Vector3.DistanceSquared(HeadOf(player), point));

    /// <summary>Whether a friend is no longer where the user has looked at them. A room's view goes after those who are still there.</summary>
    private bool HasLeft(WorldPlayer friend, WorldPlayer user) =>
        !friend.Alive
        || (
            !IsUseClampData
            && (
                Vector3.Distance(OffsetOf(HeadOf(friend), user), _views[^1].ChosenFace) > Parameter.Radius
                || Vector3.Distance(HeadOf(friend), HeadOf(user)) > MaxReach
            )
        );

    private Vector3 OffsetOf(Vector3 point, WorldPlayer shown) =>
        point - (Parameter.LookAtPositionOrigin is { } origin ? origin.Position : shown.Owner.Position);
}
