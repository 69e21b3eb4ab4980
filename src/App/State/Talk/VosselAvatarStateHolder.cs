namespace Tesmira.Features;

/// <summary>During a talk the stage is empty: the user is seen in their cell, unless their video is off.</summary>
public sealed class VosselAvatarStateHolder(VosselService vosselService, AppDataHolder appDataHolder) : IAvatarStateHolder
{
    public bool IsActive => vosselService.IsActive;
    public bool ShouldHideLocalAvatar => true;
    public bool IsSelfAvatarShown => !vosselService.GetChatterState(appDataHolder.PumloId).ShouldHideAvatar;
    public bool IsOtherAvatarShown => true;
    public bool ShouldHideBackground => true;

    public Observable<string> OnUpdated =>
        vosselService.OnChatterStateChanged.Prepend("").Select(_ => IsSelfAvatarShown).DistinctUntilChanged().Skip(1).Select(static _ => "Vossel");
}
