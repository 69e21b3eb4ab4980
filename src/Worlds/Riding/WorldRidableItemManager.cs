namespace Tesmira.Worlds;

/// <summary>The ridable items of a world, those that the user is near, and the user's requests to get on and off.</summary>
public sealed class WorldRidableItemManager
{
    /// <summary>In metres. If another device sends a rider without naming the seat, the seat is searched for within this distance.</summary>
    private const float SearchRadius = 3;

    /// <summary>Seats that are this close to each other share a bench or a sofa.</summary>
    private const float BenchWidth = 1;

    /// <summary>The cosine of a little more: whoever lies on a bed has nobody on its edge behind their back.</summary>
    private const float RightAngle = -0.01f;

    private readonly List<WorldRidableItem> _items = [];
    private readonly List<WorldRidableItem> _candidates = [];
    private readonly Subject<WorldRidableItem> _onRequestRide = new();
    private readonly Subject<bool> _onRequestGetOff = new();
    private readonly Subject<WorldRidableItem> _onSeatLost = new();
    private readonly Subject<Unit> _onCandidateItemsChanged = new();
    private readonly ReactiveProperty<bool> _isButtonInteractive = new(true);
    private readonly ReactiveProperty<bool> _isRideOn = new();
    private WorldRidableItemController? _controller;

    public ReadOnlyReactiveProperty<bool> IsRidableItemButtonInteractive => _isButtonInteractive;
    public ReadOnlyReactiveProperty<bool> IsRideOn => _isRideOn;
    public Observable<WorldRidableItem> OnRequestRide => _onRequestRide;

    /// <summary>True to get off at once, without the animation.</summary>
    public Observable<bool> OnRequestGetOff => _onRequestGetOff;

    /// <summary>Another player has sat down on the user's seat, and keeps it.</summary>
    public Observable<WorldRidableItem> OnSeatLost => _onSeatLost;

    public Observable<Unit> OnCandidateItemsChanged => _onCandidateItemsChanged;
    public bool IsAvailableRidableItemIndex => _controller != null && _controller.IsAvailableRidableItemIndex;
    public bool IsGetOffWhenInputEnabled => _controller != null && _controller.IsGetOffWhenInputEnabled;

    public void RegisterRidableItem(WorldRidableItem item)
    {
        if (_items.Contains(item))
            throw new InvalidOperationException("Already registered");
        _items.Add(item);
        item.IsCandidate.Subscribe(isCandidate => SetCandidate(item, isCandidate)).AddTo(item);
        // Also where the user isn't near it: it may be the free half of their bench.
        item.IsLocking.Where(_ => _candidates.Count > 0).Subscribe(_ => _onCandidateItemsChanged.OnNext(default)).AddTo(item);
        item.Lifetime.Register(() =>
        {
            _items.RemoveAll(known => ReferenceEquals(known, item));
            SetCandidate(item, false);
        });
    }

    /// <summary>Only the first one is used.</summary>
    public void RegisterRidableItemController(WorldRidableItemController controller)
    {
        if (_controller == null)
            _controller = controller;
    }

    /// <summary>The free items near the user, in the order in which the user came near them.</summary>
    public IEnumerable<WorldRidableItem> GetCandidateItems() => _candidates.Where(item => !item.IsLocking.CurrentValue && IsOpen(item));

    /// <summary>The seat that the user is offered: the free one that they came near last, or else a free one beside a taken one.</summary>
    public WorldRidableItem? FindOffered()
    {
        var free = GetCandidateItems().LastOrDefault();
        return free != null ? FindBesideFriend(free) : _candidates.Select(FindFreeBeside).LastOrDefault(static seat => seat != null);
    }

    /// <summary>The nearest free seat of the same bench.</summary>
    public WorldRidableItem? FindFreeBeside(WorldRidableItem taken) =>
        FindSeats().Where(seat => !seat.IsLocking.CurrentValue && GetDistance(seat, taken) < BenchWidth).MinBy(seat => GetDistance(seat, taken));

    /// <summary>The free seats of the same piece, also on its other side. The nearest comes first.</summary>
    public IEnumerable<WorldRidableItem> FindFreeOnSame(WorldRidableItem seat) =>
        FindSeats()
            .Where(other => other.Owner.Parent == seat.Owner.Parent && !other.IsLocking.CurrentValue)
            .OrderBy(other => GetDistance(other, seat));

    /// <summary>Those that one can choose.</summary>
    public IEnumerable<WorldRidableItem> FindSeats() => _items.Where(item => item.Running && IsOpen(item));

    /// <summary>Where a seat faces a wall, those on the free side of the same piece serve, if it has any.</summary>
    public bool IsOpen(WorldRidableItem seat) =>
        !seat.FacesWall || _items.TrueForAll(other => other.Owner.Parent != seat.Owner.Parent || other.FacesWall);

    /// <summary>
    /// Returns the free seat itself, unless a friend sits behind its back, on the other side of a bed or beyond the pillar of a carousel. Then the free seat
    /// nearest to a friend is meant.
    /// </summary>
    public WorldRidableItem FindBesideFriend(WorldRidableItem free)
    {
        var seats = FindSeats().Where(seat => seat.Owner.Parent == free.Owner.Parent).ToArray();
        var friends = seats.Where(static seat => seat.Rider.CurrentValue is { IsMyAvatar: false }).ToArray();
        if (!friends.Any(friend => IsBackToBack(friend, free)))
            return free;
        // Rounded, because on a carousel the seats on both sides of a friend are equally near.
        return seats
                .Where(static seat => !seat.IsLocking.CurrentValue)
                .MinBy(seat => (MathF.Round(friends.Min(friend => GetDistance(friend, seat)), 1), GetDistance(free, seat)))
            ?? free;
    }

    public IEnumerable<WorldRidableItem> FindRidableItemsByHint(string hint) => _items.Where(item => hint != "" && item.SyncHint == hint);

    public IEnumerable<WorldRidableItem> FindNearRidableItems(Vector3 position) =>
        _items.Where(seat => seat.Running && Vector3.Distance(seat.TargetPoint.Position, position) < SearchRadius);

    public int GetIndexFromRidableItem(WorldRidableItem item) => _controller != null ? _controller.GetIndexFromWorldRidableItem(item) : -1;

    public WorldRidableItem? GetRidableItemFromIndex(int index) => _controller != null ? _controller.GetRidableItemFromIndex(index) : null;

    public void SetInteractiveRidableButton(bool isInteractive) => _isButtonInteractive.Value = isInteractive;

    public void SetIsRideOn(bool isRideOn) => _isRideOn.Value = isRideOn;

    public void RequestRide(WorldRidableItem item) => _onRequestRide.OnNext(item);

    public void RequestGetOff(bool immediate) => _onRequestGetOff.OnNext(immediate);

    public void NotifySeatLost(WorldRidableItem item) => _onSeatLost.OnNext(item);

    /// <summary>Call it for a player who leaves the world: the physics don't tell the seats that they are no longer near.</summary>
    public void Clear(WorldPlayer player) => _items.ForEach(item => item.Clear(player));

    private static float GetDistance(WorldRidableItem one, WorldRidableItem other) =>
        Vector3.Distance(one.TargetPoint.Position, other.TargetPoint.Position);

    private static bool IsBackToBack(WorldRidableItem one, WorldRidableItem other) =>
        one.Owner.Parent == other.Owner.Parent
        && Vector3.Dot(one.TargetPoint.Forward, other.TargetPoint.Forward) < RightAngle
        && Vector3.Dot(one.TargetPoint.Position - other.TargetPoint.Position, other.TargetPoint.Forward) < 0;

    private void SetCandidate(WorldRidableItem item, bool isCandidate)
    {
        _candidates.RemoveAll(known => ReferenceEquals(known, item));
        if (isCandidate)
            _candidates.Add(item);
        _onCandidateItemsChanged.OnNext(default);
    }
}
