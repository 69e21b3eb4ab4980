namespace Tesmira.Features;

/// <summary>The owner and everybody else in a room or another world, and whether those near the owner rest.</summary>
public sealed class PeopleAroundOwner(MainCameraService cameras, AvatarManagerService avatars, LiveService live, RoomService rooms)
{
    /// <summary>In metres. Who is farther away from the owner is not with them, and an owner who has gone farther is elsewhere.</summary>
    public const float MaxDistance = 1.5f;

    /// <summary>From the owner, in metres. Farther away people don't count.</summary>
    private const float Reach = 4;

    /// <summary>How far feet may sway: in metres, and in parts of the picture's height.</summary>
    private const float MaxSway = 0.015f;
    private static readonly TimeSpan LookInterval = TimeSpan.FromSeconds(0.5);

    public AvatarModerator? Owner => live.MediaOwnerPumloId.Value is { } id ? avatars.FindAvatar(id) : null;

    /// <summary>Where the owner sits or lies. Null while they stand.</summary>
    public Vector3? Seat =>
        Owner is { } owner && owner.Controller.Animation?.IsPlayingAnimation(AvatarAnimationLayer.WrappedBase) == true ? owner.Owner.Position : null;

    public IEnumerable<AvatarModerator> All => avatars.GetAvatars().Where(static avatar => avatar.Owner.ActiveInScene);

    /// <summary>
    /// Each time the view and those near the owner have been still for so many seconds. Heads always sway, so only feet count. While a room loads, nobody has
    /// taken their place in it yet.
    /// </summary>
    public Observable<Unit> StillFor(float seconds) =>
        Observable.Defer(() =>
        {
            var stillness = new Stillness(MaxSway);
            return Observable
                .Interval(LookInterval)
                .Select(_ => stillness.Look(rooms.ShouldShowSplash.CurrentValue ? [] : FindFeet()) > seconds)
                .DistinctUntilChanged()
                .Where(static isStill => isStill)
                .AsUnitObservable();
        });

    public static Vector3 HeadOf(AvatarModerator person) => person.CharacterView.GetTransform(Bone.Head)?.Position ?? person.Owner.Position;

    public static Vector3 FeetOf(AvatarModerator person) => person.CharacterView.GetFeet() ?? person.Owner.Position;

    /// <summary>In the scene and in the picture. Nowhere while no gifts are in it.</summary>
    private List<Vector3> FindFeet() =>
        Owner is { } owner && cameras.GetMainCamera() is { } camera && cameras.ShowsGifts
            ?
            [
                .. from person in All
                let feet = FeetOf(person)
                where Vector3.Distance(feet, FeetOf(owner)) < Reach
                from point in (Vector3[])[feet, camera.ToScreen(feet) / camera.PixelSize.Y]
                select point,
            ]
            : [];
}
