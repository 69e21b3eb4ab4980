using WorldAvatar = Tesmira.Worlds.SimpleWorldAvatarContext;

namespace Tesmira.Worlds;

/// <summary>Chooses from where the room's camera shows a face large, free and from the front, with others near it in the picture.</summary>
public sealed class RoomViewFinder(WorldCameraManager cameras, WorldAvatarManager avatars, RoomSight sight)
{
    /// <summary>A new view has to be better than the present one by this factor; by less if the camera only turns.</summary>
    private const float MinGain = 1.35f;
    private const float MinGainOfTurn = 1.2f;

    /// <summary>How much a face counts.</summary>
    private const float StarWeight = 4;
    private const float OwnerWeight = 2.5f;
    private const float OtherWeight = 2;

    /// <summary>Farther away, others would not be in the same picture.</summary>
    private const float MaxGroupDistance = 2;

    /// <summary>The camera aims this far below a face.</summary>
    private const float BelowFace = 0.3f;
    private static readonly float[] Distances = [2.4f, 3.1f, 3.8f, 1.9f];

    /// <summary>In degrees, within the limits of the room's camera.</summary>
    private static readonly Vector2[] Angles =
    [
        .. from tilt in (float[])[8, 18, 30] from turn in (float[])[180, 160, 200, 140, 220, 120, 240, 100, 260] select new Vector2(tilt, turn),
    ];

    /// <summary>In a friend's profile the user's own avatar is hidden.</summary>
    public IEnumerable<WorldAvatar> People => avatars.EnumerateAvatars().Where(static avatar => avatar.AvatarModerator.Owner.ActiveInScene);

    /// <summary>The room's owner, or whose profile it is.</summary>
    public WorldAvatar? Star => People.MinBy(static avatar => avatar.Member.Role);

    /// <returns>Null if the present view is good, and while the user changes clothes or takes a photo.</returns>
    public WorldCameraParameter? Find(WorldAvatar? star)
    {
        var present = cameras.Parameter;
        if (avatars.FindMyAvatar() is not { } mine || star is null || present.Mode == WorldCameraMode.Fps || cameras.FramedViews > 0)
            return null;
        var pivot = mine.Root.Position;
        var people = People.Select(person => new RoomPerson(person, RoomSight.FaceOf(person), WeightOf(person))).ToList();
        WorldCameraParameter? best = null;
        var bestGain = sight.Rate(present, pivot, people);
        var candidates = Turned(present).Concat(Moved(present, pivot, RoomSight.FaceOf(star), people));
        // Looking for what is in the way takes long. The most promising views come first, and most of the others are never looked at.
        foreach (
            var (view, minGain, maxGain) in candidates
                .Select(one => (one.View, one.MinGain, MaxGain: sight.RateUnhidden(one.View, pivot, people) / one.MinGain))
                .OrderByDescending(static one => one.MaxGain)
        )
        {
            if (maxGain <= bestGain)
                break;
            var gain = sight.Rate(view, pivot, people, toBeat: bestGain * minGain) / minGain;
            if (gain <= bestGain)
                continue;
            best = view;
            bestGain = gain;
        }
        return best;

        float WeightOf(WorldAvatar person) =>
            person == star ? StarWeight
            : person.Member.Role == WorldMatchMemberRole.Owner ? OwnerWeight
            : OtherWeight;
    }

    private static IEnumerable<(WorldCameraParameter View, float MinGain)> Turned(WorldCameraParameter present) =>
        Angles.Select(angle => (present with { Angle = angle }, MinGainOfTurn));

    /// <summary>Around the face, and around the middle of all that are near it.</summary>
    private static IEnumerable<(WorldCameraParameter View, float MinGain)> Moved(
        WorldCameraParameter present,
        Vector3 pivot,
        Vector3 face,
        IEnumerable<RoomPerson> people
    )
    {
        var faces = people.Select(static person => person.Face).Where(other => Vector3.Distance(other, face) < MaxGroupDistance).ToList();
        var middle = faces.Aggregate(Vector3.Add) / faces.Count;
        return from aim in (Vector3[])[face, middle]
            from distance in Distances
            from angle in Angles
            select (present with { Radius = distance, LookAtOffset = aim - pivot - Vector3.UnitY * BelowFace, Angle = angle }, MinGain);
    }
}
