namespace Tesmira.Features;

/// <summary>Where a gift stands in a room: on free floor beside the owner, not between the camera and anybody. Every device asks for its own camera.</summary>
public sealed class RoomFloor(MainCameraService cameras, AvatarManagerService avatars, LiveService live)
{
    /// <summary>From the middle of a stand to that of a person or of another stand, across the view.</summary>
    private const float Clearance = 0.55f;

    /// <summary>Rugs are lower than this ball, and no obstacle.</summary>
    private const float MiddleHeight = 0.45f;
    private const float Radius = 0.22f;
    private const uint Obstacles = 1u << LayerValue.MultiGameLayer | 1u << LayerValue.WorldStageLayer;

    /// <summary>How far from the middle of the picture a stand is whole, as a part of the way to its edges.</summary>
    private const float WholeInPicture = 0.8f;

    /// <summary>To the side and towards the camera, nearest first. Who sits has a seat beside them, and the stand goes before it.</summary>
    private static readonly Vector2[] Steps =
    [
        .. from aside in Enumerable.Range(0, 12)
        from forward in (float[])[0, 0.3f, -0.3f]
        from side in (float[])[1, -1]
        select new Vector2(side * (Clearance + 0.05f + 0.15f * aside), forward),
    ];

    private readonly Collider[] _inTheWay = new Collider[1];

    private IEnumerable<AvatarModerator> People => avatars.GetAvatars().Where(static avatar => avatar.Owner.ActiveInScene);

    /// <summary>Whether a stand may stay here: it hides nobody, and is in the picture. In the closet and while decorating, no gift is.</summary>
    public bool IsGood(Vector3 place) =>
        cameras.GetMainCamera() is not { } camera
        || (camera.VisibleLayers & LayerValue.GiftLayerMask) == 0
        || (!HidesAnybody(place, camera.Owner.Position) && IsWhole(place, camera));

    /// <param name="height">That of the floor.</param>
    /// <param name="present">Where it stands, and stays unless another place is better. Else it would follow everybody about in a crowded picture.</param>
    /// <param name="taken">Where other stands are.</param>
    /// <returns>Null while the owner has not come.</returns>
    public Vector3? Find(float height, Vector3? present, IReadOnlyCollection<Vector3> taken)
    {
        if (cameras.GetMainCamera() is not { } camera || FindOwner() is not { } owner)
            return null;
        var eye = camera.Owner.Position;
        var feet = FeetOf(owner) with { Y = height };
        var forward = Vector3.Normalize((eye - feet) with { Y = 0 });
        var right = new Vector3(forward.Z, 0, -forward.X);
        var places = Steps.Select(step => feet + right * step.X + forward * step.Y);
        return (present is { } here ? places.Prepend(here) : places).MinBy(Faults);

        // The worst weighs more than all others together.
        int Faults(Vector3 place) =>
            (HidesAnybody(place, eye) ? 8 : 0)
            + (taken.Any(other => Distance(place, other) < Clearance) ? 4 : 0)
            + (IsWhole(place, camera) ? 0 : 2)
            + App.Physics.Overlap(place + Vector3.UnitY * MiddleHeight, Radius, _inTheWay, Obstacles);
    }

    private static Vector3 FeetOf(AvatarModerator person) => person.CharacterView.GetFeet() ?? person.Owner.Position;

    private static float Distance(Vector3 one, Vector3 other) => ((one - other) with { Y = 0 }).Length();

    private static bool IsWhole(Vector3 place, Camera camera)
    {
        var point = camera.ToScreen(place);
        return point.Z > 0 && Math.Abs(2 * point.X / camera.PixelSize.X - 1) < WholeInPicture;
    }

    private AvatarModerator? FindOwner() => live.MediaOwnerPumloId.Value is { } owner ? avatars.FindAvatar(owner) : null;

    /// <summary>Who sits has their feet before them: seen from the side, both have to stay free.</summary>
    private bool HidesAnybody(Vector3 place, Vector3 eye) =>
        People.Any(person =>
            IsOnWay(eye, FeetOf(person), place)
            || IsOnWay(eye, person.CharacterView.GetTransform(Bone.Head)?.Position ?? person.Owner.Position, place)
        );

    /// <summary>Also behind them, where nobody would see the gift.</summary>
    private static bool IsOnWay(Vector3 eye, Vector3 seen, Vector3 place)
    {
        var way = (seen - eye) with { Y = 0 };
        var toPlace = (place - eye) with { Y = 0 };
        return Vector3.Cross(way, toPlace).Length() < Clearance * way.Length();
    }
}
