namespace Tesmira.Features;

/// <summary>
/// The slots for stands are behind the avatar, in mid-air. This gift moves its pieces to the floor, beside and behind everybody, as large as such a
/// thing is, or, in a picture without room there, so high that they show above the heads. In a world it stands where the owner has come to rest: the
/// owner's device finds the place, and viewers see it there, too.
/// </summary>
public sealed class StandAsideGift : GiftBehaviour
{
    /// <summary>The first place on the stage: behind the back line, and still in a narrow picture.</summary>
    private static readonly Vector3 StagePlace = new(0.47f, 0, -1);
    private const int PairsInRow = 3;
    private const float DistanceInRow = 0.47f;
    private const float DistanceOfRows = 0.3f;
    private const float SizeOnStage = 2.1f;

    /// <summary>Half as wide as the board with the sender's name, which guests would hide.</summary>
    private const float HalfWidth = 0.23f;

    /// <summary>How far a person reaches from their own middle, and how much farther from the middle of the picture it seems to be so far behind them.</summary>
    private const float HalfBody = 0.22f;
    private const float Perspective = 1.4f;

    /// <summary>How far a square picture reaches from its middle there. With a back line and in games, the camera stands farther away.</summary>
    private const float PictureReach = 1.15f;
    private const float ReachWithBackLine = 1.45f;
    private const float ReachInGame = 1.9f;

    /// <summary>At the picture's right edge.</summary>
    private const float WidthOfButtons = 0.23f;

    /// <summary>
    /// A narrow picture has no room beside guests. There all stands end at this height, so that the names show above the heads: the first one in the
    /// middle, the second one below the live's title.
    /// </summary>
    private const float TopAboveHeads = 2.06f;
    private const float TopAboveBackLine = 2.5f;
    private static readonly float[] ColumnsAboveHeads = [0, DistanceInRow, -DistanceInRow];

    private const float StepAsideSpeed = 0.8f;

    private const float SizeInWorld = 1.8f;

    private const float SinkSpeed = 1.5f;

    [Authored]
    private readonly List<SceneObject> _pieces = [];

    /// <summary>In the measures of its pieces.</summary>
    [Authored]
    private readonly float _height;

    [Inject]
    private readonly FreeGround _freeGround;

    [Inject]
    private readonly LiveService _liveService;

    private (Vector3 Position, Quaternion Rotation)[] _restPoses = [];
    private float _lowest;
    private Vector3 _onStage;

    /// <summary>Its place on the ground, in the scene. Null outside worlds, and until the owner is there.</summary>
    private Vector3? _placeInWorld;

    /// <summary>Whether its place has been looked at in a picture that rests. From then on it stays while the view turns.</summary>
    private bool _isSettled;

    /// <summary>When it began to come down there, as an age of the gift.</summary>
    private float _sinksSince;

    /// <summary>In render pixels. Null in a world, where it moves with the view.</summary>
    public Rect? NameOnScreen => _placeInWorld is null ? Owner.GetBelow<Canvas>()?.Owner.Rect.OnScreen() : null;

    protected override bool SetUp()
    {
        _restPoses = [.. _pieces.Select(static piece => (piece.LocalPosition, piece.LocalRotation))];
        _lowest = _restPoses.Min(static pose => pose.Position.Y);
        _onStage = FindOnStage(Gift.SpawnPositionStatus);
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
        var way = FindOnStage(Gift.SpawnPositionStatus) - _onStage;
        _onStage += way * Math.Min(1, StepAsideSpeed * App.Time.Delta / Math.Max(way.Length(), float.Epsilon));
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
        var place = _onStage;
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

    /// <summary>
    /// Beside an owner alone, one on each side, then further out. Beside guests first all that have room at the right, since comments cover the left.
    /// The next row stands in the gaps of the one before.
    /// </summary>
    private Vector3 FindOnStage(int slot)
    {
        slot = Math.Max(slot, 0);
        var guests = _liveService.CollabUsers.Count;
        if (guests == 0)
            return FindInRow(slot % 2 == 0, StagePlace.X, slot / 2 / PairsInRow, slot / 2 % PairsInRow);
        var people = FindPeople();
        var right = FindBeside(-people.Min());
        var left = FindBeside(people.Max());
        var isPlaying = _liveService.PlayingLiveGameId > 0;
        var reach =
            isPlaying ? ReachInGame
            : guests > 1 ? ReachWithBackLine
            : PictureReach;
        var room = reach * App.Screen.Width / App.Screen.Height - HalfWidth;
        // What a game shows is above the heads.
        if (isPlaying)
        {
            right = Math.Min(right, room);
            left = Math.Min(left, room);
        }
        else if (Math.Max(right, left) > room)
            return FindAboveHeads(slot, guests > 1 ? TopAboveBackLine : TopAboveHeads);
        // The picture's middle is that of the people.
        var roomAtRight = room - Perspective * (people.Max() + people.Min()) / 2 - WidthOfButtons;
        var columnsAtRight = Math.Clamp(1 + (int)((roomAtRight - right) / DistanceInRow), 1, PairsInRow);
        var (row, column) = Math.DivRem(slot, columnsAtRight + PairsInRow);
        return column < columnsAtRight ? FindInRow(true, right, row, column) : FindInRow(false, left, row, column - columnsAtRight);
    }

    /// <param name="distance">From the middle of the stage to the first one.</param>
    private static Vector3 FindInRow(bool isAtRight, float distance, int row, int column)
    {
        // The stage faces the camera.
        var side = isAtRight ? -1 : 1;
        return new Vector3(side * (distance + DistanceInRow * (column + row % 2 / 2f)), 0, StagePlace.Z - DistanceOfRows * row);
    }

    private static float FindBeside(float outermost) => Perspective * (outermost + HalfBody) + HalfWidth;

    private Vector3 FindAboveHeads(int slot, float top)
    {
        var (row, column) = Math.DivRem(slot, ColumnsAboveHeads.Length);
        return new Vector3(ColumnsAboveHeads[column], top - SizeOnStage * _height, StagePlace.Z - DistanceOfRows * row);
    }

    /// <summary>How far to the left of the stage's middle each person stands. Games line people up.</summary>
    private List<float> FindPeople() =>
        [.. FacesOnScreen.FindAvatars().Select(avatar => Vector3.Transform(avatar.Owner.Position, Gift.AvatarStage.WorldToLocal).X).DefaultIfEmpty()];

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
