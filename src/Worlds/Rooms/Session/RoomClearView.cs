namespace Tesmira.Worlds;

/// <summary>Turns the room's camera to where furniture and other heads hide nobody. It stays where it is if the view is clear already.</summary>
public sealed class RoomClearView(WorldCameraManager cameras, WorldAvatarManager avatars)
{
    /// <summary>A head this near to the camera would fill a large part of the picture.</summary>
    private const float MinHeadDistance = 1.3f;

    /// <summary>Furniture this near to the camera, or to what is just below it, would fill the lower part of the picture.</summary>
    private const float Clearance = 0.6f;
    private const float BelowCamera = 0.4f;

    /// <summary>How much is lost if the camera is too near to furniture, or outside the room. Compare with <see cref="Body"/>.</summary>
    private const int BadPlaceWeight = 2;

    /// <summary>What is this near to a person, such as their seat, does not hide them.</summary>
    private const float Reach = 0.5f;
    private const float SecondsToTurn = 0.8f;
    private const uint Furniture = 1u << LayerValue.MultiGameLayer;
    private static readonly TimeSpan SeatCheckInterval = TimeSpan.FromSeconds(1);

    /// <summary>In degrees from the present view, the smallest first.</summary>
    private static readonly Vector2[] Turns =
    [
        .. from tilt in (float[])[0, 12, 24]
        from turn in (float[])[0, 20, -20, 40, -40, 60, -60]
        orderby tilt + MathF.Abs(turn)
        select new Vector2(tilt, turn),
    ];

    /// <summary>Shins, hips and head above the place where somebody stands, and how much is lost if they are hidden.</summary>
    private static readonly (float Height, int Weight)[] Body = [(0.3f, 1), (0.85f, 2), (1.35f, 4)];
    private readonly Collider[] _inTheWay = new Collider[1];

    /// <summary>Call it before the room is shown.</summary>
    public async Task TurnAsync(CancellationToken cancel)
    {
        // The physics notice in their next step where the furniture stands.
        await App.Frame.Next(Stage.LastFixed, cancel);
        cameras.SetAngle(cameras.Parameter.Angle + FindTurn());
    }

    /// <summary>Looks for a clear view again whenever somebody has sat down, but not while the user changes clothes or takes a photo.</summary>
    public void FollowSeats(SceneObject room, CancellationToken cancel) =>
        Observable
            .Interval(SeatCheckInterval)
            .Select(_ => avatars.EnumerateAvatars().Count(static avatar => avatar.WorldPlayer.RidableItem != null))
            .Pairwise()
            .Where(seated => seated.Current > seated.Previous && cameras.FramedViews == 0)
            .Subscribe(_ => TurnSmoothly(room))
            .RegisterTo(cancel);

    private void TurnSmoothly(SceneObject room)
    {
        var turned = 0f;
        var turn = FindTurn();
        if (turn == Vector2.Zero)
            return;
        // By steps, so that a finger can turn the camera meanwhile.
        Tween
            .Value(
                0,
                1,
                SecondsToTurn,
                done =>
                {
                    cameras.SetAngle(cameras.Parameter.Angle + turn * (done - turned));
                    turned = done;
                }
            )
            .With(Ease.InOutSine)
            .BoundTo(room);
    }

    private Vector2 FindTurn()
    {
        var view = cameras.Parameter;
        if (avatars.FindMyAvatar() is not { } mine || view.Mode == WorldCameraMode.Fps)
            return Vector2.Zero;
        var people = avatars.EnumerateAvatars().Select(static avatar => avatar.Root.Position).ToList();
        var lookAt = mine.Root.Position + view.LookAtOffset;
        return Turns.MinBy(turn => WeighHidden(lookAt + WorldCameraManager.OutwardAt(view.Angle + turn) * view.Radius, people));
    }

    private int WeighHidden(Vector3 eye, List<Vector3> people)
    {
        var isFree =
            MathF.Abs(eye.X) < RoomSettings.HalfWidth && App.Physics.Overlap(eye - Vector3.UnitY * BelowCamera, Clearance, _inTheWay, Furniture) == 0;
        return (isFree ? 0 : BadPlaceWeight)
            + people.Sum(person => Body.Sum(part => Hides(eye, person + Vector3.UnitY * part.Height) ? part.Weight : 0));
    }

    private static bool Hides(Vector3 eye, Vector3 part)
    {
        var way = part - eye;
        var distance = way.Length();
        return distance < MinHeadDistance || App.Physics.Cast(new Ray(eye, way / distance), out _, distance - Reach, Furniture);
    }
}
