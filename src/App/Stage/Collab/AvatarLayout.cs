namespace Tesmira.Features;

/// <summary>
/// Who stands where in a broadcast: first whose broadcast it is, then up to three guests. Places and angles are those of the stage.
/// </summary>
public sealed class AvatarLayout
{
    private const int Places = 4;
    private readonly LoaderAndController[] _avatars;

    /// <param name="stage">Above the avatars of all places.</param>
    /// <param name="mePumloId">The signed-in user.</param>
    /// <param name="guests">Whoever comes after the third is not shown.</param>
    public AvatarLayout(SceneObject stage, string mePumloId, string mediaOwnerPumloId, IReadOnlyList<string> guests) =>
        _avatars = [
            LoaderAndController.Create(stage, mediaOwnerPumloId, mePumloId == mediaOwnerPumloId ? AvatarType.Local : AvatarType.Remote0),
            .. Enumerable
                .Range(0, Places - 1)
                .Select(i => LoaderAndController.Create(stage, guests.ElementAtOrDefault(i) ?? "", AvatarType.Remote1 + i)),
        ];

    /// <summary>Whether there is a guest.</summary>
    public bool IsCollab => _avatars[1].PumloId != "";

    /// <param name="index">0 to 3.</param>
    public LoaderAndController Get(int index) => _avatars[index];

    /// <summary>The place of a user, or null.</summary>
    public LoaderAndController? GetByPumloId(string pumloId) => Array.Find(_avatars, avatar => avatar.PumloId == pumloId);

    /// <summary>Puts all avatars to their places at once.</summary>
    /// <param name="ignorePosY">Leaves them at their heights.</param>
    /// <param name="isUseRootRotAvatarParts">Turns what is below the place instead of the place.</param>
    public void UpdateTransforms(IReadOnlyList<Vector3> positions, IReadOnlyList<Vector3> eulerAngles, bool ignorePosY, bool isUseRootRotAvatarParts)
    {
        for (var i = 0; i < Places; i++)
        {
            var place = _avatars[i].Controller.Owner;
            place.KillTweens();
            place.LocalPosition = Target(place, positions[i], ignorePosY);
            Turn(_avatars[i], eulerAngles[i], isUseRootRotAvatarParts);
        }
    }

    /// <summary>Lets all avatars go to their places, or the one of the index.</summary>
    public void UpdateTransformsWithTween(
        IReadOnlyList<Vector3> positions,
        IReadOnlyList<Vector3> eulerAngles,
        float duration,
        bool ignorePosY,
        bool isUseRootRotAvatarParts,
        int? index = null
    )
    {
        for (var i = index ?? 0; i <= (index ?? Places - 1); i++)
        {
            var place = _avatars[i].Controller.Owner;
            place.KillTweens();
            place.MoveTo(Target(place, positions[i], ignorePosY), duration).With(Ease.OutQuad);
            Turn(_avatars[i], eulerAngles[i], isUseRootRotAvatarParts);
        }
    }

    /// <summary>Empties the places of everybody but the user.</summary>
    public static void ClearRemote0123(SceneObject stage)
    {
        for (var type = AvatarType.Remote0; type <= AvatarType.Remote3; type++)
            ClearRemote(stage, type);
    }

    public static void ClearRemote(SceneObject stage, AvatarType avatarType)
    {
        var moderator = LoaderAndController.Create(stage, "", avatarType).Moderator;
        moderator.Controller.Owner.KillTweens();
        moderator.Controller.Owner.LocalPosition = Vector3.Zero;
        moderator.Release();
    }

    private static Vector3 Target(SceneObject place, Vector3 position, bool ignorePosY) =>
        ignorePosY ? position with { Y = place.LocalPosition.Y } : position;

    private static void Turn(LoaderAndController avatar, Vector3 angles, bool isUseRootRotAvatarParts) =>
        (isUseRootRotAvatarParts ? avatar.Loader.AvatarParts : avatar.Controller.Owner).LocalAngles = angles;
}

/// <summary>One place of a broadcast, and who is there.</summary>
/// <param name="PumloId">Empty while the place is free.</param>
public sealed record LoaderAndController(string PumloId, AvatarModerator Moderator)
{
    public AvatarController Controller => Moderator.Controller;
    public AvatarLoader Loader => Moderator.Loader;

    public static LoaderAndController Create(SceneObject stage, string pumloId, AvatarType type) =>
        new(pumloId, stage.GetAllBelow<AvatarModerator>(inactiveToo: true).First(moderator => moderator.AvatarType == type));
}
