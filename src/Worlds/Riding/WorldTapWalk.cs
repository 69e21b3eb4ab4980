namespace Tesmira.Worlds;

/// <summary>
/// A tap on the ground or on a thing leads the user's avatar there, and onto a free seat. Moving the joystick cancels that. Only the sky, and the walls
/// of a room, are nothing to walk to.
/// </summary>
public sealed partial class WorldTapWalk(WorldPlayer player, WorldRidableItemManager items)
{
    /// <summary>From a rider's feet to who stands before them.</summary>
    private const float TalkDistance = 0.7f;
    private const float ArrivalDistance = 0.3f;
    private const float MaxHover = 2;

    /// <summary>If blocked, for example by a table or the seat's back, it sits down from up to this distance, else it gives up.</summary>
    private const float Reach = 1.6f;

    /// <summary>Two seats are equally near to a third if their distances differ by less.</summary>
    private const float SameDistance = 0.1f;

    /// <summary>An avatar that gets no nearer for this long is blocked by something.</summary>
    private const float BlockedTimeoutSeconds = 0.4f;

    /// <summary>It looks for another way again when it is blocked so many metres from where it last did, as at a gatepost on the way.</summary>
    private const float MinProgress = 0.5f;
    private const int MaxSearches = 3;

    /// <summary>Nearer to a goal that moves, no way leads to where it will be. This is more than the radius of a carousel with those who stand before it.</summary>
    private const float MeetingDistance = 4.5f;

    /// <summary>In degrees beside the straight way, and for so long at most, it runs around what blocks it.</summary>
    private const float DetourAngle = 65;
    private const float DetourSeconds = 4;

    /// <summary>A friend may walk on while the user is on the way to them.</summary>
    private const float SecondsBetweenLooks = 1;

    private readonly RayHit[] _hits = new RayHit[16];
    private readonly WalkingRoute _route = new(player);
    private readonly Subject<SceneObject> _onMet = new();
    private readonly Subject<WorldPlayer> _onAddressed = new();

    /// <summary>Where to walk before the goal; null until it is known whether something is in the way.</summary>
    private Stack<Vector3>? _corners;

    /// <summary>Where the last route began.</summary>
    private Vector3 _searchedAt;
    private int _searches;

    /// <summary>Null while the avatar isn't led anywhere.</summary>
    private SceneObject? _goal;

    /// <summary>Where on the goal, which may turn or drive meanwhile.</summary>
    private Vector3 _place;

    /// <summary>The seat at the goal, if it is one.</summary>
    private WorldRidableItem? _seat;

    /// <summary>The friend at the goal, if it is one.</summary>
    private WorldPlayer? _friend;

    /// <summary>The same friend if they don't sit, and may walk on.</summary>
    private WorldPlayer? _followed;
    private double _nextLook;
    private Vector3 _goalPosition;

    /// <summary>On which the user sat when they tapped.</summary>
    private WorldRidableItem? _left;
    private float _nearest;
    private double _nearestSince;

    /// <summary>The avatar has come to the friend, or to the board, that the user tapped.</summary>
    public Observable<SceneObject> OnMet => _onMet;

    /// <summary>The user has tapped a friend beside whom they already stand or sit.</summary>
    public Observable<WorldPlayer> OnAddressed => _onAddressed;

    /// <summary>Returns false if the ray meets nothing to walk to, or first an object that reacts to taps itself.</summary>
    public bool TryBegin(Ray ray)
    {
        if (player.IsLockInput.Value || RoomFurnitureTapDispatcher.FindAt(ray) is not null)
            return false;
        var rider = player.GetFeature<WorldAvatarRidableController>();
        // The second click of a double click on a seat.
        if (rider is { StartEntryMotion: true })
            return true;
        // In a view through a telescope there is nothing to walk to.
        if (rider?.TryStepAway() == true)
            return true;
        var target = FindTarget(ray);
        var friendsSeat = FindTappedFriend(ray);
        if (friendsSeat != null && IsBeside(friendsSeat))
        {
            _onAddressed.OnNext(friendsSeat.Rider.CurrentValue!);
            return true;
        }
        var tapped = friendsSeat ?? FindTappedSeat(ray, target.Goal);
        var own = player.RidableItem;
        // Whoever taps the pillow again wants to stay there, and not to stand up on the bed.
        if (tapped != null && tapped == own)
            return true;
        // No way leads to a seat in the air, as on the flying cloud, but over the plate that puts one there.
        if (tapped?.Owner.GetAbove<WorldAutoRideRidableItem>() is { Owner: var plate } && own?.Owner.Parent != tapped.Owner.Parent)
        {
            target = (plate, plate.Position);
            tapped = null;
        }
        _seat =
            tapped == null ? FindFreeSeatOn(target.Goal)
            : tapped.IsLocking.CurrentValue ? FindFreeNear(tapped)
            : items.FindBesideFriend(FindBestSide(tapped));
        if (tapped == null && own != null && WorldSeatView.FindFilm(own.Owner) is { } film && film == WorldSeatView.FindFilm(target.Goal))
            return true;
        var meant = _seat != null ? _seat : tapped;
        if (meant != null && own != null && own.Owner.Parent == meant.Owner.Parent)
        {
            // Nobody gets off a turning carousel to run after the seat or the friend beside them.
            _goal = null;
            if (_seat != null)
                _seat.Ride();
            return true;
        }
        _goal = null;
        if (_seat != null)
            Approach(_seat.TargetPoint, _seat.TargetPoint.Position);
        else if (tapped != null)
            ApproachRider(tapped);
        else if (target.Goal != null && player.TryEnterAgain(target.Goal))
            return true;
        else if (target.Goal != null)
            Approach(target.Goal, target.Position);
        else if (FindGroundTowards(ray) is { Goal: { } ground, Position: var shore })
            Approach(ground, shore);
        return _goal != null;
    }

    /// <summary>Leads to a place on the ground, or under something that hovers there.</summary>
    public void Begin(SceneObject ground, Vector3 place)
    {
        _seat = null;
        var below = new Ray(place, -Vector3.UnitY);
        var hovers = App.Physics.Cast(below, out var hit, MaxHover, WorldLayerMask.PlayerCollisionLayerMask);
        Approach(ground, hovers ? hit.Point : place);
    }

    /// <summary>The user has been led far enough.</summary>
    public void Stop() => _goal = null;

    /// <summary>Whether the user is on the way to another gate or plate. On a slow device, the way may lead through this one.</summary>
    public bool LeadsPast(SceneObject gate) => _goal != null && _goal.Get<WalkTarget>() != null && !_goal.IsBelow(gate);

    /// <summary>For a tap on a friend who stands.</summary>
    public void Address(WorldPlayer friend, SceneObject ground)
    {
        if (!player.IsLockInput.Value && !player.IsWalking && IsWithinTalk(friend))
            _onAddressed.OnNext(friend);
        GoTo(friend, ground);
    }

    /// <summary>Leads up to a friend, as near as one talks, or beside one who sits.</summary>
    /// <param name="getsUp">Whoever taps a friend from a seat doesn't mean to leave it.</param>
    public void GoTo(WorldPlayer friend, SceneObject ground, bool getsUp = false)
    {
        if ((player.RidableItem != null && !getsUp) || player.IsLockInput.Value)
            return;
        if (friend.RidableItem != null)
        {
            LeadBeside(friend.RidableItem);
            _friend = friend;
            return;
        }
        _goal = null;
        var way = friend.Owner.Position - player.Owner.Position;
        if (player.RidableItem == null && IsWithinTalk(friend))
        {
            _onMet.OnNext(friend.Owner);
            return;
        }
        Begin(ground, friend.Owner.Position - TalkDistance * Vector3.Normalize(way));
        _friend = friend;
        _followed = friend;
        _nextLook = App.Time.Now + SecondsBetweenLooks;
    }

    /// <summary>A friend was quicker. Leads to a free seat beside them, or else to where one talks with them.</summary>
    public void LeadBeside(WorldRidableItem taken)
    {
        _seat = FindFreeNear(taken);
        if (_seat != null)
            Approach(_seat.TargetPoint, _seat.TargetPoint.Position);
        else
            ApproachRider(taken);
    }

    /// <summary>Returns the direction in which to move the avatar: that of the joystick, or the way to the goal.</summary>
    public Vector2 GetDirection(Vector2 stick)
    {
        if (_goal == null || stick != Vector2.Zero || player.IsLockInput.Value)
        {
            _goal = null;
            return stick;
        }
        if (player.RidableItem != null)
        {
            // A plate on which it stepped may have put it on a cloud, or the user has pressed the button to sit before it arrived.
            if (player.RidableItem != _left)
            {
                _goal = null;
                return Vector2.Zero;
            }
            // Repeated in each frame, because the request is ignored while the avatar is still getting on.
            items.RequestGetOff(immediate: false);
            return Vector2.Zero;
        }
        if (_seat != null && _seat.IsLocking.CurrentValue)
            LeadBeside(_seat);
        FollowFriend(_goal);
        if (_goal == null)
            return Vector2.Zero;
        var goalPosition = Vector3.Transform(_place, _goal.LocalToWorld);
        var goalMove = goalPosition - _goalPosition;
        _goalPosition = goalPosition;
        var left = OffsetTo(goalPosition).Length();
        var isMeeting = goalMove != Vector3.Zero && left <= MeetingDistance;
        if (isMeeting && _seat != null && FindPassingSeat(_seat) is { } passing)
        {
            _goal = null;
            items.RequestRide(passing);
            return Vector2.Zero;
        }
        // Whether the goal moves is known from the second frame on. The way after a friend must not begin anew with a step towards what is between.
        if (_corners == null && (_nearest < float.MaxValue || _followed != null))
        {
            _corners = [];
            if (!isMeeting && !_route.IsStraight(player.Owner.Position, goalPosition))
                TryFindRoute(goalPosition);
        }
        var offset = OffsetTo(PassCorners(goalPosition, isMeeting));
        var distance = offset.Length();
        if (distance < _nearest - 0.05f)
        {
            _nearest = distance;
            _nearestSince = App.Time.Now;
        }
        var isStopped = App.Time.Now - _nearestSince > BlockedTimeoutSeconds;
        if (distance > ArrivalDistance && !isStopped)
            return offset / distance * (distance > 0.8f || _corners is { Count: > 0 } ? 1 : 0.6f);
        if (distance > ArrivalDistance && !isMeeting && TryFindRoute(goalPosition))
            return Vector2.Zero;
        // Only a gate or a plate has to be stepped on.
        var hasArrived = left <= (_goal.Get<WalkTarget>() is null ? Reach : ArrivalDistance);
        if (hasArrived)
            Arrive(_goal);
        else if (goalMove != Vector3.Zero && App.Time.Now - _nearestSince < DetourSeconds)
            // If the goal moves, as on a carousel, the two meet behind what is in the way.
            return GoAround(offset / distance, goalMove);
        _goal = null;
        return Vector2.Zero;
    }

    private void Arrive(SceneObject goal)
    {
        // A friend may have sat down meanwhile.
        if (_seat != null)
            items.RequestRide(items.FindBesideFriend(_seat));
        if (_friend != null)
            _onMet.OnNext(_friend.Owner);
        if (_seat != null || _friend != null)
            return;
        goal.Get<WalkTarget>()?.PressButton();
        // A tap on a film leads to the bench before it, on which friends may have taken all seats.
        if ((WorldSeatView.FindFilm(goal)?.Owner ?? goal.GetAbove<WholeThing>()?.Owner) is { } board)
            _onMet.OnNext(board);
    }

    private void Approach(SceneObject goal, Vector3 place)
    {
        _goal = goal;
        _left = player.RidableItem;
        _place = Vector3.Transform(place, goal.WorldToLocal);
        // Not the place itself: there and back it is rounded, and what rests would seem to move.
        _goalPosition = Vector3.Transform(_place, goal.LocalToWorld);
        _nearest = float.MaxValue;
        _corners = null;
        _searches = 0;
        _friend = null;
        _followed = null;
    }

    /// <summary>Leads on to where they are now, unless they have gone to another area.</summary>
    private void FollowFriend(SceneObject ground)
    {
        if (_followed == null || _followed.WarpComponentIndex != player.WarpComponentIndex)
            return;
        // The way must not end where the friend has been.
        if (App.Time.Now < _nextLook && OffsetTo(_goalPosition).Length() > Reach)
            return;
        _nextLook = App.Time.Now + SecondsBetweenLooks;
        if (_followed.RidableItem != null || Vector3.Distance(_followed.Owner.Position, _goalPosition) > TalkDistance + ArrivalDistance)
            GoTo(_followed, ground);
    }

    /// <summary>Nobody runs round a carousel after the seat that they tapped: they get on the first that comes within reach.</summary>
    private WorldRidableItem? FindPassingSeat(WorldRidableItem tapped)
    {
        var seat = FindFreeSeatOn(tapped.Owner) ?? tapped;
        return OffsetTo(seat.TargetPoint.Position).Length() <= Reach ? seat : null;
    }

    private void ApproachRider(WorldRidableItem taken)
    {
        Approach(taken.TargetPoint, taken.TargetPoint.Position + TalkDistance * taken.TargetPoint.Forward);
        _friend = taken.Rider.CurrentValue;
    }

    /// <summary>Something is in the way. Looks for another way to the goal, but not again from where the last one has ended.</summary>
    private bool TryFindRoute(Vector3 goal)
    {
        if (_searches == MaxSearches || (_searches > 0 && OffsetTo(_searchedAt).Length() < MinProgress))
            return false;
        _searches++;
        _searchedAt = player.Owner.Position;
        _corners = _route.Find(_searchedAt, goal);
        if (_corners.Count == 0)
            return false;
        _nearest = float.MaxValue;
        return true;
    }

    /// <summary>Returns the next corner, or the goal after the last one.</summary>
    /// <param name="goal">Where it is now.</param>
    /// <param name="isMeeting">The corners that are left lead to where the goal has been.</param>
    private Vector3 PassCorners(Vector3 goal, bool isMeeting)
    {
        while (_corners != null && _corners.TryPeek(out var corner))
        {
            if (!isMeeting && OffsetTo(corner).Length() > ArrivalDistance)
                return corner;
            _corners.Pop();
            _nearest = float.MaxValue;
        }
        return goal;
    }

    /// <summary>Turns the direction to the side to which the vector points.</summary>
    private static Vector2 GoAround(Vector2 direction, Vector3 aside)
    {
        var side = direction.X * aside.Z < direction.Y * aside.X ? -1 : 1;
        return Vector2.TransformNormal(direction, Matrix3x2.CreateRotation(side * float.DegreesToRadians(DetourAngle)));
    }

    private bool IsWithinTalk(WorldPlayer friend) => Vector3.Distance(friend.Owner.Position, player.Owner.Position) <= TalkDistance + ArrivalDistance;

    /// <summary>Not where a free seat is nearer to the friend: the tap leads there.</summary>
    private bool IsBeside(WorldRidableItem taken)
    {
        var own = player.RidableItem;
        if (own == null)
            return !player.IsWalking && IsWithinTalk(taken.Rider.CurrentValue!) && FindFreeNear(taken) == null;
        var free = items.FindFreeBeside(taken);
        return own.Owner.Parent == taken.Owner.Parent && (free == null || DistanceTo(free) > DistanceTo(own) - SameDistance);

        float DistanceTo(WorldRidableItem seat) => Vector3.Distance(seat.TargetPoint.Position, taken.TargetPoint.Position);
    }

    private Vector2 OffsetTo(Vector3 position)
    {
        var offset = position - player.Owner.Position;
        return new(offset.X, offset.Z);
    }
}
