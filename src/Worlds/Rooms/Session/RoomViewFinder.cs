using WorldAvatar = Tesmira.Worlds.SimpleWorldAvatarContext;

namespace Tesmira.Worlds;

/// <summary>Chooses from where the room's camera shows a face large, free and from the front, with others near it in the picture.</summary>
public sealed class RoomViewFinder(WorldCameraManager cameras, WorldAvatarManager avatars, RoomSight sight)
{
    /// <summary>A new view has to be better than the present one by this factor.</summary>
    private const float MinGain = 1.15f;

    /// <summary>What a new view loses with each degree by which it turns: whoever walks steers by what they see.</summary>
    private const float LossByTurn = 0.5f / 90;

    /// <summary>How much a face counts.</summary>
    private const float StarWeight = 4;
    private const float OwnerWeight = 2.5f;
    private const float OtherWeight = 2;

    /// <summary>
    /// Who is farther away from the star has gone elsewhere, and need not be in the same picture, unless it is the user. From the rug in the middle, this
    /// reaches the seats around it.
    /// </summary>
    private const float MaxGroupDistance = 3;

    /// <summary>From who stands to a friend's seat, in metres.</summary>
    private const float BesideSeat = 1.2f;

    /// <summary>The camera turns around a point at least this far above the ground.</summary>
    private const float MinAimHeight = 0.25f;

    /// <summary>In degrees, within the limits of the room's camera, and from the side from which one looks.</summary>
    private static readonly Vector2[] Angles =
    [
        .. from tilt in (float[])[10, 18, 30] from turn in (float[])[0, -20, 20, -40, 40, -60, 60, -80, 80] select new Vector2(tilt, turn),
    ];

    /// <summary>At which a moving camera's view is examined. Between two of them, it moves less than a plant is wide.</summary>
    private static readonly float[] PartsOfWay = [.. Enumerable.Range(1, 15).Select(static step => step / 16f)];

    /// <summary>In a friend's profile the user's own avatar is hidden.</summary>
    public IEnumerable<WorldAvatar> People => avatars.EnumerateAvatars().Where(avatar => avatar.AvatarModerator.Owner.ActiveInScene);

    /// <summary>The room's owner, or whose profile it is.</summary>
    public WorldAvatar? Star => People.MinBy(static avatar => avatar.Member.Role);

    /// <summary>The user and whoever sits beside them on the same piece of furniture. Nobody while the user sits alone or stands.</summary>
    public IReadOnlyList<WorldAvatar> SeatedTogether
    {
        get
        {
            if (avatars.FindMyAvatar() is not { } mine || FurnitureOf(mine) is not { } seat)
                return [];
            var together = People.Where(person => FurnitureOf(person) == seat).ToList();
            return together.Count > 1 ? together : [];
        }
    }

    /// <summary>Whether this face is in the picture, or behind somebody there.</summary>
    /// <param name="above">How much above the eyes has to be in it, too, in metres.</param>
    public bool IsInPicture(WorldAvatar person, float above = 0)
    {
        var camera = cameras.Camera.Owner;
        return sight.IsInFreePart(RoomSight.FaceOf(person) + above * Vector3.UnitY - camera.Position, camera.Forward);
    }

    /// <summary>Whether a friend hides this face, which would be in the picture else. Whoever looks elsewhere does not miss it.</summary>
    public bool IsBehindFriend(WorldAvatar person)
    {
        var camera = cameras.Camera.Owner;
        var face = RoomSight.FaceOf(person);
        return IsInPicture(person)
            && People.Any(other =>
                other != person
                && !other.WorldPlayer.IsMyAvatar
                // Whoever is right before the camera has made way.
                && !cameras.IsTooNear(other.WorldPlayer)
                && WorldCameraManager.IsBefore(other.WorldPlayer, camera.Position, face)
            );
    }

    /// <summary>Shows all of them from the side from which the user looks.</summary>
    /// <param name="above">How much above their eyes has to be in the picture, too, in metres.</param>
    /// <returns>Null if they are in the picture.</returns>
    public WorldCameraParameter? FindTogether(IReadOnlyList<WorldAvatar> together, float above = 0)
    {
        var present = cameras.Parameter;
        if (together.All(person => IsInPicture(person, above)) || present.Mode == WorldCameraMode.Fps || cameras.FramedViews > 0)
            return null;
        var people = together.Select(person => Describe(person, weight: 1, isNear: true)).ToList();
        // The camera may have risen over the seat, and does so by itself.
        return ViewOf(people, present, PivotOf(present), cameras.RisenParameter.Angle) with { Angle = present.Angle };
    }

    /// <summary>
    /// Whether all these faces would be seen in this picture. A wall may keep the camera so near that it shows one's back and misses the other, and from
    /// behind a swing, its frame and its rider would hide them.
    /// </summary>
    public bool Shows(WorldCameraParameter view, IReadOnlyList<WorldAvatar> together)
    {
        var risen = view with { Angle = cameras.RisenParameter.Angle };
        return together.All(person => sight.ShowsFace(person, risen, PivotOf(view), People));
    }

    /// <summary>Whether a camera that moves evenly from one view to the other passes no furniture that would fill its picture.</summary>
    public bool IsWayFree(WorldCameraParameter start, WorldCameraParameter goal) =>
        !PartsOfWay.Any(part =>
            sight.IsRightBeforeFurniture(
                start with
                {
                    Radius = float.Lerp(start.Radius, goal.Radius, part),
                    LookAtOffset = Vector3.Lerp(start.LookAtOffset, goal.LookAtOffset, part),
                    Angle = Vector2.Lerp(start.Angle, goal.Angle, part),
                },
                PivotOf(start)
            )
        );

    /// <summary>Whether this person is not to be looked at from where rooms are usually seen.</summary>
    public bool IsSeenFromOtherSide(WorldAvatar? star) => star is not null && FrontOf(star) != RoomSight.UsualFront;

    /// <summary>Shows a friend, and the user with them if their own back doesn't take up the picture then.</summary>
    /// <returns>Null if the present view is good.</returns>
    public WorldCameraParameter? FindFriend(WorldAvatar friend) =>
        Find(friend, avoidsTurns: true) is { } view && sight.ShowsFace(friend, view, PivotOf(view), People)
            ? view
            : Find(friend, avoidsTurns: false, needsUser: false);

    /// <param name="star">Whose face counts most.</param>
    /// <param name="avoidsTurns">Whether a view is worth less the further the camera has to turn to it, unless it looks from the wrong side.</param>
    /// <param name="needsUser">Whether the user wants to see themselves, too.</param>
    /// <returns>Null if the present view is good, and while the user changes clothes or takes a photo.</returns>
    public WorldCameraParameter? Find(WorldAvatar? star, bool avoidsTurns, bool needsUser = true)
    {
        var present = cameras.Parameter;
        if (avatars.FindMyAvatar() is not { } mine || star is null || present.Mode == WorldCameraMode.Fps || cameras.FramedViews > 0)
            return null;
        var pivot = PivotOf(present);
        var front = FrontOf(star);
        avoidsTurns &= MathF.Abs(Rotations.Difference(front, present.Angle.Y)) <= 90;
        var face = RoomSight.FaceOf(star);
        var people = People
            .Select(person =>
                Describe(person, WeightOf(person), person == mine ? needsUser : Vector3.Distance(RoomSight.FaceOf(person), face) < MaxGroupDistance)
            )
            .OrderByDescending(static person => person.IsNear)
            .ThenBy(person => Vector3.Distance(person.Face, face))
            .ToList();
        WorldCameraParameter? best = null;
        var bestRate = sight.Rate(present, pivot, people, front) * MinGain;
        // Looking for what is in the way takes long. The most promising views come first, and most of the others are never looked at.
        foreach (
            var (view, worth, maxRate) in Candidates(present, pivot, people, front)
                .Select(view =>
                    (View: view, Worth: avoidsTurns ? 1 - LossByTurn * MathF.Abs(Rotations.Difference(present.Angle.Y, view.Angle.Y)) : 1)
                )
                .Select(one => (one.View, one.Worth, MaxRate: one.Worth * sight.RateUnhidden(one.View, pivot, people, front)))
                .OrderByDescending(static one => one.MaxRate)
        )
        {
            if (maxRate <= bestRate)
                break;
            var rate = worth * sight.Rate(view, pivot, people, front, toBeat: bestRate / worth);
            if (rate <= bestRate)
                continue;
            best = view;
            bestRate = rate;
        }
        return best;

        float WeightOf(WorldAvatar person) =>
            person == star ? StarWeight
            : person == mine && !needsUser ? 0
            : person.Member.Role == WorldMatchMemberRole.Owner ? OwnerWeight
            : OtherWeight;
    }

    private static RoomPerson Describe(WorldAvatar person, float weight, bool isNear) =>
        new(person, RoomSight.FaceOf(person), RoomSight.FeetOf(person), weight, isNear);

    /// <summary>On which this person sits.</summary>
    public static RoomFurniture? FurnitureOf(WorldAvatar person)
    {
        var seat = person.WorldPlayer.RidableItem;
        return seat != null ? seat.Owner.GetAbove<RoomFurniture>() : null;
    }

    /// <summary>
    /// Who stands turns to the camera. So they are seen from where the owner's face is, or a step beside the owner's seat would turn the view. An owner who
    /// stands is seen from where a friend looks who sits right beside them: who dances for the friend would show them their back.
    /// </summary>
    private float FrontOf(WorldAvatar star)
    {
        var shown = star.WorldPlayer.RidableItem != null ? star : Star ?? star;
        if (shown.WorldPlayer.RidableItem != null)
            return RoomSight.FrontOf(shown);
        var seated = People.FirstOrDefault(person =>
            person.WorldPlayer.RidableItem != null && Vector3.Distance(person.Root.Position, shown.Root.Position) < BesideSeat
        );
        return RoomSight.FrontOf(seated ?? shown);
    }

    /// <summary>Who swings moves through a view that stays.</summary>
    private Vector3 PivotOf(WorldCameraParameter view) => view.LookAtPositionOrigin?.Position ?? avatars.FindMyAvatar()!.Root.Position;

    /// <summary>Views of the star alone, of the star with those near them, and of all.</summary>
    private IEnumerable<WorldCameraParameter> Candidates(WorldCameraParameter present, Vector3 pivot, List<RoomPerson> people, float front) =>
        from count in new[] { 1, people.Count(static person => person.IsNear), people.Count }.Distinct()
        let shown = people[..count]
        from angle in Angles
        select ViewOf(shown, present, pivot, angle with { Y = (front + angle.Y + 360) % 360 });

    private WorldCameraParameter ViewOf(List<RoomPerson> shown, WorldCameraParameter present, Vector3 pivot, Vector2 angle)
    {
        var outward = WorldCameraManager.OutwardAt(angle);
        var eye = sight.EyeFor(shown, -outward);
        var distance = shown.Average(person => Vector3.Dot(eye - person.Face, outward));
        // A camera that looks up never aims too low.
        var radius = outward.Y > 0 ? Math.Min(distance, (eye.Y - pivot.Y - MinAimHeight) / outward.Y) : distance;
        return present with { Radius = radius, LookAtOffset = eye - outward * radius - pivot, Angle = angle };
    }
}
