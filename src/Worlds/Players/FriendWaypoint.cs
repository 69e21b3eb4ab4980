namespace Tesmira.Worlds;

/// <summary>
/// Leads guests and visitors to the owner, and the owner to the first guest or else visitor: to the gate behind which they are, or to themselves when
/// they are out of sight.
/// A tap leads the user to the friend's side. Who sits stays there and only sees them, unless a carousel would carry the view away again.
/// </summary>
[Needs(typeof(Waypoint))]
public sealed class FriendWaypoint : Component
{
    private static readonly TimeSpan SearchInterval = TimeSpan.FromSeconds(0.5);

    [Inject]
    private readonly WorldAvatarManager _avatars;

    [Inject]
    private readonly WorldUsernameManager _usernames;

    [Inject]
    private readonly WorldCameraManager _cameraManager;

    [Inject]
    private readonly WorldNameplates _nameplates;

    /// <summary>None outside a room.</summary>
    [Inject]
    private readonly RoomCameraMover? _cameraMover;

    [Authored]
    private readonly TextGraphic _nameText;

    [Authored]
    private readonly Button _followButton;

    /// <summary>While it is inactive, taps go to what is behind the marker.</summary>
    [Authored]
    private readonly SceneObject _tapArea;

    /// <summary>None in a world of a single area.</summary>
    [Authored]
    private readonly WorldWarpController? _warps;

    private readonly FreePlaces _places = new();
    private readonly SerialDisposable _watching = new();
    private IReadOnlyList<WorldWarpPoint> _gates = [];

    /// <summary>The name of the gate at which the friend's name stands, which would be behind it.</summary>
    private SceneObject? _coveredSign;

    /// <summary>Runs after that of the <see cref="Waypoint"/>.</summary>
    protected override int LateOrder => 61;

    protected override void OnStart()
    {
        _watching.AddTo(this);
        Disposable.Create(() => _nameplates.NamedByMarker.Value = null).AddTo(this);
        if (_warps != null)
            _gates = [.. _warps.Owner.GetAllBelow<WorldWarpPoint>(inactiveToo: true)];
        var search = Observable.Interval(SearchInterval).Select(_ => FindFriend()).Share();
        search.Subscribe(PointAt).AddTo(this);
        search
            .Where(static friend => friend is not null)
            .Select(friend => (friend!.Member.PumloId, Area: FindAreaElsewhere(friend)))
            .DistinctUntilChanged()
            .SubscribeAwait((friend, cancel) => ShowNameAsync(friend.PumloId, friend.Area, cancel), AwaitOperation.Switch)
            .AddTo(this);
        _followButton.Clicked.Subscribe(_ => Follow()).AddTo(this);
        // The marker may stand right where the user turns or zooms the view. Here, because it hides as soon as that has turned to the friend.
        Owner
            .On(PointerAction.BeginDrag)
            .Merge(Owner.On(PointerAction.Drag))
            .Subscribe(drag => _cameraManager.UpdateCameraParameterByGesture(new(1, drag.Position, drag.Delta, 1, 0)))
            .AddTo(this);
        Owner
            .On(PointerAction.Scroll)
            .Subscribe(wheel => _cameraManager.UpdateCameraParameterByGesture(TransformGesture.PinchOf(wheel.Position, wheel.Delta.Y)))
            .AddTo(this);
    }

    protected override void OnLate()
    {
        var waypoint = Owner.Require<Waypoint>();
        _nameplates.NamedByMarker.Value = waypoint.IsMarkerShown ? waypoint.Target : null;
        _tapArea.Active = waypoint.TakesTaps;
    }

    private SimpleWorldAvatarContext? FindFriend() =>
        _avatars
            .EnumerateAvatars()
            .Where(avatar => !_avatars.IsMyAvatar(avatar))
            .MinBy(static avatar => (avatar.Member.Role, avatar.Member.MemberId));

    private void PointAt(SimpleWorldAvatarContext? friend)
    {
        var waypoint = Owner.Require<Waypoint>();
        var area = friend is null ? null : FindAreaElsewhere(friend);
        waypoint.HidesInSight = area is null;
        waypoint.StandsBeside = area is not null;
        waypoint.StaysPut =
            friend is not null
            && _avatars.FindMyAvatar() is { WorldPlayer: { RidableItem: not null } me }
            && (area is not null || IsCarriedAwayFrom(friend.WorldPlayer, me));
        waypoint.Target =
            friend is null || _avatars.FindMyAvatar() is not { } mine ? null
            : area is { } elsewhere ? GateTo(elsewhere)
            : IsWatchingFilm(mine.WorldPlayer) ? null
            : friend.Root;
        CoverSign(area is null || waypoint.StaysPut || waypoint.Target == null || !waypoint.IsUseful ? null : waypoint.Target.Find("PlaceSign"));
    }

    private void CoverSign(SceneObject? sign)
    {
        if (sign == _coveredSign)
            return;
        if (_coveredSign != null)
            _coveredSign.Active = true;
        if (sign != null)
            sign.Active = false;
        _coveredSign = sign;
    }

    /// <summary>Then nothing lies over the film, unless the friend has gone elsewhere.</summary>
    private static bool IsWatchingFilm(WorldPlayer player) => player.RidableItem != null && WorldSeatView.FindFilm(player.RidableItem.Owner) != null;

    /// <summary>The area in which the friend is; null if the user is there, too.</summary>
    private int? FindAreaElsewhere(SimpleWorldAvatarContext friend) =>
        _warps != null && friend.WorldPlayer.WarpComponentIndex is var area && area != _warps.CurrentEnableAreaIndex ? area : null;

    private async ValueTask ShowNameAsync(string id, int? area, CancellationToken cancel)
    {
        _nameText.Text = "";
        var name = await _usernames.GetUsernameAsync(id, cancel);
        var whereabouts = area is { } index ? _warps!.GetTargetWarpComponent(index)?.FriendIsHereKey : null;
        _nameText.Text = name == "" || string.IsNullOrEmpty(whereabouts) ? name : Localizer.GetFormattedString(whereabouts, name);
    }

    private void Follow()
    {
        if (FindFriend() is not { } friend || _avatars.FindMyAvatar() is not { } mine)
            return;
        if (FindAreaElsewhere(friend) is { } area)
        {
            if (!mine.WorldPlayer.IsLockInput.Value)
                _gates.FirstOrDefault(gate => gate.TargetArea == area)?.Enter(mine.WorldPlayer, () => StandBeside(friend, mine));
            return;
        }
        if (IsCarriedAwayFrom(friend.WorldPlayer, mine.WorldPlayer))
        {
            GoTo(friend, mine, getsUp: true);
            return;
        }
        // In a room, a camera turned round a seat would look at its back, or from behind a wall.
        if (_cameraMover is not null && mine.WorldPlayer.RidableItem != null && _cameraManager.Parameter.Mode == WorldCameraMode.Tps)
        {
            _cameraMover.ShowFriend(Owner.GetAbove<WorldStage>()!.Owner, friend);
            return;
        }
        // Also while the picture still changes to that of a photo, when steps and gates are locked.
        mine.WorldPlayer.GetFeature<WorldAvatarRidableController>()?.TryStepAway();
        // Whoever talks in a room is seen from the front. It shows both faces once they stand together.
        if (Owner.GetAbove<WorldStage>()!.HasStick)
        {
            LookAt(friend, mine);
            Watch(friend, mine);
        }
        GoTo(friend, mine, getsUp: false);
    }

    private void LookAt(SimpleWorldAvatarContext friend, SimpleWorldAvatarContext mine)
    {
        if (mine.WorldPlayer.RidableItem != null && _cameraManager.Parameter.Mode == WorldCameraMode.Fps)
            _cameraManager.TurnHeadTo(mine.WorldPlayer, friend.WorldPlayer);
        else
            _cameraManager.LookPast(mine.Root.Position, friend.Root.Position);
    }

    private void GoTo(SimpleWorldAvatarContext friend, SimpleWorldAvatarContext mine, bool getsUp) =>
        mine.WorldPlayer.GetFeature<WorldTapWalk>()?.GoTo(friend.WorldPlayer, Owner.GetAbove<WorldStage>()!.Owner, getsUp);

    /// <summary>Whether the user sits on a carousel, and the friend doesn't. A view that turned to them would soon have lost them again.</summary>
    private static bool IsCarriedAwayFrom(WorldPlayer friend, WorldPlayer me) =>
        me.RidableItem != null
        && me.RidableItem.IsCarriedRound
        && (friend.RidableItem == null || friend.RidableItem.Owner.Parent != me.RidableItem.Owner.Parent);

    /// <summary>A carousel would soon carry the friend out of the picture. Until they get up, or the user turns the view, walks, sits down or gets up.</summary>
    private void Watch(SimpleWorldAvatarContext friend, SimpleWorldAvatarContext mine)
    {
        var seat = mine.WorldPlayer.RidableItem;
        var views = _cameraManager.FramedViews;
        var mode = _cameraManager.Parameter.Mode;
        _watching.Disposable = _cameraManager
            .OnShouldCameraUpdate.TakeUntil(_cameraManager.OnGesture)
            .TakeWhile(_ =>
                friend.Root != null
                && mine.Root != null
                && friend.WorldPlayer.RidableItem != null
                && mine.WorldPlayer.RidableItem == seat
                && !mine.WorldPlayer.IsWalking
                && _cameraManager.FramedViews == views
                && _cameraManager.Parameter.Mode == mode
            )
            .Subscribe(_ => LookAt(friend, mine));
    }

    /// <summary>Both look the same way, so that neither hides the other. Without a free place, the user stays where everybody arrives.</summary>
    private void StandBeside(SimpleWorldAvatarContext friend, SimpleWorldAvatarContext mine)
    {
        if (friend.Root == null || FindAreaElsewhere(friend) is not null || _places.FindBeside(friend.Root, mine.Root) is not { } place)
            return;
        mine.WorldPlayer.PlaceAt(place);
        mine.Root.Angles = new(0, friend.Root.Angles.Y, 0);
        _cameraManager.UpdateCameraAngleYByAvatar(friend.Root);
    }

    /// <summary>The first area is the one from which all others can be reached.</summary>
    private SceneObject? GateTo(int area) =>
        _gates
            .Where(gate => gate.Owner.ActiveInScene && (gate.TargetArea == area || gate.TargetArea == 0))
            .OrderBy(gate => gate.TargetArea != area)
            .Select(static gate => gate.Owner)
            .FirstOrDefault();
}
