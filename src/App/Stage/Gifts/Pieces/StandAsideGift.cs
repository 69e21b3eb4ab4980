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

    /// <summary>The first place in a room, as seen from the camera: beside the avatar, and in front of the furniture along the wall.</summary>
    private static readonly Vector3 RoomPlace = new(0.62f, 0, -1);
    private const float RoomDistanceFactor = 1.2f;
    private const float RoomDepthFactor = 0.5f;
    private const float SizeInRoom = 1.8f;
    private const float MaxTurnInRoom = 1.2f;

    private const float SinkSpeed = 1.5f;

    [Authored]
    private readonly List<SceneObject> _pieces = [];

    [Inject]
    private readonly MainCameraService _mainCameraService;

    [Inject]
    private readonly LiveService _liveService;

    private Vector3[] _restPositions = [];
    private Quaternion? _turnInRoom;
    private float _lowest;
    private float _distance;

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
        var (place, size) = Gift.IsInRoom ? (InRoom(Gift.SpawnPositionStatus), SizeInRoom) : (OnStage(Gift.SpawnPositionStatus), SizeOnStage);
        // It sinks by itself: while the owner dresses, the stream doesn't tell how far its root has come.
        var height = Math.Max(0, GiftGroupStandUtil.SpawnYOffset - SinkSpeed * Gift.ElapsedTime);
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

    private Vector3 InRoom(int slot)
    {
        var rest = GiftGroupStandUtil.GetEndPosition(slot, isRoom: true);
        var side = rest.X > 0 ? 1 : -1;
        var first = GiftGroupStandUtil.GetEndPosition(0, isRoom: true);
        var place = new Vector3(side * (RoomPlace.X + RoomDistanceFactor * Math.Abs(rest.X)), 0, RoomPlace.Z + RoomDepthFactor * (rest.Z - first.Z));
        _turnInRoom ??= TurnToCamera();
        return Vector3.Transform(place, _turnInRoom.Value);
    }

    /// <summary>A room's camera also looks from the side, from where the avatar would hide what stands beside her. Asked once, so that nothing sways.</summary>
    private Quaternion TurnToCamera()
    {
        if (_mainCameraService.GetMainCamera() is not { } camera)
            return Quaternion.Identity;
        var toCamera = Vector3.Transform(camera.Owner.Position, Gift.AvatarStage.WorldToLocal);
        return Quaternion.CreateFromAxisAngle(Vector3.UnitY, Math.Clamp(MathF.Atan2(toCamera.X, toCamera.Z), -MaxTurnInRoom, MaxTurnInRoom));
    }
}
