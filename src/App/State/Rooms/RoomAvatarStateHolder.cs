namespace Tesmira.Features;

/// <summary>A view that was opened for a room or a showroom never shows the stage.</summary>
public sealed class RoomAvatarStateHolder(AppDataHolder appDataHolder) : IAvatarStateHolder
{
    public bool IsActive =>
        RoomLaunchOption.MatchType(appDataHolder.LaunchOption) || FurnitureGachaLaunchOption.MatchType(appDataHolder.LaunchOption);
    public bool ShouldHideLocalAvatar => true;
    public bool IsSelfAvatarShown => true;
    public bool IsOtherAvatarShown => true;
    public bool ShouldHideBackground => true;
    public Observable<string> OnUpdated => Observable.Empty<string>();
}
