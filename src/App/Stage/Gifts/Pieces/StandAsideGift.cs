namespace Tesmira.Features;

/// <summary>
/// The slots for stands are behind the avatar, in mid-air. This gift moves its pieces to where they are seen, as large as such a thing is: on the stage
/// each device looks for the place in its own picture (<see cref="StandPlaces"/>). In a room or another world the owner's device finds the place
/// (<see cref="PlacesBehindPeople"/>), and viewers see it there, too.
/// </summary>
public sealed class StandAsideGift : GiftBehaviour
{
    private const float SizeOnStage = 2.1f;
    private const float SizeInWorld = 1.8f;
    private const float StepAsideSpeed = 0.8f;

    /// <summary>On a longer way across the stage, its board would pass others and heads. It vanishes and comes again there.</summary>
    private const float MaxSlide = 0.2f;
    private const float SinkSpeed = 1.5f;
    private const float LeastScale = 0.01f;
    private const float SecondsToVanish = 0.2f;

    /// <summary>The ground, people and the view may move. To look for them in every frame would take much time.</summary>
    private const float LookInterval = 0.2f;

    /// <summary>It waits until the view and people rest, but no longer than this: who rides may never rest.</summary>
    private const float MaxWait = 4;

    /// <summary>After a change of scene it waits longer, and for those who come a little later.</summary>
    private const float MaxWaitInNewScene = 8;
    private const float WaitForOthers = 2;

    /// <summary>On a longer way in a world it vanishes and comes again, too.</summary>
    private const float MinMove = 0.1f;

    /// <summary>
    /// Like furniture it stays where it came, until its owner has sat down or got up and no longer sees it, or rests so far away that it is out of sight. No
    /// room is so large.
    /// </summary>
    private const float OutOfSight = 10;

    /// <summary>A room's camera follows people only once they rest.</summary>
    private const float SecondsToSettle = 1.4f;

    /// <summary>So thin that whoever stands beside a new one isn't pushed away.</summary>
    private const float RadiusForWalkers = 0.1f;

    /// <summary>It waits out of sight, for viewers, too.</summary>
    private static readonly Vector3 FarBelow = -1000 * Vector3.UnitY;

    [Authored]
    private readonly List<SceneObject> _pieces = [];

    /// <summary>In the measures of its pieces.</summary>
    [Authored]
    private readonly float _height;

    /// <summary>One of its pieces, which hangs down by one unit and is stretched to the ground.</summary>
    [Authored]
    private readonly SceneObject _legs;

    [Inject]
    private readonly PlacesBehindPeople _behindPeople;

    [Inject]
    private readonly StandSurroundings _surroundings;

    [Inject]
    private readonly StandAmongPeople _amongPeople;

    [Inject]
    private readonly StandPlaces _standPlaces;

    [Inject]
    private readonly PeopleAroundOwner _people;

    [Inject]
    private readonly RoomService _roomService;

    private (Vector3 Position, Quaternion Rotation)[] _restPoses = [];
    private float _lowest;
    private float _legsAtRest;

    /// <summary>Where it has come to on its way to its place there. Null in worlds.</summary>
    private Vector3? _onStage;

    /// <summary>The part of its full size that it has there.</summary>
    private float _sizeOnStage;

    /// <summary>Its place on the ground, in the scene. Null outside worlds, and until the owner is there.</summary>
    private Vector3? _placeInWorld;

    /// <summary>Where one sees it, in the scene: it vanishes there before it comes to another place.</summary>
    private Vector3? _seenAt;

    /// <summary>Where its owner sat when it last looked for a place, null if they stood, and whether they have sat down or got up since.</summary>
    private Vector3? _seat;
    private bool _hasSeatChanged;

    /// <summary>When it has come down, in seconds of its life. Later it is simply there, wherever its owner goes.</summary>
    private float? _cameAt;

    /// <summary>Where it was last.</summary>
    private Vector3? _cameTo;

    /// <summary>When it looks again at what is around it, in seconds of its life, and what it saw last.</summary>
    private float _looksAt;
    private float _depthBelow;
    private bool _isBeforeCamera;
    private bool _hidesFace;

    /// <summary>Whether it makes way for the picture, and the part of its size that is left of it.</summary>
    private bool _isInTheWay;
    private float _shownPart = 1;

    /// <summary>Where it stood in the room before a game. It stands there again afterwards.</summary>
    private Vector3? _inRoom;

    /// <summary>What walkers bump into in a world. An object of its own: the stand vanishes while it is before a face, and nobody should end up in it.</summary>
    private SceneObject? _obstacle;

    /// <summary>How many seconds longer it waits for people, and how many once they rest.</summary>
    private float _wait = MaxWait;
    private float _waitAtRest;

    /// <summary>Where other stands are.</summary>
    private List<Vector3> Others =>
        [
            .. Owner
                .Parent!.Children.Select(static gift => gift.Get<StandAsideGift>())
                .Where(gift => gift != null && gift != this)
                .Select(static gift => gift!._placeInWorld)
                .OfType<Vector3>(),
        ];

    protected override bool SetUp()
    {
        _restPoses = [.. _pieces.Select(static piece => (piece.LocalPosition, piece.LocalRotation))];
        _lowest = _restPoses.Min(static pose => pose.Position.Y);
        _legsAtRest = _legs.LocalPosition.Y - _lowest;
        Place();
        if (Gift.IsViewer)
            return true;
        Gift.OwnerRests.Where(_ => Owner.ActiveInScene).Subscribe(_ => LookAgain()).AddTo(this);
        _people.StillFor(SecondsToSettle).Where(_ => Owner.ActiveInScene).Subscribe(_ => LookFromSeat()).AddTo(this);
        _roomService.IsBuildMode.Skip(1).Where(static isBuilding => !isBuilding).Subscribe(_ => MakeRoomForFurniture()).AddTo(this);
        return true;
    }

    protected override void OnUpdate()
    {
        if (_restPoses.Length == 0)
            return;
        Place();
        StopWalkers();
    }

    protected override void OnDisable() => LetWalkersThrough();

    private static bool IsElsewhere(Vector3? place, Vector3? other) =>
        place is { } here && other is { } there && Vector3.Distance(here, there) > MinMove;

    private void Place()
    {
        var (place, turn, size) = Gift.IsInWorld ? PlaceInWorld() : StepAside();
        // It sinks by itself, once: while the owner dresses, the stream doesn't tell how far its root has come.
        var height = Math.Max(0, GiftGroupStandUtil.SpawnYOffset - SinkSpeed * (Gift.ElapsedTime - _cameAt ?? 0));
        // In a world a trophy is lifted to where names are in sight.
        var lift = Gift.IsInWorld ? StandSurroundings.Height - size * _height : 0;
        var goal = place + (height + lift - size * _lowest) * Vector3.UnitY;
        LookAround();
        var legs = _legs.LocalScale with { Y = Math.Max(LeastScale, _legsAtRest + (_depthBelow + lift) / size) };
        var step = App.Time.Delta / SecondsToVanish;
        var vanishes = _isInTheWay || IsElsewhere(_seenAt, _placeInWorld);
        _shownPart = Math.Clamp(_shownPart + (vanishes ? -step : step), 0, 1);
        var scale = new Vector3(_shownPart * size);
        // Its root is elsewhere. It vanishes where it is seen.
        var shift = (goal - Owner.LocalPosition) / Math.Max(scale.X, LeastScale);
        var first = shift + Vector3.Transform(_restPoses[0].Position, turn);
        if (
            Owner.LocalScale == scale
            && _legs.LocalScale == legs
            && _pieces[0].LocalPosition == first
            && _pieces[0].LocalRotation == turn * _restPoses[0].Rotation
        )
            return;
        Owner.LocalScale = scale;
        _legs.LocalScale = legs;
        foreach (var (index, piece) in _pieces.Index())
        {
            piece.LocalPosition = shift + Vector3.Transform(_restPoses[index].Position, turn);
            piece.LocalRotation = turn * _restPoses[index].Rotation;
        }
    }

    private void LookAround()
    {
        if (_placeInWorld is not { } place)
        {
            _depthBelow = _onStage?.Y ?? 0;
            _isBeforeCamera = false;
            _hidesFace = false;
        }
        else if (Gift.ElapsedTime >= _looksAt)
        {
            _depthBelow = StandSurroundings.DepthBelow(place);
            _isBeforeCamera = _amongPeople.IsBeforeCamera(place, _isBeforeCamera);
            // Who only passes behind it is soon seen again.
            var hidFace = _hidesFace;
            _hidesFace = _amongPeople.HidesFace(place);
            _isInTheWay = _isBeforeCamera || (hidFace && _hidesFace);
            _looksAt = Gift.ElapsedTime + LookInterval;
        }
    }

    /// <summary>Everybody's place changes with the people on stage and with the window.</summary>
    private (Vector3 Place, Quaternion Turn, float Size) StepAside()
    {
        _placeInWorld = null;
        _seenAt = null;
        _cameAt ??= Gift.ElapsedTime;
        _looksAt = 0;
        _wait = MaxWaitInNewScene;
        _waitAtRest = WaitForOthers;
        var (goal, size) = _standPlaces.Find(Math.Max(Gift.SpawnPositionStatus, 0), SizeOnStage * _height, Gift.AvatarStage);
        // In another view it is at its place at once: everybody else has jumped, too.
        if (_standPlaces.CutAt == App.Time.FrameCount)
            _onStage = null;
        var start = _onStage ?? goal;
        var way = goal - start;
        _isInTheWay = way.Length() > MaxSlide;
        var slide = Math.Min(1, StepAsideSpeed * App.Time.Delta / Math.Max(way.Length(), float.Epsilon));
        var jump = _shownPart > 0 ? 0 : 1;
        var part = _isInTheWay ? jump : slide;
        var place = start + way * part;
        _sizeOnStage = _onStage == null ? size : float.Lerp(_sizeOnStage, size, part);
        _onStage = place;
        return (place, Quaternion.Identity, _sizeOnStage * SizeOnStage);
    }

    private (Vector3 Place, Quaternion Turn, float Size) PlaceInWorld()
    {
        if (_onStage != null && Gift.IsInRoom && _inRoom != null)
        {
            _cameTo = _inRoom;
            _placeInWorld = _inRoom;
        }
        _onStage = null;
        if (Gift.IsViewer)
            ComeDownAt(Gift.SentPosition);
        else if (_wait > 0)
            _wait -= App.Time.Delta;
        else if ((_placeInWorld == null || _hasSeatChanged) && _behindPeople.FindInTurn(Others, _placeInWorld) is { } free)
        {
            _seat = _people.Seat;
            _hasSeatChanged = false;
            ComeDownAt(free);
        }
        if (_placeInWorld is not { } inWorld)
        {
            _seenAt = null;
            Gift.StandAt(FarBelow);
            return (FarBelow, Quaternion.Identity, SizeInWorld);
        }
        if (Gift.IsInRoom)
            _inRoom = inWorld;
        if (!Gift.IsViewer)
            Gift.StandAt(Vector3.Transform(inWorld, Gift.AvatarStage.WorldToLocal));
        if (_shownPart == 0 || !IsElsewhere(_seenAt, inWorld))
            _seenAt = inWorld;
        var seenAt = _seenAt!.Value;
        return (
            Vector3.Transform(seenAt, Gift.AvatarStage.WorldToLocal),
            Quaternion.Conjugate(Gift.AvatarStage.Rotation) * _surroundings.TurnToCamera(seenAt),
            SizeInWorld
        );
    }

    private void StopWalkers()
    {
        if (_placeInWorld is not { } place)
        {
            LetWalkersThrough();
            return;
        }
        if (_obstacle == null)
        {
            // Neither cameras nor taps meet this layer.
            _obstacle = new SceneObject("Obstacle", Owner.Parent) { Layer = LayerValue.IgnoreRaycastLayer };
            var collider = _obstacle.Add<CapsuleCollider>();
            collider.Radius = RadiusForWalkers;
            collider.ExcludedLayers = ~(1u << LayerValue.WorldLayer);
        }
        if (_obstacle.Position != place)
            _obstacle.Position = place;
    }

    private void LetWalkersThrough()
    {
        if (_obstacle != null)
            _obstacle.Destroy();
        _obstacle = null;
    }

    private void ComeDownAt(Vector3? place)
    {
        if (place != null && (_cameTo == null || IsElsewhere(_cameTo, place)))
        {
            _looksAt = Gift.ElapsedTime;
            if (_seenAt == null)
                _shownPart = _cameAt == null ? 1 : 0;
            _cameAt ??= Gift.ElapsedTime;
        }
        _cameTo = place;
        _placeInWorld = place;
    }

    /// <summary>While the owner decorated, some may have come to its place.</summary>
    private void MakeRoomForFurniture()
    {
        if (_placeInWorld is not { } place || !_surroundings.IsInSomething(place))
            return;
        _placeInWorld = null;
        _wait = MaxWait;
    }

    private void LookAgain()
    {
        _wait = Math.Min(_wait, _waitAtRest);
        if (_placeInWorld is { } place && _people.Owner is { } owner && Vector3.Distance(place, owner.Owner.Position) > OutOfSight)
            _placeInWorld = null;
    }

    private void LookFromSeat()
    {
        var seat = _people.Seat;
        // Whoever got up to walk elsewhere leaves it behind, like furniture.
        if (
            seat == null
            && _people.Owner is { } owner
            && _seat is { } left
            && Vector3.Distance(left, owner.Owner.Position) > PeopleAroundOwner.MaxDistance
        )
            _seat = null;
        _hasSeatChanged = seat.HasValue != _seat.HasValue || IsElsewhere(seat, _seat);
    }
}
