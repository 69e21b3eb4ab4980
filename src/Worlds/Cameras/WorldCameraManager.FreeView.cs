namespace Tesmira.Worlds;

// Keeps the view of the player whom the camera shows free.
public sealed partial class WorldCameraManager
{
    private const float BodyRadius = 0.35f;
    private const float NeckHeight = 1.35f;

    /// <summary>A friend who stands this near before the camera would fill the picture.</summary>
    private const float FriendRadius = 1;

    /// <summary>Pushed by a wall or a board against the user's own head, the camera looks over it. Nearer than this, hair would fill the picture.</summary>
    private const float OwnHeadRadius = 1.3f;

    /// <summary>But whoever has turned round before a wall wants to see their face.</summary>
    private const float OwnFaceRadius = 0.8f;

    private const float EyesAboveNeck = 0.12f;

    /// <summary>Of any avatar, in metres above its feet.</summary>
    private const float SeatedEyeHeight = 1.1f;

    /// <summary>So far riders in first person lean away from where they look aside: a friend on the same bench would fill the picture.</summary>
    private const float LeanBack = 0.45f;

    /// <summary>And so far forward when they look behind them, past the back of their seat.</summary>
    private const float LeanForward = 0.5f;

    /// <summary>Who leans back looks through their own head, of which nothing must be seen. In metres between it and the camera.</summary>
    private const float BeforeOwnHead = 0.1f;

    /// <summary>From the user to a friend with whom they talk. Who is further away may be hidden behind them.</summary>
    private const float TalkDistance = 3;

    /// <summary>From a rider to whoever sits beside them.</summary>
    private const float NextSeatDistance = 1;

    /// <summary>In degrees per second, past a friend who hides the user.</summary>
    private const float MaxTurnSpeed = 60;
    private const float TurnSpeedRate = 5;

    /// <summary>In degrees: where there may be more room for the camera than before a wall.</summary>
    private const float LookAside = 60;

    /// <summary>In degrees, from where the user has left the view. Among many friends it would turn for ever.</summary>
    private const float MaxTurn = 180;

    /// <summary>Whoever hides the user for a shorter time only passes by.</summary>
    private const float SecondsToPass = 0.5f;

    /// <summary>With the hair, in metres. Who is half behind somebody is seen.</summary>
    private const float HalfFace = 0.25f;

    /// <summary>How fast the view returns to the user from a friend at whom they have looked.</summary>
    private const float ReturnRate = 3;
    private const float SecondsToReturn = 2;

    private const float SecondsBetweenLifts = 0.1f;
    private const float LiftRate = 5;

    /// <summary>Above what any stage allows, and not yet straight down.</summary>
    private const float MaxLiftedPitch = 75;

    /// <summary>
    /// In degrees. The highest ones look over a taller friend who sits close before the user. A seat that hides its rider from all these, such as a cloud
    /// around the camera, is not looked over.
    /// </summary>
    private static readonly float[] Lifts = [0, 8, 16, 24, 32, 40, 48, 56, 64];

    private readonly ClearView _clearView = new();

    /// <summary>How much higher than the user has turned it the camera stands, to look over the end of the bed on which they sit, or a friend beside them.</summary>
    private float _lift;
    private float _liftGoal;
    private float _secondsToLift;

    /// <summary>When no other height was better than this one.</summary>
    private double _lastGoodLift;

    /// <summary>Who stands before what the camera looks at for them.</summary>
    private WorldPlayer? _lookedPast;

    /// <summary>What the camera looks at for them. Nobody is drawn before it.</summary>
    private ViewTarget? _watched;
    private float _turnSpeed;
    private float _turned;
    private float _secondsHidden;

    /// <summary>Until the view is back at the user.</summary>
    private float _secondsToReturn;

    /// <summary>Whom the camera shows from outside.</summary>
    private WorldPlayer? _shown;

    /// <summary>What the user sees, and whoever watches them: the camera may have risen over the seat.</summary>
    public WorldCameraParameter RisenParameter =>
        Parameter.Mode == WorldCameraMode.Tps
            ? Parameter with
            {
                Angle = Lifted(Parameter.Angle, _lift),
                LookAtOffset = Parameter.LookAtOffset + _aside,
            }
            : Parameter;

    /// <summary>Whether the user looks back to where the camera stood at first. In a room, they look round it.</summary>
    public bool IsTurnedAway => MathF.Abs(Rotations.Difference(_defaultTps.Angle.Y, Parameter.Angle.Y)) > 90;

    /// <summary>
    /// Only the user's own view turns, and not from where they have turned it themselves, until they walk on. A room looks for a good view itself, unless
    /// the user looks round it, but a turn that has begun also ends there. A carousel turns it already.
    /// </summary>
    private bool MayTurn =>
        _shown != null
        && _shown.IsMyAvatar
        && !_shown.IsWalking
        && _shown.RidableItem == null
        && (!IsUseClampData || IsTurnedAway || MathF.Abs(_turnSpeed) > 1)
        && FindPeople().Contains(_shown)
        && FramedViews == 0
        && _carousel == null
        && _views[0].ChosenAngle != Parameter.Angle
        && App.Input.Touches.Count == 0;

    /// <summary>A seated head is lower than a standing one, and behind the feet: only seen from there, a friend on the same bench is beside the rider.</summary>
    /// <param name="rider">Looks with their own eyes. Who stands, as a dancer, doesn't lean aside.</param>
    /// <param name="yaw">Of the camera.</param>
    public static Vector3 EyeOf(WorldPlayer rider, float yaw)
    {
        if (StandsOnSeat(rider))
            return SeatedEyeOf(rider);
        var body = rider.Owner;
        var gaze = OutwardAt(new(0, yaw));
        var aside = Vector3.Dot(gaze, body.Right);
        var behind = Math.Max(0, -Vector3.Dot(gaze, body.Forward));
        return SeatedEyeOf(rider) - LeanBack * (1 - behind) * aside * body.Right + LeanForward * behind * body.Forward;
    }

    /// <summary>Not where the avatar's head is: while the avatar is hidden, that stays wherever it was, such as above the seat.</summary>
    private static Vector3 SeatedEyeOf(WorldPlayer rider) =>
        rider.FeetBelowHead + (StandsOnSeat(rider) ? HeadHeight : SeatedEyeHeight) * rider.Owner.Up;

    private static bool StandsOnSeat(WorldPlayer rider) => rider.RidableItem != null && rider.RidableItem.IsStoodOn;

    /// <summary>Call it each frame after the camera was placed.</summary>
    /// <param name="isRevealing">A draw's camera shows the player instead, and the capsule in their hands must not make way.</param>
    public void KeepViewFree(WorldCameraParameter view, WorldPlayer player, bool isRevealing)
    {
        // Whoever watches without an avatar doesn't know on whom the player has zoomed in.
        _shown =
            view.Mode == WorldCameraMode.Fps ? null
            : player.IsMyAvatar ? player
            : FindNearest(FindPeople(), view.LookAtOffset + (view.LookAtPositionOrigin?.Position ?? player.Owner.Position)) ?? player;
        _watched = !isRevealing && FindWhole(view) is { } target && PartTurnedAway(view, target) < 1 ? target : null;
        _lookedPast = _watched != null ? player : null;
        // While another view is shown, such as that of a room that is being decorated, nothing makes way either.
        var isShown = VirtualCamera == null || Camera.Owner.Get<CameraBrain>() is not { } brain || brain.Showing == VirtualCamera;
        Camera.Viewer = isShown && !isRevealing && _shown == null && HeadBoneOf(player) is { } head ? (player.Owner, head) : null;
        if (isShown && !isRevealing)
            _clearView.Update(
                Camera,
                LookedAt ?? player,
                isFirstPerson: _shown == null,
                _entered.GetValueOrDefault(CameraTransform),
                PassesThroughThings || _carousel != null
            );
        else
            _clearView.End();
        TurnToFreeView();
        RiseOverSeat(player);
        MoveAside(player);
        ReturnToUser(player);
    }

    /// <summary>Whoever walks on, or has looked at a friend who leaves, looks at themselves again.</summary>
    private void ReturnToUser(WorldPlayer player)
    {
        if (Chosen == null || !player.IsMyAvatar)
            return;
        if (player.IsWalking || (Chosen != player && HasLeft(Chosen, player)))
        {
            Chosen = player;
            _secondsToReturn = SecondsToReturn;
            // Zooming out doesn't lead aside again.
            if (_views[^1].BeforeZoom is { } before)
                _views[^1].BeforeZoom = before with { LookAtOffset = new Vector3(0, before.LookAtOffset.Y, 0) };
        }
        // A finger may walk, or else turns the view.
        if (Chosen != player || _secondsToReturn <= 0 || (!player.IsWalking && App.Input.Touches.Count > 0))
            return;
        _secondsToReturn -= App.Time.Delta;
        LeadToChosen(Math.Min(1, App.Time.Delta * ReturnRate));
    }

    private static Vector2 Lifted(Vector2 angle, float lift) => angle with { X = Math.Min(angle.X + lift, MaxLiftedPitch) };

    /// <summary>But not on a swing: each time that it passes a friend, the view would nod.</summary>
    private void RiseOverSeat(WorldPlayer player)
    {
        _secondsToLift -= App.Time.Delta;
        if (_shown == null || !player.IsMyAvatar || player.RidableItem == null || player.RidableItem.FixCamera || FramedViews > 0)
            _liftGoal = 0;
        else if (_secondsToLift <= 0)
        {
            _secondsToLift = SecondsBetweenLifts;
            var seat = _clearView.FindBelow(player).ToArray();
            // Who turns the view round two friends wants it to keep its height, also where one hides the other.
            var isChosen = _views[0].ChosenAngle == Parameter.Angle;
            var best = Lifts.FirstOrDefault(lift =>
            {
                var eye = _lookAt + _distance * OutwardAt(Lifted(Parameter.Angle, lift));
                return !_clearView.FindBeforeHead(player, eye, Camera.Owner.Right).Any(seat.Contains)
                    && (isChosen || !FindFriendsBefore(player, eye).Concat(FindFriendsBehind(player, eye, NextSeatDistance)).Any(RisesFor));
            });
            if (best == _liftGoal)
                _lastGoodLift = App.Time.Now;
            // With the finger that turns it, or the view would move on by itself.
            else if (App.Input.Touches.Count > 0 || App.Time.Now - _lastGoodLift > SecondsToPass)
                _liftGoal = best;
        }
        _lift = float.Lerp(_lift, _liftGoal, Math.Min(1, App.Time.Delta * LiftRate));
    }

    /// <summary>
    /// Outdoors a seat has a view, such as a film or the sea, which would be gone from above. It stays when a friend steps up, who will walk on; only who
    /// sits there, too, is looked over.
    /// </summary>
    private bool RisesFor(WorldPlayer friend) => IsUseClampData || friend.RidableItem != null;

    /// <summary>
    /// Whoever stands still behind a friend is seen beside them soon, and so is a friend with whom they talk. So is who stands with a wall right
    /// behind the camera.
    /// </summary>
    private void TurnToFreeView()
    {
        if (_shown != null && _shown.IsMyAvatar && _shown.IsWalking)
            _views[0].ChosenAngle = null;
        if (!MayTurn)
        {
            _turnSpeed = 0;
            _turned = 0;
            _secondsHidden = 0;
            return;
        }
        var hidden = FindHidden(_shown!);
        var isHidden = hidden != null || (_displaced.ContainsKey(CameraTransform) && IsTooNear(_shown!));
        _secondsHidden = isHidden ? _secondsHidden + App.Time.Delta : 0;
        var goal = 0f;
        if (isHidden && _secondsHidden > SecondsToPass && MathF.Abs(_turned) < MaxTurn)
        {
            // Whoever has begun to turn goes on to the same side, or two friends would send the view to and fro.
            var side =
                MathF.Abs(_turnSpeed) > 1 ? _turnSpeed
                : hidden is { } way ? Rotations.Difference(float.RadiansToDegrees(MathF.Atan2(way.X, way.Z)), Parameter.Angle.Y)
                : FreeAt(LookAside) - FreeAt(-LookAside);
            goal = MathF.CopySign(MaxTurnSpeed, side);
        }
        _turnSpeed = float.Lerp(_turnSpeed, goal, Math.Min(1, App.Time.Delta * TurnSpeedRate));
        if (MathF.Abs(_turnSpeed) <= 1)
            return;
        var turn = _turnSpeed * App.Time.Delta;
        _turned += turn;
        SetAngle(Parameter.Angle + turn * Vector2.UnitY);
    }

    /// <summary>The way from whoever stands before another to the one behind, if one of them is the user.</summary>
    private Vector3? FindHidden(WorldPlayer user)
    {
        var eye = Camera.Owner.Position;
        if (FindFriendsBefore(user, eye).FirstOrDefault(friend => !IsTooNear(friend)) is { } before)
            return user.Owner.Position - before.Owner.Position;
        if (Chosen != null || IsTooNear(user))
            return null;
        return FindFriendsBehind(user, eye, TalkDistance).FirstOrDefault() is { } behind ? behind.Owner.Position - user.Owner.Position : null;
    }

    /// <summary>How far the camera could be if the view were turned so far.</summary>
    private float FreeAt(float turn)
    {
        var outward = OutwardAt(Parameter.Angle + turn * Vector2.UnitY);
        return FreeDistance(_lookAt, outward, Parameter.Radius, isNear: true, null, out _, out _);
    }

    private static IEnumerable<WorldPlayer> FindFriendsBefore(WorldPlayer shown, Vector3 eye)
    {
        var face = HeadOf(shown);
        return App.Scene.GetAll<WorldPlayer>().Where(friend => friend != shown && !friend.IsWalking && IsBefore(friend, eye, face));
    }

    /// <summary>Whose faces the user hides.</summary>
    /// <param name="maxDistance">From the user.</param>
    private IEnumerable<WorldPlayer> FindFriendsBehind(WorldPlayer user, Vector3 eye, float maxDistance) =>
        FindPeople()
            .Where(friend =>
                friend != user
                && !friend.IsWalking
                && Vector3.Distance(friend.Owner.Position, user.Owner.Position) < maxDistance
                && IsBefore(user, eye, HeadOf(friend))
            );

    /// <summary>Whether this friend's body hides the face, and isn't above or below the line of sight.</summary>
    public static bool IsBefore(WorldPlayer friend, Vector3 eye, Vector3 face)
    {
        var body = friend.FeetBelowHead;
        if (!RoomSight.StandsBetween(eye, face, body))
            return false;
        var part = Vector3.Distance(eye with { Y = 0 }, body with { Y = 0 }) / Vector3.Distance(eye with { Y = 0 }, face with { Y = 0 });
        var sight = float.Lerp(eye.Y, face.Y, part);
        return sight > body.Y && sight < HeadOf(friend).Y + RoomSight.AboveFace;
    }

    /// <summary>
    /// Whether the camera looks into this player or what they ride on, or has them right before it while it shows another. In first person, the user's own
    /// head only counts when they lean back.
    /// </summary>
    public bool IsTooNear(WorldPlayer player)
    {
        if (Camera == null)
            return false;
        if (player == _lookedPast || (_watched != null && Covers(player, _watched)))
            return true;
        if (player.IsMyAvatar && Parameter.Mode == WorldCameraMode.Fps)
            return player.RidableItem != null && Vector3.Dot(Camera.Owner.Position - SeatedEyeOf(player), Camera.Owner.Forward) < BeforeOwnHead;
        if (_clearView.Hides(player))
            return true;
        var eye = Camera.Owner.Position;
        var feet = player.FeetBelowHead;
        var isBeforeShown = LookedAt is { } shown && shown != player && Vector3.Distance(eye, feet) < Vector3.Distance(eye, shown.Owner.Position);
        var showsFace = Vector3.Dot(player.Owner.Forward, eye - feet) > 0;
        var isPushedIn = _displaced.ContainsKey(VirtualCamera != null ? VirtualCamera.Owner : Camera.Owner);
        // A closet or a photo shows the user's face, however near it is.
        var isAtWall = !(showsFace && FramedViews > 0) && player == _shown && player.IsMyAvatar && isPushedIn;
        // Whoever looks up from the floor has their own head far away.
        var nearest = feet with
        {
            Y = feet.Y + (isAtWall ? NeckHeight : Math.Clamp(eye.Y - feet.Y, 0, NeckHeight)),
        };
        return Vector3.Distance(eye, nearest)
            < (
                isBeforeShown || _watched != null ? FriendRadius
                : isAtWall && showsFace ? OwnFaceRadius
                : isAtWall ? OwnHeadRadius
                : BodyRadius
            );
    }

    /// <summary>Whether a thing that hasn't made way hides this friend's face.</summary>
    public bool IsBehindThing(WorldPlayer friend) =>
        _clearView
            .FindBeforeHead(friend, Camera.Owner.Position, Camera.Owner.Right)
            .Any(static thing => !thing.GetAllBelow<Renderer>().Any(FadedThings.HasFaded));

    /// <summary>Who hides this friend's whole face.</summary>
    public WorldPlayer? FindPersonBefore(WorldPlayer friend)
    {
        var eye = Camera.Owner;
        var face = HeadOf(friend);
        var side = HalfFace * eye.Right;
        return App
            .Scene.GetAll<WorldPlayer>()
            .FirstOrDefault(other =>
                other != friend
                // Whoever is right before the camera has made way.
                && !IsTooNear(other)
                && IsBefore(other, eye.Position, face - side)
                && IsBefore(other, eye.Position, face + side)
            );
    }

    /// <summary>Whether their face or their middle is. From close by, the rest may be outside.</summary>
    public bool IsInPicture(WorldPlayer player) =>
        Camera.IsInPicture(Camera.ToScreen(HeadOf(player))) || Camera.IsInPicture(Camera.ToScreen(player.Owner.Position + Vector3.UnitY));

    /// <summary>Where the eyes are, however low the seat is.</summary>
    private static Vector3 HeadOf(WorldPlayer player) =>
        HeadBoneOf(player) is { } head ? head.Position + EyesAboveNeck * Vector3.UnitY : SeatedEyeOf(player);

    private static SceneObject? HeadBoneOf(WorldPlayer player)
    {
        var avatar = player.Owner.GetBelow<AvatarModerator>();
        return avatar != null ? avatar.CharacterView?.GetTransform(Bone.Head) : null;
    }
}
