namespace Tesmira.Features;

/// <summary>
/// The slots for stands are behind the avatar, in mid-air. This gift moves its pieces to the floor, beside and behind everybody, as large as such a
/// thing is.
/// </summary>
public sealed class StandAsideGift : GiftBehaviour
{
    /// <summary>The first place on the stage: behind the back line, and still in a narrow picture.</summary>
    private static readonly Vector3 StagePlace = new(0.5f, 0, -1);
    private const int PairsInRow = 3;
    private const float DistanceInRow = 0.45f;
    private const float DistanceOfRows = 0.3f;
    private const float SizeOnStage = 2.1f;

    /// <summary>The same distance from the middle beside guests, who would hide the sender's name.</summary>
    private const float DistanceBesideGuests = 0.9f;

    /// <summary>How far a square picture reaches from its middle there, and how much of a stand it should show at least.</summary>
    private const float PictureReach = 1.15f;
    private const float ShownInPicture = 0.1f;
    private const float StepAsideSpeed = 0.8f;

    private const float SizeInRoom = 1.8f;

    private const float SinkSpeed = 1.5f;
    private const float MinMove = 0.3f;
    private static readonly TimeSpan LookInterval = TimeSpan.FromSeconds(0.7);

    [Authored]
    private readonly List<SceneObject> _pieces = [];

    [Inject]
    private readonly RoomFloor _roomFloor;

    [Inject]
    private readonly LiveService _liveService;

    private Vector3[] _restPositions = [];
    private float _lowest;
    private float _distance;

    /// <summary>Its place on a room's floor, in the scene. Null outside rooms, and until the owner is there.</summary>
    private Vector3? _placeInRoom;

    /// <summary>When it began to come down there, as an age of the gift.</summary>
    private float _sinksSince;

    /// <summary>From the middle of the stage to the first stand on each side.</summary>
    private float FreeDistance =>
        _liveService.CollabUsers.Count == 0
            ? StagePlace.X
            : Math.Clamp(PictureReach * App.Screen.Width / App.Screen.Height - ShownInPicture, StagePlace.X, DistanceBesideGuests);

    protected override bool SetUp()
    {
        _restPositions = [.. _pieces.Select(static piece => piece.LocalPosition)];
        _lowest = _restPositions.Min(static position => position.Y);
        _distance = FreeDistance;
        Place();
        // Whoever only walks past is gone at the second look.
        Observable
            .Interval(LookInterval)
            .Where(_ => Owner.ActiveInScene)
            .Select(_ => _placeInRoom is not { } place || _roomFloor.IsGood(place))
            .Pairwise()
            .Where(static looks => looks is (false, false))
            .Subscribe(_ => StandInRoom())
            .AddTo(this);
        return true;
    }

    protected override void OnUpdate()
    {
        if (_restPositions.Length == 0)
            return;
        var step = StepAsideSpeed * App.Time.Delta;
        _distance += Math.Clamp(FreeDistance - _distance, -step, step);
        Place();
    }

    private void Place()
    {
        if (!Gift.IsInRoom)
            _placeInRoom = null;
        else if (_placeInRoom is null)
            StandInRoom();
        var place = _placeInRoom is { } inRoom ? Vector3.Transform(inRoom, Gift.AvatarStage.WorldToLocal) : OnStage(Gift.SpawnPositionStatus);
        var size = Gift.IsInRoom ? SizeInRoom : SizeOnStage;
        // It sinks by itself: while the owner dresses, the stream doesn't tell how far its root has come.
        var height = Math.Max(0, GiftGroupStandUtil.SpawnYOffset - SinkSpeed * (Gift.ElapsedTime - _sinksSince));
        var goal = place with { Y = height - size * _lowest };
        var shift = (goal - Owner.LocalPosition) / size;
        if (Owner.LocalScale == new Vector3(size) && _pieces[0].LocalPosition == _restPositions[0] + shift)
            return;
        Owner.LocalScale = new Vector3(size);
        foreach (var (index, piece) in _pieces.Index())
            piece.LocalPosition = _restPositions[index] + shift;
    }

    /// <summary>One on each side, then further out; the next row stands in the gaps of the one before.</summary>
    private Vector3 OnStage(int slot)
    {
        var side = slot % 2 == 0 ? -1 : 1;
        var (row, column) = Math.DivRem(slot / 2, PairsInRow);
        var distance = _distance + DistanceInRow * (column + row % 2 / 2f);
        return new Vector3(side * distance, 0, StagePlace.Z - DistanceOfRows * row);
    }

    private void StandInRoom()
    {
        var others = Owner.Parent!.Children.Select(static gift => gift.Get<StandAsideGift>()).Where(gift => gift != null && gift != this);
        var taken = others.Select(static gift => gift!._placeInRoom).OfType<Vector3>();
        var place = _roomFloor.Find(Gift.AvatarStage.Position.Y, _placeInRoom, [.. taken]);
        // People breathe, so the best place is never quite the same.
        if (place is { } found && _placeInRoom is { } present && Vector3.Distance(found, present) < MinMove)
            return;
        _placeInRoom = place;
        _sinksSince = Gift.ElapsedTime;
    }
}
