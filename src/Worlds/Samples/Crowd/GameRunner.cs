/*
 * Fills the stage with standing avatars, as many as the owner's debug setting asks for. On the
 * owner's device Resize adds or removes ids in AvatarStorage; on all devices Mirror follows its
 * updates and has CreateExtra build what is missing. No position is stored: it follows from the
 * index in the list, so the list grows and shrinks at its end.
 */
namespace Tesmira.Worlds.TolvaneSample3;

public sealed class CrowdInstaller : SampleGameInstaller<GameRunner>;

/// <summary>A crowd in rows of ten, as large as the owner's debug setting says: for seeing what many avatars cost.</summary>
public sealed class GameRunner(WorldManagers managers, DebugTolvaneConfig debugConfig, SampleExtras extras) : SampleGameRunner(managers, debugConfig)
{
    /// <summary>Between the middles of two bodies, in metres.</summary>
    private const float RoomToPass = 0.35f;

    private const float ChestHeight = 0.9f;
    private const float HatHeight = 1.6f;

    private readonly AvatarStorage _crowd = new();

    protected override IWorldPersistentMessage Storage => _crowd;
    protected override string Guide => Label.WorldGuideCrowd;
    protected override bool JumpsInTheAir => true;

    /// <summary>
    /// Ten to a row and 0.5 apart, with a row centred on zero. Index 23 is column 3 of row 2, which
    /// gives x = 1.5 - 2.25 = -0.75 and z = 1 - 2.25 = -1.25.
    /// </summary>
    public static Vector3 CalcExtraAvatarPosition(int index) => new(index % 10 * 0.5f - 2.25f, 0, index / 10 * 0.5f - 2.25f);

    protected override void SetupEvents(bool isOwner)
    {
        SampleExtras.Mirror(_crowd.OnUpdated, _crowd.GetAvatarList, (existing, pumloId) => CreateExtra(existing.Count, pumloId)).AddTo(Subscriptions);
        // A negative count must become 0: the first loop of Resize would never end, because
        // RemoveLastAvatar does nothing to an empty list.
        if (isOwner)
            DebugConfig.ExtraAvatarCount.Subscribe(count => Resize(Math.Max(0, count))).AddTo(Subscriptions);
    }

    private AvatarModerator CreateExtra(int index, string pumloId)
    {
        var extra = extras.Create($"avatar-{index}-{pumloId}", pumloId);
        extra.Owner.Position = CalcExtraAvatarPosition(index);
        extra.Owner.Angles = new(0, 180, 0);
        App.Frame.Watch(() => !IsInTheWay(extra.Owner)).Subscribe(extra.SetVisibility).AddTo(extra.Owner);
        return extra;
    }

    /// <summary>Whether it stands where the user does, or hides them from their camera.</summary>
    private bool IsInTheWay(SceneObject extra)
    {
        if (Managers.Avatars.FindMyAvatar() is not { } user)
            return false;
        var eye = Managers.Camera.CameraTransform.Position;
        var sight = user.Root.Position + ChestHeight * Vector3.UnitY - eye;
        var along = sight with { Y = 0 };
        // Seen from above, how far along the line from the eye (0) to the user (1) the avatar
        // stands. With the user 4 m ahead and the avatar 1 m ahead and 0.2 m aside, it is 4 / 16 =
        // 0.25. From an eye at 1.7 m the line is there at 1.5 m, below the hat, and 0.2 m is less
        // than RoomToPass, so the avatar is in the way. From 2.5 m it passes above, at 2.1 m.
        var part = Math.Clamp(Vector3.Dot(extra.Position - eye, along) / along.LengthSquared(), 0, 1);
        var nearest = eye + part * sight;
        return nearest.Y < HatHeight && Vector3.Distance(nearest with { Y = 0 }, extra.Position) < RoomToPass;
    }

    private void Resize(int count)
    {
        while (_crowd.GetAvatarList().Count > count)
            _crowd.RemoveLastAvatar();
        while (_crowd.GetAvatarList().Count < count)
            _crowd.AddAvatar(SampleExtras.GetRandomPumloId());
    }
}

/// <summary>The ids of the users in the crowd, in the order of their positions.</summary>
public sealed class AvatarStorage : IWorldPersistentMessage
{
    private readonly ReactiveProperty<string[]> _users = new([]);

    /// <summary>
    /// A ReactiveProperty gives its present value to a new subscriber; that one is skipped, as
    /// Mirror makes a first pass of its own.
    /// </summary>
    public Observable<Unit> OnUpdated => _users.Skip(1).AsUnitObservable();

    public IReadOnlyList<string> GetAvatarList() => _users.Value;

    /// <summary>
    /// Assigns a new array, because a change inside the old one would notify nobody.
    /// </summary>
    public void AddAvatar(string pumloId) => _users.Value = [.. _users.Value, pumloId];

    public void RemoveLastAvatar()
    {
        if (_users.Value is [.. var rest, _])
            _users.Value = rest;
    }

    public byte[] ToBytes() => WorldWire.ToJson(new Stored(_users.Value));

    public void Replace(byte[] bytes) => _users.Value = [.. WorldWire.FromJson<Stored>(bytes).X];

    private sealed record Stored(string[] X);
}
