using WorldAvatar = Tesmira.Worlds.SimpleWorldAvatarContext;

namespace Tesmira.Worlds;

/// <summary>
/// Moves the room's camera to where it shows the face that one came for: the owner's, or one's own after walking about. Others near it are in the
/// picture, too. The camera stays where it is if the view is good already.
/// </summary>
public sealed class RoomClearView(WorldCameraManager cameras, WorldAvatarManager avatars, RoomService roomService, RoomSight sight)
{
    /// <summary>A new view has to be better than the present one by this factor; by less if the camera only turns.</summary>
    private const float MinGain = 1.5f;
    private const float MinGainOfTurn = 1.2f;

    /// <summary>How much more these faces count than another.</summary>
    private const float StarWeight = 4;
    private const float OwnerWeight = 2.5f;

    /// <summary>Farther away, others would not be in the same picture.</summary>
    private const float MaxGroupDistance = 2;

    /// <summary>The camera aims this far below a face.</summary>
    private const float BelowFace = 0.12f;
    private const float SecondsToMove = 0.9f;
    private const float PlaceSize = 0.2f;
    private static readonly TimeSpan RestInterval = TimeSpan.FromSeconds(0.5);
    private static readonly float[] Distances = [2.4f, 3.1f, 3.8f, 1.9f];

    /// <summary>In degrees, within the limits of the room's camera.</summary>
    private static readonly Vector2[] Angles =
    [
        .. from tilt in (float[])[8, 18, 30] from turn in (float[])[180, 160, 200, 140, 220, 120, 240, 100, 260] select new Vector2(tilt, turn),
    ];

    /// <summary>In a friend's profile the user's own avatar is hidden.</summary>
    private IEnumerable<WorldAvatar> People => avatars.EnumerateAvatars().Where(static avatar => avatar.AvatarModerator.Owner.ActiveInScene);

    /// <summary>The room's owner, or whose profile it is.</summary>
    private WorldAvatar? Star => People.MinBy(static avatar => avatar.Member.Role);

    /// <summary>Call it before the room is shown.</summary>
    public async Task ShowFacesAsync(CancellationToken cancel)
    {
        // The physics notice in their next step where the furniture stands.
        await App.Frame.Next(Stage.LastFixed, cancel);
        if (FindView(Star) is { } view)
            cameras.SetTpsParameter(view.Radius, view.LookAtOffset, view.Angle);
    }

    /// <summary>
    /// Looks for a good view again when the user or the owner has come to rest elsewhere, when somebody has come or sat down, and after decorating.
    /// </summary>
    public void Follow(SceneObject room, CancellationToken cancel)
    {
        roomService.IsBuildMode.Skip(1).Where(static builds => !builds).Subscribe(_ => ShowFacesAsync(cancel).Forget()).RegisterTo(cancel);
        Observable
            .Interval(RestInterval)
            .Select(_ => (Mine: PlaceOf(avatars.FindMyAvatar()), Owners: PlaceOf(Star), Others: CountOthers()))
            .Pairwise()
            .Where(static places => places.Current == places.Previous)
            .Select(static places => places.Current)
            .DistinctUntilChanged()
            .Pairwise()
            .Subscribe(rest => SettleDown(room, hasWalked: rest.Current.Mine != rest.Previous.Mine))
            .RegisterTo(cancel);
        var last = avatars.FindMyAvatar()?.Root.Position ?? Vector3.Zero;
        room.Each(Stage.Update)
            .Select(_ => avatars.FindMyAvatar())
            .WhereNotNull()
            .Subscribe(mine =>
            {
                var step = (mine.Root.Position - last) with { Y = 0 };
                last = mine.Root.Position;
                if (step != Vector3.Zero && mine.WorldPlayer.RidableItem == null)
                    LeadBack(step.Length());
            })
            .RegisterTo(cancel);
    }

    /// <summary>Furniture can move its riders, who rest nevertheless. Others come to rest slowly, so their exact position does not count.</summary>
    private static Vector3 PlaceOf(WorldAvatar? avatar)
    {
        if (avatar is null)
            return Vector3.Zero;
        var seat = avatar.WorldPlayer.RidableItem;
        var furniture = seat != null ? seat.Owner.GetAbove<RoomFurniture>() : null;
        return Vector3.Round((furniture != null ? furniture.Owner.Position : avatar.Root.Position) / PlaceSize);
    }

    private (int Present, int Seated) CountOthers()
    {
        var all = People.ToList();
        return (all.Count, all.Count(static avatar => avatar.WorldPlayer.RidableItem != null));
    }

    /// <summary>While the user walks, their own avatar returns to the middle of the picture.</summary>
    private void LeadBack(float step)
    {
        var view = cameras.Parameter;
        var aside = view.LookAtOffset with { Y = 0 };
        if (aside == Vector3.Zero || cameras.FramedViews > 0)
            return;
        var rest = aside * Math.Max(0, 1 - step / aside.Length());
        cameras.SetTpsParameter(view.Radius, rest with { Y = view.LookAtOffset.Y }, view.Angle);
    }

    private void SettleDown(SceneObject room, bool hasWalked)
    {
        var mine = avatars.FindMyAvatar();
        var present = cameras.Parameter;
        var goal = FindView(hasWalked ? mine : Star);
        // Viewers have come for the owner's face, not for their back.
        if (hasWalked && mine is { Member.Role: WorldMatchMemberRole.Owner, StandsStill: true } && present.Mode == WorldCameraMode.Tps)
            mine.TurnTo((goal ?? present).Angle.Y + 180);
        if (goal is not null)
            MoveSmoothly(room, present, goal.Value);
    }

    private void MoveSmoothly(SceneObject room, WorldCameraParameter from, WorldCameraParameter goal)
    {
        var moved = 0f;
        // By steps, so that a finger can turn the camera meanwhile.
        Tween
            .Value(
                0,
                1,
                SecondsToMove,
                done =>
                {
                    var step = done - moved;
                    moved = done;
                    var now = cameras.Parameter;
                    cameras.SetTpsParameter(
                        now.Radius + (goal.Radius - from.Radius) * step,
                        now.LookAtOffset + (goal.LookAtOffset - from.LookAtOffset) * step,
                        now.Angle + (goal.Angle - from.Angle) * step
                    );
                }
            )
            .With(Ease.InOutSine)
            .BoundTo(room);
    }

    /// <returns>Null if the present view is good, and while the user changes clothes or takes a photo.</returns>
    private WorldCameraParameter? FindView(WorldAvatar? star)
    {
        var present = cameras.Parameter;
        if (avatars.FindMyAvatar() is not { } mine || star is null || present.Mode == WorldCameraMode.Fps || cameras.FramedViews > 0)
            return null;
        var people = People.ToList();
        var pivot = mine.Root.Position;
        var face = RoomSight.FaceOf(star);
        var group = people.Select(RoomSight.FaceOf).Where(other => Vector3.Distance(other, face) < MaxGroupDistance).ToList();
        var middle = group.Aggregate(Vector3.Add) / group.Count;
        var turned = Angles.Select(angle => present with { Angle = angle });
        var moved =
            from aim in (Vector3[])[face, middle]
            from distance in Distances
            from angle in Angles
            select present with
            {
                Radius = distance,
                LookAtOffset = aim - pivot - Vector3.UnitY * BelowFace,
                Angle = angle,
            };
        var best = turned
            .Select(view => (View: view, Gain: Rate(view) / MinGainOfTurn))
            .Concat(moved.Select(view => (View: view, Gain: Rate(view) / MinGain)))
            .MaxBy(static found => found.Gain);
        return best.Gain > Rate(present) ? best.View : null;

        float WeightOf(WorldAvatar person) =>
            person == star ? StarWeight
            : person.Member.Role == WorldMatchMemberRole.Owner ? OwnerWeight
            : 1;

        float Rate(WorldCameraParameter view) =>
            sight.RatePlace(pivot + view.LookAtOffset, view, people)
            * people.Sum(person => WeightOf(person) * sight.Rate(pivot + view.LookAtOffset, view, person, people));
    }
}
