namespace Tesmira.Features;

/// <summary>Finds the user's own avatar, wherever it stands now.</summary>
public sealed class AvatarModeratorFinder(
    AvatarManagerService avatarManagerService,
    VosselAvatarService vosselAvatarService,
    CollabHelperService collabHelperService,
    AppDataHolder appDataHolder
)
{
    /// <summary>Null while the user only watches.</summary>
    public AvatarModerator? FindMyAvatar() =>
        vosselAvatarService.Avatars.CurrentValue is { Count: > 0 } members
            ? members.Select(static member => member.Avatar).FirstOrDefault(avatar => avatar.Controller.PumloId == appDataHolder.PumloId)
        : avatarManagerService.DisableDefaultAvatarSystem.CurrentValue ? avatarManagerService.FindAvatar(appDataHolder.PumloId)
        : collabHelperService.CollabHelper?.GetAvatarLayout().GetByPumloId(appDataHolder.PumloId)?.Moderator;
}
