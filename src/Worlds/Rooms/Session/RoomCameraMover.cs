using WorldAvatar = Tesmira.Worlds.SimpleWorldAvatarContext;

namespace Tesmira.Worlds;

/// <summary>
/// Moves the room's camera to where it shows the face that one came for: the owner's, or one's own after walking about. Others near it are in the
/// picture, too. The camera stays where it is if the view is good already.
/// </summary>
public sealed class RoomCameraMover(
    WorldCameraManager cameras,
    WorldAvatarManager avatars,
    WorldMatchManager matches,
    RoomService roomService,
    RoomViewFinder finder,
    GiftManagerService gifts
)
{
    private const float SecondsToMove = 0.9f;
    private const float PlaceSize = 0.2f;

    /// <summary>While the user walks, the camera turns by up to so many degrees a metre, to stay this far inside the side walls.</summary>
    private const float MaxTurnPerMetre = 90;
    private const float WallClearance = 0.8f;

    /// <summary>Turning the view this far leads from the middle between people to the one round whom the user looks.</summary>
    private const float DegreesToLead = 30;
    private static readonly TimeSpan RestInterval = TimeSpan.FromSeconds(0.5);
    private readonly Subject<WorldCameraParameter> _settled = new();
    private Tween? _movement;

    /// <summary>How often the user has walked, also without getting anywhere. Each time they stop with their back to the viewers.</summary>
    private int _walks;

    /// <summary>Whether the user has walked or sat down since the last rest.</summary>
    private bool _hasMoved;

    /// <summary>From the user's first walk on, whoever else moves. Who is only placed elsewhere wants to see the owner.</summary>
    private bool _showsUser;

    /// <summary>Whether the user has turned or zoomed the view since they last walked. It stays while others walk, unless the owner leaves it.</summary>
    private bool _isUsersOwn;

    /// <summary>Whose arrow the user has pressed. While they see this friend, they need not see themselves.</summary>
    private WorldAvatar? _lookedFor;

    /// <summary>Whether the room itself has turned the view, to show somebody who sits with their back to the usual side. Else the user looks round.</summary>
    private bool _hasTurnedBack;

    /// <summary>The view that was chosen, also when it is the present one.</summary>
    public Observable<WorldCameraParameter> Settled => _settled;

    /// <summary>Whose face one wants to see.</summary>
    private WorldAvatar? Shown => Chosen ?? (_showsUser ? avatars.FindMyAvatar() : finder.Star);

    private WorldAvatar? Chosen => finder.People.FirstOrDefault(avatar => avatar.WorldPlayer == cameras.Chosen);

    private bool IsFaceHidden => Shown is { } shown && finder.IsBehindFriend(shown);

    /// <summary>Neither walking, nor touching the screen, perhaps to turn the view, nor in the closet or a photo.</summary>
    private bool IsUserAtRest =>
        App.Input.Touches.Count == 0 && cameras.FramedViews == 0 && avatars.FindMyAvatar() is not { WorldPlayer.IsWalking: true };

    /// <summary>Call it before the room is shown.</summary>
    public async Task ShowFacesAsync(CancellationToken cancel)
    {
        // The physics notice in their next step where the furniture stands.
        await App.Frame.Next(Stage.LastFixed, cancel);
        NoteSide(finder.Star);
        if (finder.Find(finder.Star, avoidsTurns: false) is not { } view)
            return;
        _movement?.Kill();
        EndUsersOwn();
        cameras.SetTpsParameter(view.Radius, view.LookAtOffset, view.Angle);
        _settled.OnNext(view);
    }

    /// <summary>
    /// Looks for a good view again when the user or the owner has come to rest elsewhere, when somebody has come, sat down or walked, after decorating, and
    /// when the window has another size.
    /// </summary>
    public void Follow(SceneObject room, CancellationToken cancel)
    {
        roomService.IsBuildMode.Skip(1).Where(static builds => !builds).Subscribe(_ => ShowFacesAsync(cancel).Forget()).RegisterTo(cancel);
        AtRest(() =>
                (
                    Mine: PlaceOf(avatars.FindMyAvatar()),
                    Walks: _walks,
                    Owners: PlaceOf(finder.Star),
                    Others: SumUpOthers(),
                    Window: (App.Screen.Width, App.Screen.Height)
                )
            )
            // The first rest counts, too: the owner may have appeared after the room.
            .Prepend([default])
            .Pairwise()
            .Subscribe(rest => SettleDown(room, isElsewhere: rest.Current.Mine != rest.Previous.Mine))
            .RegisterTo(cancel);
        // Whoever comes appears where they stay, perhaps right before the camera.
        App.Frame.Watch(() => finder.People.Count())
            .Pairwise()
            .Where(count => count.Current > count.Previous && !_isUsersOwn && IsUserAtRest)
            .Subscribe(_ => ImproveView(room, Shown))
            .RegisterTo(cancel);
        // In the closet and in a photo, gestures turn another view.
        cameras.OnGesture.Where(_ => cameras.FramedViews == 0).Subscribe(_ => _isUsersOwn = true).RegisterTo(cancel);
        AtRest(() => cameras.Parameter.Angle).Subscribe(_ => KeepTurnedView(room)).RegisterTo(cancel);
        // But whom they have zoomed in on, or else the owner, is shown again after getting up and walking out of that view, unless the user has turned it
        // meanwhile.
        AtRest(() =>
                (
                    Place: PlaceOf(Chosen ?? finder.Star),
                    IsSeen: (Chosen ?? finder.Star) is { } other && finder.IsInPicture(other),
                    View: cameras.Parameter
                )
            )
            .Pairwise()
            .Where(rest => _isUsersOwn && rest.Previous.IsSeen && !rest.Current.IsSeen)
            .Where(rest => rest.Current.Place != rest.Previous.Place && rest.Current.View == rest.Previous.View)
            .Subscribe(_ => ImproveView(room, Chosen ?? finder.Star))
            .RegisterTo(cancel);
        // Gifts come to the owner.
        var giftManager = gifts.GiftManager;
        if (giftManager != null)
            giftManager
                .OnSpawnGift.Where(gift => !MobileGiftType.IsLikeGift(gift.MobileType) && !_isUsersOwn && IsUserAtRest)
                .Subscribe(_ => ShowWithOwner(room, avatars.FindMyAvatar()))
                .RegisterTo(cancel);
        // Who comes on stage may stand far from the owner, and both want to see each other there.
        matches
            .Match.OnRoleChangedMember.Where(static member => member.Role == WorldMatchMemberRole.CollabUser)
            .Where(_ => IsUserAtRest)
            .Subscribe(member =>
            {
                if (matches.Me?.MemberId == member.MemberId)
                    ComeOnStage(room);
                else if (matches.Me?.Role == WorldMatchMemberRole.Owner)
                    ShowWithOwner(room, avatars.FindAvatar(member.MemberId));
            })
            .RegisterTo(cancel);
        avatars
            .PresentAndAddedAvatars.Where(avatars.IsMyAvatar)
            .Subscribe(mine =>
            {
                App.Frame.Watch(() => mine.Root.Position).Pairwise().Subscribe(way => LeadBack(mine, way.Current - way.Previous)).AddTo(mine.Root);
                App.Frame.Watch(() => cameras.Parameter.Angle.Y)
                    .Pairwise()
                    .Where(_ => cameras.Chosen != null || (_showsUser && finder.SeatedTogether.Count == 0))
                    // Not when a finger has just pressed a friend's arrow, which turns the view at once.
                    .Where(_ => cameras.FramedViews == 0 && App.Input.Touches.Any(static touch => touch.Phase != TouchPhase.Ended))
                    .Subscribe(turn =>
                        cameras.LeadToChosen(Math.Min(1, MathF.Abs(Rotations.Difference(turn.Previous, turn.Current)) / DegreesToLead))
                    )
                    .AddTo(mine.Root);
                App.Frame.Watch(() => mine.WorldPlayer.IsWalking).Where(static walks => walks).Subscribe(_ => BeginWalk()).AddTo(mine.Root);
            })
            .RegisterTo(cancel);
    }

    /// <summary>For a user who sits and looks for this friend. The view stays then, as if they had turned it themselves.</summary>
    public void ShowFriend(SceneObject room, WorldAvatar friend)
    {
        cameras.EndZoom();
        _isUsersOwn = true;
        _lookedFor = friend;
        NoteSide(friend);
        if (finder.FindFriend(friend) is { } view)
            MoveSmoothly(room, cameras.Parameter, view);
    }

    /// <summary>Emits what has changed, once it stays the same and the user is at rest.</summary>
    private Observable<T> AtRest<T>(Func<T> look)
        where T : IEquatable<T> =>
        Observable
            .Interval(RestInterval)
            .Select(_ => look())
            .Pairwise()
            .Where(seen => seen.Current.Equals(seen.Previous) && IsUserAtRest)
            .Select(static seen => seen.Current)
            .DistinctUntilChanged();

    /// <summary>Furniture can move its riders, who rest nevertheless. Others come to rest slowly, so their exact position does not count.</summary>
    private static Vector3 PlaceOf(WorldAvatar? avatar)
    {
        if (avatar is null)
            return Vector3.Zero;
        var furniture = RoomViewFinder.FurnitureOf(avatar);
        return Vector3.Round((furniture != null ? furniture.Owner.Position : avatar.Root.Position) / PlaceSize);
    }

    /// <summary>Differs when somebody has come, sat down, or stopped elsewhere, perhaps in front of the owner.</summary>
    private (int Present, int Seated, Vector3 Places) SumUpOthers()
    {
        var all = finder.People.ToList();
        return (
            all.Count,
            all.Count(static avatar => avatar.WorldPlayer.RidableItem != null),
            all.Select(PlaceOf).Aggregate(Vector3.Zero, Vector3.Add)
        );
    }

    /// <summary>A view that went on turning would lead the user round a corner.</summary>
    private void BeginWalk()
    {
        _walks++;
        _movement?.Kill();
    }

    /// <summary>While the user walks, their own avatar returns to the middle of the picture, and the camera stays in the room.</summary>
    private void LeadBack(WorldAvatar mine, Vector3 step)
    {
        if (mine.StandsStill)
            return;
        _hasMoved = true;
        var view = cameras.Parameter;
        if (cameras.FramedViews > 0 || mine.WorldPlayer.RidableItem != null)
            return;
        var length = (step with { Y = 0 }).Length();
        var aside = view.LookAtOffset with { Y = 0 };
        var rest = aside == Vector3.Zero ? aside : aside * Math.Max(0, 1 - length / aside.Length());
        var turn = Math.Clamp(TurnFromWall(view, mine.Root.Position.X + rest.X), -length * MaxTurnPerMetre, length * MaxTurnPerMetre);
        cameras.SetTpsParameter(view.Radius, rest with { Y = view.LookAtOffset.Y }, view.Angle + turn * Vector2.UnitY);
    }

    /// <summary>In degrees; 0 while the camera is inside the side walls.</summary>
    /// <param name="view">The present one.</param>
    /// <param name="x">Of what the camera looks at.</param>
    private static float TurnFromWall(WorldCameraParameter view, float x)
    {
        const float limit = RoomSettings.HalfWidth - WallClearance;
        var reach = view.Radius * MathF.Cos(float.DegreesToRadians(view.Angle.X));
        var eye = x + view.Radius * WorldCameraManager.OutwardAt(view.Angle).X;
        if (MathF.Abs(eye) <= limit)
            return 0;
        // At 0 and at 180 degrees the camera looks along the side walls.
        var sine = Math.Clamp((Math.Clamp(eye, -limit, limit) - x) / reach, -1, 1);
        var aside = float.RadiansToDegrees(MathF.Asin(sine));
        return Rotations.Difference(view.Angle.Y, MathF.Abs(view.Angle.Y - 180) > 90 ? -aside : 180 + aside);
    }

    /// <summary>
    /// Whoever turns the view themselves keeps its direction and height, with a friend beside them on the sofa in the picture, too. It stays while they
    /// see another friend for whom they have looked. Whoever stands or sits alone gets another view when a friend hides their face.
    /// </summary>
    private void KeepTurnedView(SceneObject room)
    {
        var together = finder.SeatedTogether;
        var seesFriend = finder.People.Any(person => person == _lookedFor && !together.Contains(person) && finder.IsInPicture(person));
        if (_isUsersOwn && !seesFriend && cameras.Chosen == null && (finder.FindTogether(together) ?? FindLostUser()) is { } view)
            MoveSmoothly(room, cameras.Parameter, view);
        else if (together.Count == 0 && IsFaceHidden)
            ImproveView(room, Shown);
    }

    /// <summary>
    /// Who sits alone in a corner has the middle of the view before them, and turns themselves out of it. With their friends if the picture has room for all.
    /// </summary>
    /// <returns>Null if they are in the picture.</returns>
    private WorldCameraParameter? FindLostUser()
    {
        if (avatars.FindMyAvatar() is not { WorldPlayer.RidableItem: not null } mine || finder.IsInPicture(mine))
            return null;
        var all = finder.People.ToList();
        return finder.FindTogether(all) is { } view && finder.Shows(view, all) ? view : finder.FindTogether([mine]);
    }

    /// <summary>Shows this person and the owner together, if one picture has room for both.</summary>
    private void ShowWithOwner(SceneObject room, WorldAvatar? other)
    {
        if (other is null || finder.Star is not { } owner)
            return;
        WorldAvatar[] both = [other, owner];
        if (finder.FindTogether(both) is { } view && finder.Shows(view, both))
            MoveSmoothly(room, cameras.Parameter, view);
    }

    /// <summary>A user who has looked round would see the owner and themselves from behind.</summary>
    private void ComeOnStage(SceneObject room)
    {
        EndUsersOwn();
        ImproveView(room, finder.Star, endsLookingRound: true);
    }

    /// <param name="isElsewhere">Whether the user is.</param>
    private void SettleDown(SceneObject room, bool isElsewhere)
    {
        if (isElsewhere)
        {
            _showsUser = _hasMoved;
            EndUsersOwn();
        }
        _hasMoved = false;
        // Somebody may have stopped before the face.
        if (!_isUsersOwn || IsFaceHidden)
            ImproveView(room, Shown, endsLookingRound: isElsewhere && avatars.FindMyAvatar() is { WorldPlayer.RidableItem: not null });
    }

    private void EndUsersOwn()
    {
        _isUsersOwn = false;
        _lookedFor = null;
        cameras.EndZoom();
    }

    /// <param name="endsLookingRound">For who has sat down, perhaps on a seat that they had to look round for, and would see their own back.</param>
    private void ImproveView(SceneObject room, WorldAvatar? star, bool endsLookingRound = false)
    {
        var present = cameras.Parameter;
        NoteSide(star);
        if (cameras.IsTurnedAway && !_hasTurnedBack && !endsLookingRound)
        {
            // The view of who sat may be too low for their head once they have got up.
            if (_showsUser && star is not null && avatars.IsMyAvatar(star) && finder.FindTogether([star], RoomSight.AboveFace) is { } view)
                MoveSmoothly(room, present, view);
            return;
        }
        var goal = finder.Find(star, avoidsTurns: true);
        _settled.OnNext(goal ?? present);
        if (goal is not null)
            MoveSmoothly(room, present, goal.Value);
    }

    /// <summary>The view counts as turned by the room until it is back on the usual side: whoever walks stops it on its way.</summary>
    private void NoteSide(WorldAvatar? star) => _hasTurnedBack = finder.IsSeenFromOtherSide(star) || (_hasTurnedBack && cameras.IsTurnedAway);

    private void MoveSmoothly(SceneObject room, WorldCameraParameter from, WorldCameraParameter goal)
    {
        // Or its remaining steps would lead past the new goal.
        _movement?.Kill();
        var moved = 0f;
        // The short way round.
        var turn = (goal.Angle - from.Angle) with
        {
            Y = Rotations.Difference(from.Angle.Y, goal.Angle.Y),
        };
        if (!finder.IsWayFree(from, goal with { Angle = from.Angle + turn }))
        {
            cameras.SetTpsParameter(goal.Radius, goal.LookAtOffset, goal.Angle);
            return;
        }
        // By steps, so that a finger can turn the camera meanwhile.
        _movement = Tween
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
                        now.Angle + turn * step
                    );
                }
            )
            .With(Ease.InOutSine)
            .BoundTo(room);
    }
}
