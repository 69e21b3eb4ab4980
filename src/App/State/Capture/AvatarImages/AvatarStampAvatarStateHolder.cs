namespace Tesmira.Features;

/// <summary>Stamps and mini avatars are made off stage, in poses of their own.</summary>
public sealed class AvatarStampAvatarStateHolder(AppDataHolder appDataHolder) : IAvatarStateHolder
{
    public bool IsActive =>
        AvatarStampLaunchOption.MatchType(appDataHolder.LaunchOption) || MiniAvatarLaunchOption.MatchType(appDataHolder.LaunchOption);
    public bool ShouldHideLocalAvatar => true;
    public bool IsSelfAvatarShown => true;
    public bool ShouldDisableTracker => true;
    public bool ShouldHideBackground => true;
    public Observable<string> OnUpdated => Observable.Empty<string>();
}
