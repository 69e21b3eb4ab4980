namespace Tesmira.Worlds;

/// <summary>
/// Leads a guest to the owner, and the owner to their first guest: to the gate behind which they are, or to themselves when they are out of sight.
/// </summary>
[Needs(typeof(Waypoint))]
public sealed class FriendWaypoint : Component
{
    /// <summary>Friends who are nearer than this many metres haven't lost each other.</summary>
    private const float NearBy = 4;

    private static readonly TimeSpan SearchInterval = TimeSpan.FromSeconds(0.5);

    [Inject]
    private readonly WorldAvatarManager _avatars;

    [Inject]
    private readonly WorldUsernameManager _usernames;

    [Authored]
    private readonly TextGraphic _nameText;

    /// <summary>None in a world of a single area.</summary>
    [Authored]
    private readonly WorldWarpController? _warps;

    private IReadOnlyList<WorldWarpPoint> _gates = [];

    protected override void OnStart()
    {
        if (_warps != null)
            _gates = [.. _warps.Owner.GetAllBelow<WorldWarpPoint>(inactiveToo: true)];
        var search = Observable.Interval(SearchInterval).Select(_ => FindFriend()).Share();
        search.Subscribe(PointAt).AddTo(this);
        search
            .Select(static friend => friend?.Member.PumloId)
            .DistinctUntilChanged()
            .Where(static id => id is not null)
            .Subscribe(id => _usernames.SetUsernameAsync(id!, _nameText, Lifetime).Forget())
            .AddTo(this);
    }

    private SimpleWorldAvatarContext? FindFriend() =>
        _avatars
            .EnumerateAvatars()
            .Where(avatar => !_avatars.IsMyAvatar(avatar) && avatar.Member.Role != WorldMatchMemberRole.Visitor)
            .MinBy(static avatar => (avatar.Member.Role, avatar.Member.MemberId));

    private void PointAt(SimpleWorldAvatarContext? friend)
    {
        var waypoint = Owner.Require<Waypoint>();
        var isElsewhere = friend is not null && _warps != null && friend.WorldPlayer.WarpComponentIndex != _warps.CurrentEnableAreaIndex;
        waypoint.HidesInSight = !isElsewhere;
        waypoint.Target =
            friend is null || _avatars.FindMyAvatar() is not { } mine ? null
            : isElsewhere ? GateTo(friend.WorldPlayer.WarpComponentIndex)
            : Vector3.Distance(friend.Root.Position, mine.Root.Position) > NearBy ? friend.Root
            : null;
    }

    /// <summary>The first area is the one from which all others can be reached.</summary>
    private SceneObject? GateTo(int area) =>
        _gates
            .Where(gate => gate.Owner.ActiveInScene && (gate.TargetArea == area || gate.TargetArea == 0))
            .OrderBy(gate => gate.TargetArea != area)
            .Select(static gate => gate.Owner)
            .FirstOrDefault();
}
