namespace Tesmira.Worlds;

// What a tap means: a place on the ground, a thing, a gate, or a seat.
public sealed partial class WorldTapWalk
{
    /// <summary>This and the next: from the position of the feet to the middle of the seat.</summary>
    private const float SeatHeight = 0.45f;
    private const float SeatDepth = 0.3f;

    /// <summary>From the seat to the middle of a rider's body.</summary>
    private const float RiderHeight = 0.4f;

    /// <summary>From the middle of the seat to the head of an avatar that hasn't loaded, and from the bone at the neck to the middle of the head.</summary>
    private const float RiderHeadHeight = 0.6f;
    private const float AboveNeck = 0.15f;

    /// <summary>From there to the ends of the hair, and from the chest to the elbows.</summary>
    private const float RiderRadius = 0.2f;

    /// <summary>A tap must pass the seat's middle within this distance, and a finger is wide: so much more for each metre to the camera.</summary>
    private const float SeatRadius = 0.5f;
    private const float FingerWidth = 0.02f;

    /// <summary>This near to a seat, as the knees of its rider are, a tap means it even where it hits the ground, a gate, a screen or another bench.</summary>
    private const float SeatCore = 0.35f;

    /// <summary>Of two seats behind each other, the one in front is meant, unless the tap is this much nearer to the other for each metre between.</summary>
    private const float DepthWeight = 0.1f;

    private const float MaxWalkDistance = 24;

    /// <summary>Up to the horizon.</summary>
    private const float SightDistance = 300;

    /// <summary>Between the places that are tried for ground.</summary>
    private const float GroundStep = 0.5f;

    /// <summary>Flatter surfaces are ground. The cosine of about 50 degrees.</summary>
    private const float MinGroundNormalY = 0.64f;

    /// <summary>From the surface of a thing to who stands before it.</summary>
    private const float StandOff = 0.6f;

    /// <summary>About how high a stage is, and how far from its edge there is room before a wall.</summary>
    private const float StageHeight = 0.35f;
    private const float FromEdge = 0.8f;

    /// <summary>Colliders with this tag are wider than what one sees there, such as a fountain past whose stem one looks.</summary>
    private const string OverheadTag = "Overhead";

    /// <summary>From the edge of a board to the middle of who stands beside it.</summary>
    private const float BesideBoard = 0.35f;

    /// <summary>From its middle. Further beside a film, one would be out of a narrow picture, and not where it plays for them.</summary>
    private const float MaxAside = 1.2f;

    private readonly List<MeshRenderer> _seen = [];
    private readonly FreePlaces _places = new();

    /// <summary>In a room, where walls are all around.</summary>
    public bool IgnoresWalls { get; init; }

    /// <summary>
    /// Things hide what is behind them, but not those before the player: there the camera looks in through an unseen fence, or through a gate, unless the
    /// tap is on the ground there. Nor do they hide a gate, because one sees more of it past them than their simple colliders let through, unless they
    /// have seats of their own or are boards, which fill theirs.
    /// </summary>
    private (SceneObject? Goal, Vector3 Position) FindTarget(Ray ray)
    {
        (SceneObject? Goal, Vector3 Position) target = default;
        (SceneObject? Goal, Vector3 Position) gateBeforePlayer = default;
        (SceneObject? Goal, Vector3 Position) overhead = default;
        var toPlayer = Vector3.Distance(ray.Origin, player.Owner.Position);
        var gatesBeforePlayer = FindGatesBeforePlayer(ray.Origin);
        var count = App.Physics.CastAll(ray, _hits, toPlayer + MaxWalkDistance, WorldLayerMask.PlayerCollisionLayerMask, triggers: true);
        foreach (var hit in _hits.AsSpan(0, count))
        {
            var met = hit.Collider.Owner;
            var isBeforePlayer = hit.Distance <= toPlayer;
            if (met.Get<WalkTarget>() is { Place: var place })
            {
                var gate = (place, FindBoard(place) is { } announced ? FindPlaceAt(announced, place.Position.Y) : place.Position);
                if (hit.Distance > toPlayer / 2 && !gatesBeforePlayer.Contains(place.Position))
                    return gate;
                gateBeforePlayer = gate;
                continue;
            }
            if (hit.Collider.Trigger || met.Get<WorldPlayer>() is not null)
                continue;
            if (met.Tag == OverheadTag)
            {
                overhead = (met, hit.Point);
                continue;
            }
            // Also one beside which the user already stands, or they would go on to what is behind it.
            if (target.Goal == null && FindBoard(met) is { } board)
            {
                target = (met, FindPlaceAt(board, met.Position.Y));
                break;
            }
            // A roof isn't.
            var isGround = hit.Normal.Y >= MinGroundNormalY && hit.Point.Y < player.Owner.Position.Y + MaxHover;
            if (isBeforePlayer && !isGround)
                continue;
            if (isBeforePlayer && gateBeforePlayer.Goal != null)
                return gateBeforePlayer;
            var isStage = met.Layer == LayerValue.WorldStageLayer;
            var isAbove = hit.Point.Y > player.Owner.Position.Y + StageHeight;
            if (target.Goal == null && isStage && !IgnoresWalls && (isAbove || !isGround) && FindFloorAt(hit) is { } floor)
                target = (met, floor);
            else if (target.Goal == null && isGround)
                target = (met, hit.Point);
            else if (target.Goal == null && !(isStage && IgnoresWalls))
                target = (met, hit.Point + StandOff * hit.Normal);
            if (isStage || target.Goal!.GetAbove<WorldSeatView>() is not null)
                break;
        }
        return target.Goal != null ? target
            : gateBeforePlayer.Goal != null ? gateBeforePlayer
            : overhead;
    }

    /// <summary>Whoever taps the edge, a wall or the roof of a stage from below means its floor, and not the step before it.</summary>
    private Vector3? FindFloorAt(RayHit hit)
    {
        var toMiddle = (hit.Collider.Owner.Position - hit.Point) with { Y = 0 };
        var place = hit.Point + Math.Min(1, FromEdge / toMiddle.Length()) * toMiddle;
        return _places.FindRoom(place with { Y = player.Owner.Position.Y + StageHeight });
    }

    /// <summary>What one comes to this thing to read, unless it has made way for the view.</summary>
    private static ViewTarget? FindBoard(SceneObject thing) =>
        thing.GetAbove<WholeThing>() is { Owner: var whole }
        && whole.GetBelow<ViewTarget>() is { } board
        && !whole.GetAllBelow<MeshRenderer>().Any(FadedThings.HasFaded)
            ? board
            : null;

    /// <summary>Beside the board, on the nearer side with room, or else before it: there the user's own head hides the text.</summary>
    private Vector3 FindPlaceAt(ViewTarget board, float floor)
    {
        var before = (board.Owner.Position - StandOff * board.Owner.Forward) with { Y = floor };
        var aside = Math.Min(board.Size.X / 2 + BesideBoard, MaxAside) * board.Owner.Right;
        var others = App.Scene.GetAll<WorldPlayer>().Where(other => other != player).Select(static other => other.Owner);
        return new[] { before + aside, before - aside }
                .OrderBy(place => OffsetTo(place).LengthSquared())
                .Select(place => _places.FindRoom(place))
                .FirstOrDefault(place => place is { } free && !_places.IsOnPlate(free) && FreePlaces.IsClearOf(others, free))
            ?? before;
    }

    /// <summary>
    /// What has no collider or is too far away, such as a boat at sea, is still something to walk towards: to the last ground below the line of sight.
    /// Nobody gets up for that.
    /// </summary>
    private (SceneObject? Goal, Vector3 Position) FindGroundTowards(Ray ray)
    {
        if (IgnoresWalls || player.RidableItem != null || !FindSeen(ray, SightDistance, ClearView.ThingLayers, float.PositiveInfinity).Any())
            return default;
        var feet = player.Owner.Position;
        var toPlayer = OffsetTo(ray.Origin).Length();
        var ahead = Vector3.Normalize(ray.Direction with { Y = 0 });
        for (var distance = toPlayer + MaxWalkDistance; distance > toPlayer; distance -= GroundStep)
        {
            var above = (ray.Origin + distance * ahead) with { Y = feet.Y + MaxHover };
            if (App.Physics.Cast(new(above, -Vector3.UnitY), out var hit, 2 * MaxHover, 1 << LayerValue.WorldStageLayer))
                return (hit.Collider.Owner, hit.Point);
        }
        // The user stands at the very edge.
        return (player.Owner, feet);
    }

    /// <summary>Where the gates stand through which the camera looks at the player.</summary>
    private HashSet<Vector3> FindGatesBeforePlayer(Vector3 eye)
    {
        var way = player.GetFootPosition() - eye;
        var ray = new Ray(eye, Vector3.Normalize(way));
        var count = App.Physics.CastAll(ray, _hits, way.Length(), WorldLayerMask.PlayerCollisionLayerMask, triggers: true);
        return
        [
            .. _hits
                .Take(count)
                .Select(static hit => hit.Collider.Owner.Get<WalkTarget>())
                .OfType<WalkTarget>()
                .Select(static gate => gate.Place.Position),
        ];
    }

    /// <param name="ray">The line of sight through the tap.</param>
    /// <param name="target">What it hits: the ground, a gate, or the bench itself.</param>
    private WorldRidableItem? FindTappedSeat(Ray ray, SceneObject? target)
    {
        WorldRidableItem? tapped = null;
        var best = float.MaxValue;
        var bench = target?.GetAbove<WorldSeatView>();
        var targetFurniture = target?.GetAbove<RoomFurniture>();
        var furniture = FindTappedFurniture(ray);
        foreach (var seat in items.FindSeats())
        {
            if (furniture != null && seat.Owner.GetAbove<RoomFurniture>() != furniture)
                continue;
            var (ahead, offset) = PassSeat(ray, seat);
            var isOnTarget =
                seat.Owner.Parent == target
                || (bench is not null && seat.Owner.GetAbove<WorldSeatView>() == bench)
                || (targetFurniture is not null && seat.Owner.GetAbove<RoomFurniture>() == targetFurniture);
            // In a room one always sees something behind a seat, if only the wall.
            var isBeforeTarget = !isOnTarget && (target != null || IgnoresWalls);
            var isTaken = seat.IsLocking.CurrentValue;
            if (furniture == null && isBeforeTarget && isTaken && !MeetsRider(ray, seat))
                continue;
            // Whoever taps where a rider's body would be, as on the ropes of a swing, means the seat, too. But over an empty bench one sees what is behind.
            var height = isBeforeTarget && !isTaken ? 0 : RiderHeight;
            var aside = (offset - Vector3.UnitY * Math.Clamp(offset.Y, 0, height)).Length();
            var rank = aside + ahead * DepthWeight;
            // One lies down anywhere on a towel.
            var isOnSeat = furniture != null || (isOnTarget && seat.IsLounge);
            if (
                ahead < 0
                || (!isOnSeat && aside > (isBeforeTarget ? SeatCore : SeatRadius + ahead * FingerWidth))
                || rank > best
                || OffsetTo(seat.TargetPoint.Position).Length() > MaxWalkDistance
            )
                continue;
            tapped = seat;
            best = rank;
        }
        return tapped == null || (tapped.IsOwner(player) && !tapped.IsLounge) ? null : tapped;
    }

    /// <summary>The seat of the friend whom the tap meets. What is seen behind them, such as another seat, isn't meant.</summary>
    private WorldRidableItem? FindTappedFriend(Ray ray)
    {
        var seat = items
            .FindSeats()
            .Where(seat => seat.IsLocking.CurrentValue && OffsetTo(seat.TargetPoint.Position).Length() < MaxWalkDistance && MeetsRider(ray, seat))
            .MinBy(seat => PassSeat(ray, seat).Ahead);
        if (seat == null || seat.IsOwner(player))
            return null;
        var furniture = FindTappedFurniture(ray);
        var isBehindFurniture =
            furniture != null
            && furniture != seat.Owner.GetAbove<RoomFurniture>()
            && Vector3.Distance(furniture.Owner.Position, ray.Origin) < PassSeat(ray, seat).Ahead;
        return isBehindFurniture ? null : seat;
    }

    /// <summary>From the knees to the head, wherever that is: whoever leans back on a bed has it far behind their seat.</summary>
    private static bool MeetsRider(Ray ray, WorldRidableItem seat)
    {
        var hips = MiddleOf(seat);
        var neck = seat.Rider.CurrentValue!.Owner.GetBelow<AvatarModerator>()?.CharacterView?.GetTransform(Bone.Head);
        var head = neck != null ? neck.Position + AboveNeck * Vector3.UnitY : hips + RiderHeadHeight * Vector3.UnitY;
        return Meets(hips) || Meets(seat.TargetPoint.Position + SeatHeight * Vector3.UnitY) || Meets((hips + head) / 2) || Meets(head);

        bool Meets(Vector3 part)
        {
            var way = part - ray.Origin;
            return Vector3.Dot(way, ray.Direction) > 0 && Vector3.Cross(way, ray.Direction).Length() < RiderRadius;
        }
    }

    private static Vector3 MiddleOf(WorldRidableItem seat) =>
        seat.TargetPoint.Position + Vector3.UnitY * SeatHeight - seat.TargetPoint.Forward * SeatDepth;

    /// <summary>How far from the ray's origin it passes the middle of the seat, and where, as seen from that.</summary>
    private static (float Ahead, Vector3 Offset) PassSeat(Ray ray, WorldRidableItem seat)
    {
        var toSeat = MiddleOf(seat) - ray.Origin;
        var ahead = Vector3.Dot(toSeat, ray.Direction);
        return (ahead, ray.Direction * ahead - toSeat);
    }

    /// <summary>Who taps any part of a piece of furniture with seats means these, and none beside it that is nearer to the camera.</summary>
    private RoomFurniture? FindTappedFurniture(Ray ray) =>
        FindSeen(ray, MaxWalkDistance, 1u << LayerValue.MultiGameLayer, ClearView.MaxWidth)
            .Select(static part => part.Owner.GetAbove<RoomFurniture>())
            .OfType<RoomFurniture>()
            .Where(static furniture => furniture.Owner.GetAllBelow<WorldRidableItem>().Any())
            .MinBy(furniture => Vector3.Distance(furniture.Owner.Position, ray.Origin));

    /// <summary>The meshes that the ray meets, without those that have faded.</summary>
    private IEnumerable<MeshRenderer> FindSeen(Ray ray, float distance, uint layerSet, float maxWidth)
    {
        _seen.Clear();
        App.Graphics.FindBetween(ray.Origin, [ray.Origin + distance * ray.Direction], minHidden: 1, layerSet, maxWidth, _seen);
        return _seen.Where(part => !FadedThings.HasFaded(part));
    }

    /// <summary>A tap on a bed means its pillow, or the side from which one looks into the room, or else the nearest one.</summary>
    private WorldRidableItem FindBestSide(WorldRidableItem tapped) =>
        tapped.IsLounge || tapped.Owner.GetAbove<RoomFurniture>() is null
            ? tapped
            : items
                .FindSeats()
                .Where(seat => seat.Owner.Parent == tapped.Owner.Parent && !seat.IsLocking.CurrentValue && !seat.IsLounge)
                .MinBy(seat => (seat.LooksAtWall, Vector3.Distance(seat.TargetPoint.Position, tapped.TargetPoint.Position)))!;

    /// <summary>A tap on a taken seat means a free one beside it.</summary>
    private WorldRidableItem? FindFreeNear(WorldRidableItem taken) => items.FindFreeBeside(taken) ?? FindFreeSeatOn(taken.Owner);

    /// <summary>A tap on any part of a carousel means its nearest free seat, unless the user already rides there.</summary>
    private WorldRidableItem? FindFreeSeatOn(SceneObject? thing)
    {
        var seats = thing?.GetAbove<WorldSeatView>()?.Owner.GetAllBelow<WorldRidableItem>().ToArray() ?? [];
        if (seats.Any(seat => seat.IsOwner(player)))
            return null;
        var nearest = seats.Where(static seat => !seat.IsLocking.CurrentValue).MinBy(seat => OffsetTo(seat.TargetPoint.Position).LengthSquared());
        return nearest != null ? items.FindBesideFriend(nearest) : null;
    }
}
