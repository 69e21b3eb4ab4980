namespace Tesmira.Features;

/// <summary>
/// Who stands where in a broadcast: first the broadcaster, then up to three guests. Positions and angles are relative to the stage.
/// </summary>
public sealed class AvatarLayout
{
    private const int PlaceCount = 4;
    private readonly LoaderAndController[] _avatars;

    /// <param name="avatarPresenter">The avatars of all places are below its object.</param>
    /// <param name="mePumloId">The signed-in user.</param>
    /// <param name="collabUsers">Guests after the third are not shown.</param>
    public AvatarLayout(Component avatarPresenter, string mePumloId, string mediaOwnerPumloId, IReadOnlyList<CollabUser>? collabUsers) =>
        _avatars = [
            LoaderAndController.Create(avatarPresenter, mediaOwnerPumloId, mePumloId == mediaOwnerPumloId ? AvatarType.Local : AvatarType.Remote0),
            .. Enumerable
                .Range(0, PlaceCount - 1)
                .Select(i => LoaderAndController.Create(avatarPresenter, collabUsers?.ElementAtOrDefault(i)?.PumloId, AvatarType.Remote1 + i)),
        ];

    /// <summary>Whether there is a guest.</summary>
    public bool IsCollab => !string.IsNullOrEmpty(_avatars[1].PumloId);

    /// <param name="index">0 to 3.</param>
    public LoaderAndController Get(int index) =>
        _avatars.ElementAtOrDefault(index) ?? throw new ArgumentException($"AvatarLayout.Get:invalid index:{index}");

    /// <summary>The place of a user, or null. A null id finds the first free place.</summary>
    public LoaderAndController? GetByPumloId(string? pumloId) => Array.Find(_avatars, avatar => avatar.PumloId == pumloId);

    /// <summary>Moves all avatars to their places at once. Lists that are too short for all places change nothing.</summary>
    /// <param name="ignorePosY">Keeps the avatars at their current heights.</param>
    /// <param name="isUseRootRotAvatarParts">Applies the angle to the object below the place, instead of to the place itself.</param>
    public void UpdateTransforms(IReadOnlyList<Vector3> positions, IReadOnlyList<Vector3> eulerAngles, bool ignorePosY, bool isUseRootRotAvatarParts)
    {
        foreach (var i in Indexes(-1, positions, eulerAngles))
        {
            var avatarObject = _avatars[i].Controller.Owner;
            avatarObject.KillTweens();
            avatarObject.LocalPosition = Target(avatarObject, positions[i], ignorePosY);
            Turn(_avatars[i], eulerAngles[i], isUseRootRotAvatarParts);
        }
    }

    /// <summary>Lets all avatars glide to their places.</summary>
    public void UpdateTransformsWithTween(
        IReadOnlyList<Vector3> positions,
        IReadOnlyList<Vector3> eulerAngles,
        float duration,
        bool ignorePosY,
        bool isUseRootRotAvatarParts
    ) => UpdateTransformsWithTween(-1, positions, eulerAngles, duration, ignorePosY, isUseRootRotAvatarParts);

    /// <summary>The same for one place; a negative index means all.</summary>
    public void UpdateTransformsWithTween(
        int index,
        IReadOnlyList<Vector3> positions,
        IReadOnlyList<Vector3> eulerAngles,
        float duration,
        bool ignorePosY,
        bool isUseRootRotAvatarParts
    )
    {
        foreach (var i in Indexes(index, positions, eulerAngles))
        {
            var avatarObject = _avatars[i].Controller.Owner;
            avatarObject.KillTweens();
            avatarObject.MoveTo(Target(avatarObject, positions[i], ignorePosY), duration).With(Ease.OutQuad);
            Turn(_avatars[i], eulerAngles[i], isUseRootRotAvatarParts);
        }
    }

    /// <summary>Empties the places of everybody but the user.</summary>
    public static void ClearRemote0123(Component avatarPresenter)
    {
        for (var type = AvatarType.Remote0; type <= AvatarType.Remote3; type++)
            ClearRemote(avatarPresenter, type);
    }

    public static void ClearRemote(Component avatarPresenter, AvatarType avatarType) =>
        LoaderAndController.Create(avatarPresenter, null, avatarType).Moderator.Release();

    private static IEnumerable<int> Indexes(int index, IReadOnlyList<Vector3>? positions, IReadOnlyList<Vector3>? eulerAngles) =>
        positions?.Count >= PlaceCount && eulerAngles?.Count >= PlaceCount ? Enumerable.Range(0, PlaceCount).Where(i => index < 0 || i == index) : [];

    private static Vector3 Target(SceneObject avatarObject, Vector3 position, bool ignorePosY) =>
        ignorePosY ? position with { Y = avatarObject.LocalPosition.Y } : position;

    private static void Turn(LoaderAndController avatar, Vector3 angles, bool isUseRootRotAvatarParts) =>
        (isUseRootRotAvatarParts ? avatar.Loader.AvatarParts : avatar.Controller.Owner).LocalAngles = angles;
}

/// <summary>One place of a broadcast, and who is there.</summary>
public sealed class LoaderAndController(string? pumloId, AvatarModerator moderator)
{
    /// <summary>Null or empty while the place is free.</summary>
    public string? PumloId { get; set; } = pumloId;
    public AvatarModerator Moderator => moderator;
    public AvatarController Controller => moderator.Controller;
    public AvatarLoader Loader => moderator.Loader;

    /// <param name="component">The stage, which has an avatar of every type below it.</param>
    public static LoaderAndController Create(Component component, string? pumloId, AvatarType type) =>
        new(pumloId, component.Owner.GetAllBelow<AvatarModerator>(inactiveToo: true).First(moderator => moderator.AvatarType == type));
}
