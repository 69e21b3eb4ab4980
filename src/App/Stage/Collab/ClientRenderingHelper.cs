/*
 * Shows one owner at a time in the Remote0 place and remembers the id, so UpdateViewer does
 * nothing for an empty id or the one already shown, until ClearViewer forgets it.
 */
namespace Tesmira.Features;

/// <summary>Shows the broadcaster's avatar on the stage of a viewer.</summary>
public sealed class ClientRenderingHelper(Component avatarPresenter)
{
    /// <summary>
    /// An avatar of this type has to be below the presenter, inactive or not, before this object is
    /// created.
    /// </summary>
    private readonly AvatarModerator _owner = GetAvatarModerator(avatarPresenter, AvatarType.Remote0)!;
    private string? _shownPumloId;

    public static AvatarModerator? GetAvatarModerator(Component component, AvatarType type) =>
        component.Owner.GetAllBelow<AvatarModerator>(inactiveToo: true).FirstOrDefault(moderator => moderator.AvatarType == type);

    public void UpdateViewer(string? mediaOwnerPumloId)
    {
        if (string.IsNullOrEmpty(mediaOwnerPumloId) || mediaOwnerPumloId == _shownPumloId)
            return;
        _owner.Release();
        var source = _owner.Owner.Require<RemoteAvatarSource>().AvatarSource;
        source.ResetParameter();
        _owner.SetSource(source);
        _shownPumloId = mediaOwnerPumloId;
        _owner.ReloadAvatarDirect(mediaOwnerPumloId);
    }

    public void ClearViewer()
    {
        _owner.Release();
        // Forgetting the id lets the same owner be loaded again.
        _shownPumloId = "";
    }
}
