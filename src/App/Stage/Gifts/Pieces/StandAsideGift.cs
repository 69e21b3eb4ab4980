namespace Tesmira.Features;

/// <summary>
/// The slots for stands are behind the avatar, in mid-air. This gift moves its pieces to where they are seen, as large as such a thing is: on the stage
/// each device looks for the place in its own picture (<see cref="StandPlaces"/>). In a world it stands where the owner has come to rest: the owner's
/// device finds the place (<see cref="FreeGround"/>), and viewers see it there, too.
/// </summary>
public sealed class StandAsideGift : GiftBehaviour
{
    private const float SizeOnStage = 2.1f;
    private const float SizeInWorld = 1.8f;
    private const float StepAsideSpeed = 0.8f;
    private const float SinkSpeed = 1.5f;

    /// <summary>How far people who rest, or their middle, move between two looks.</summary>
    private const float MaxUnrest = 0.1f;

    /// <summary>A better place that is nearer than this, in metres, isn't worth the way: heads sway, so the best one is never quite the same again.</summary>
    private const float LeastWay = 0.3f;

    /// <summary>It stays at least so long, in seconds. Else it would hop about among people who dance.</summary>
    private const float LeastStay = 8;

    [Authored]
    private readonly List<SceneObject> _pieces = [];

    /// <summary>In the measures of its pieces.</summary>
    [Authored]
    private readonly float _height;

    [Inject]
    private readonly FreeGround _freeGround;

    [Inject]
    private readonly PlacesBehindPeople _behindPeople;

    [Inject]
    private readonly StandPlaces _standPlaces;

    private (Vector3 Position, Quaternion Rotation)[] _restPoses = [];
    private float _lowest;

    /// <summary>Where it has come to on its way to its place there. Null in worlds.</summary>
    private Vector3? _onStage;

    /// <summary>The part of its full size that it has there.</summary>
    private float _sizeOnStage;

    /// <summary>Its place on the ground, in the scene. Null outside worlds, and until the owner is there.</summary>
    private Vector3? _placeInWorld;

    /// <summary>Whether its place was found when the view rested. From then on it stays while people walk and the view turns.</summary>
    private bool _isSettled;

    /// <summary>Whether it stands behind people in a room whose seat fills the picture.</summary>
    private bool _isBehindPeople;

    /// <summary>Where they were when it found its place.</summary>
    private Vector3 _people;

    /// <summary>When it began to come down there, as an age of the gift.</summary>
    private float _sinksSince;

    protected override bool SetUp()
    {
        _restPoses = [.. _pieces.Select(static piece => (piece.LocalPosition, piece.LocalRotation))];
        _lowest = _restPoses.Min(static pose => pose.Position.Y);
        Place();
        if (Gift.IsViewer)
            return true;
        Gift.OwnerRests.Where(_ => Owner.ActiveInScene).Subscribe(_ => LookAgain()).AddTo(this);
        return true;
    }

    protected override void OnUpdate()
    {
        if (_restPoses.Length > 0)
            Place();
    }

    private void Place()
    {
        var (place, turn, size) = Gift.IsInWorld ? PlaceInWorld() : StepAside();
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

    /// <summary>Everybody's place changes with the people on stage and with the window.</summary>
    private (Vector3 Place, Quaternion Turn, float Size) StepAside()
    {
        _placeInWorld = null;
        var (goal, size) = _standPlaces.Find(Math.Max(Gift.SpawnPositionStatus, 0), SizeOnStage * _height, Gift.AvatarStage);
        var start = _onStage ?? goal;
        var way = goal - start;
        var part = Math.Min(1, StepAsideSpeed * App.Time.Delta / Math.Max(way.Length(), float.Epsilon));
        var place = start + way * part;
        _sizeOnStage = _onStage == null ? size : float.Lerp(_sizeOnStage, size, part);
        _onStage = place;
        return (place, Quaternion.Identity, _sizeOnStage * SizeOnStage);
    }

    private (Vector3 Place, Quaternion Turn, float Size) PlaceInWorld()
    {
        _onStage = null;
        if (Gift.IsViewer)
            StandInWorld(Gift.SentPosition);
        else if (_placeInWorld is null)
            StandInWorld(FindPlace());
        if (_placeInWorld is not { } inWorld)
            return (Owner.LocalPosition with { Y = 0 }, Quaternion.Identity, SizeInWorld);
        var place = Vector3.Transform(inWorld, Gift.AvatarStage.WorldToLocal);
        if (!Gift.IsViewer)
            Gift.StandAt(place);
        return (place, Quaternion.Conjugate(Gift.AvatarStage.Rotation) * _freeGround.TurnToCamera(inWorld), SizeInWorld);
    }

    /// <summary>It may have come while the view still followed the owner, who had just walked, or had come into the world with all their gifts.</summary>
    private void LookAgain()
    {
        if (_placeInWorld is not { } place || (_isSettled && (Gift.ElapsedTime - _sinksSince < LeastStay || !MustLeave(place))))
            return;
        var found = FindPlace(_isSettled ? place : null);
        if (found is not { } better || Vector3.Distance(better, place) > LeastWay)
            StandInWorld(found);
        _isSettled = true;
    }

    private bool MustLeave(Vector3 place)
    {
        var peopleMoved = Gift.IsInRoom && Vector3.Distance(_behindPeople.MiddleOfPeople, _people) > MaxUnrest;
        return _isBehindPeople ? peopleMoved : _freeGround.MustLeave(place, Gift.IsInRoom) || (peopleMoved && !_freeGround.ShowsName(place));
    }

    /// <param name="present">Where it stays unless another place is better.</param>
    private Vector3? FindPlace(Vector3? present = null)
    {
        var others = Owner.Parent!.Children.Select(static gift => gift.Get<StandAsideGift>()).Where(gift => gift != null && gift != this);
        var taken = others.Select(static gift => gift!._placeInWorld).OfType<Vector3>().ToList();
        var onGround = _freeGround.Find(_isBehindPeople ? null : present, taken, Gift.IsInRoom);
        var behind =
            Gift.IsInRoom && onGround is { } ground && !_freeGround.ShowsName(ground)
                ? _behindPeople.Find(_isBehindPeople ? present : null, taken)
                : null;
        _isBehindPeople = behind != null;
        _people = _behindPeople.MiddleOfPeople;
        return behind ?? onGround;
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
