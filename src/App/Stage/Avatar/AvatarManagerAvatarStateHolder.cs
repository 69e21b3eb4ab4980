/*
 * Reads its flags afresh from whichever manager is registered at that moment, and tells listeners
 * through OnUpdated when to read them again.
 */
namespace Tesmira.Features;

/// <summary>Passes on the state of the current <see cref="IAvatarManager"/>, for a feature that brings its own avatars.</summary>
public sealed class AvatarManagerAvatarStateHolder(AvatarManagerService avatarManagerService) : IAvatarStateHolder
{
    public bool IsActive => Manager is not null;
    /// <summary>
    /// Without a manager the comparison is null == true, so this and the flags below are false.
    /// </summary>
    public bool ShouldHideLocalAvatar => Manager?.ShouldHideLocalAvatar == true;
    public bool IsSelfAvatarShown => Manager?.IsSelfAvatarShown == true;
    public bool IsOtherAvatarShown => Manager?.IsOtherAvatarShown == true;
    public bool ShouldDisableTracker => Manager?.ShouldDisableTracker == true;
    public bool ShouldHideBackground => Manager?.ShouldHideBackground == true;

    /// <summary>
    /// Switch drops the former manager's updates; the prepended value announces even a change to
    /// null, which has no updates of its own.
    /// </summary>
    public Observable<string> OnUpdated { get; } =
        avatarManagerService
            .CurrentAvatarManager.Select(manager => (manager?.OnUpdated ?? Observable.Empty<string>()).Prepend("AvatarManagerChanged"))
            .Switch();

    private IAvatarManager? Manager => avatarManagerService.CurrentAvatarManager.CurrentValue;
}
