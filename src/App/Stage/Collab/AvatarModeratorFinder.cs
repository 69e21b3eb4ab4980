namespace Tesmira.Features;

/// <summary>Finds the user's own avatar, wherever it stands now.</summary>
public sealed class AvatarModeratorFinder(
    AvatarManagerService avatarManagerService,
    CollabHelperService collabHelperService,
    AppDataHolder appDataHolder
)
{
    /// <summary>Null while the user only watches.</summary>
    public AvatarModerator? FindMyAvatar() =>
        avatarManagerService.DisableDefaultAvatarSystem.CurrentValue
            ? avatarManagerService.FindAvatar(appDataHolder.PumloId)
            : collabHelperService.CollabHelper?.GetAvatarLayout().GetByPumloId(appDataHolder.PumloId)?.Moderator;
}
