namespace Tesmira.Features;

/// <summary>
/// The slots for stands are behind the avatar, in mid-air. This gift moves its pieces to the floor, beside and behind everybody, as large as such a
/// thing is. In a world it stands where the owner has come to rest: the owner's device finds the place, and viewers see it there, too.
/// </summary>
public sealed class StandAsideGift : GiftBehaviour
{
    /// <summary>The first place on the stage: behind the back line, and still in a narrow picture.</summary>
    private static readonly Vector3 StagePlace = new(0.47f, 0, -1);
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

    private const float SizeInWorld = 1.8f;

    private const float SinkSpeed = 1.5f;

    [Authored]
    private readonly List<SceneObject> _pieces = [];

    [Inject]
    private readonly FreeGround _freeGround;

    [Inject]
    private readonly LiveService _liveService;

    private (Vector3 Position, Quaternion Rotation)[] _restPoses = [];
    private float _lowest;
    private float _distance;

    /// <summary>Its place on the ground, in the scene. Null outside worlds, and until the owner is there.</summary>
    private Vector3? _placeInWorld;

    /// <summary>Whether its place has been looked at in a picture that rests. From then on it stays while the view turns.</summary>
    private bool _isSettled;

    /// <summary>When it began to come down there, as an age of the gift.</summary>
    private float _sinksSince;

    /// <summary>From the middle of the stage to the first stand on each side.</summary>
    private float FreeDistance =>
        _liveService.CollabUsers.Count == 0
            ? StagePlace.X
            : Math.Clamp(PictureReach * App.Screen.Width / App.Screen.Height - ShownInPicture, StagePlace.X, DistanceBesideGuests);

    protected override bool SetUp()
    {
        _restPoses = [.. _pieces.Select(static piece => (piece.LocalPosition, piece.LocalRotation))];
        _lowest = _restPoses.Min(static pose => pose.Position.Y);
        _distance = FreeDistance;
        Place();
        if (Gift.IsViewer)
            return true;
        _freeGround.OwnerRests.Where(_ => Owner.ActiveInScene).Subscribe(_ => LookAgain()).AddTo(this);
        return true;
    }

    protected override void OnUpdate()
    {
        if (_restPoses.Length == 0)
            return;
        var step = StepAsideSpeed * App.Time.Delta;
        _distance += Math.Clamp(FreeDistance - _distance, -step, step);
        Place();
    }

    private void Place()
    {
        if (!Gift.IsInWorld)
            _placeInWorld = null;
        else if (Gift.IsViewer)
            StandInWorld(Gift.SentPosition);
        else if (_placeInWorld is null)
            StandInWorld(FindPlace());
        var place = OnStage(Gift.SpawnPositionStatus);
        var turn = Quaternion.Identity;
        if (_placeInWorld is { } inWorld)
        {
            place = Vector3.Transform(inWorld, Gift.AvatarStage.WorldToLocal);
            if (!Gift.IsViewer)
                Gift.StandAt(place);
            turn = Quaternion.Conjugate(Gift.AvatarStage.Rotation) * _freeGround.TurnToCamera(inWorld);
        }
        var size = Gift.IsInWorld ? SizeInWorld : SizeOnStage;
        // It sinks by itself: while the owner dresses, the stream doesn't tell how far its root has come.
        var height = Math.Max(0, GiftGroupStandUtil.SpawnYOffset - SinkSpeed * (Gift.ElapsedTime - _sinksSince));
        var goal = place + (height - size * _lowest) * Vector3.UnitY;
        var shift = (goal - Owner.LocalPosition) / size;
        var first = shift + Vector3.Transform(_restPoses[0].Position, turn);
        if (Owner.LocalScale == new Vector3(size) && _pieces[0].LocalPosition == first && _pieces[0].LocalRotation == turn * _restPoses[0].Rotation)
            return;
        Owner.LocalScale = new Vector3(size);
        foreach (var (index, piece) in _pieces.Index())
        {
            piece.LocalPosition = shift + Vector3.Transform(_restPoses[index].Position, turn);
            piece.LocalRotation = turn * _restPoses[index].Rotation;
        }
    }

    /// <summary>One on each side, then further out; the next row stands in the gaps of the one before.</summary>
    private Vector3 OnStage(int slot)
    {
        var side = slot % 2 == 0 ? -1 : 1;
        var (row, column) = Math.DivRem(slot / 2, PairsInRow);
        var distance = _distance + DistanceInRow * (column + row % 2 / 2f);
        return new Vector3(side * distance, 0, StagePlace.Z - DistanceOfRows * row);
    }

    /// <summary>It may have come while the view still followed the owner, who had just walked.</summary>
    private void LookAgain()
    {
        if (_placeInWorld is not { } place)
            return;
        var isGood = !_freeGround.MustLeave(place) && (_isSettled || _freeGround.IsShown(place));
        _isSettled = true;
        if (!isGood)
            StandInWorld(FindPlace());
    }

    private Vector3? FindPlace()
    {
        var others = Owner.Parent!.Children.Select(static gift => gift.Get<StandAsideGift>()).Where(gift => gift != null && gift != this);
        var taken = others.Select(static gift => gift!._placeInWorld).OfType<Vector3>();
        return _freeGround.Find(_placeInWorld, [.. taken]);
    }

    private void StandInWorld(Vector3? place)
    {
        if (place == _placeInWorld)
            return;
        _placeInWorld = place;
        _isSettled = false;
        _sinksSince = Gift.ElapsedTime;
    }
}
