/*
 * Shares the full-screen flag, the tracker switch and close requests between the parts of the
 * view. ProfileAvatarStateHolder answers with fixed values except for IsActive, which depends on
 * the launch option, and the tracker switch, which it reads from the service.
 */
namespace Tesmira.Features;

/// <summary>The state of the view that shows somebody's avatar in their room.</summary>
public sealed class ProfileAvatarService
{
    private readonly ReactiveProperty<bool> _isFullScreen = new();
    private readonly Subject<Unit> _onCloseRequested = new();

    public bool IsFullScreen => _isFullScreen.Value;
    public Observable<bool> IsFullScreenObservable => _isFullScreen;
    public Observable<Unit> OnCloseRequested => _onCloseRequested;
    public ReactiveProperty<bool> ShouldDisableTracker { get; } = new(true);

    public void SetIsFullScreen(bool fullScreen) => _isFullScreen.Value = fullScreen;

    public void RequestClose() => _onCloseRequested.OnNext(default);

    /// <summary>
    /// Restores the values the service is created with, so that the next view doesn't inherit this
    /// one's state. It doesn't request a close.
    /// </summary>
    public void Release()
    {
        SetIsFullScreen(false);
        ShouldDisableTracker.Value = true;
    }
}

public sealed class ProfileAvatarStateHolder(ProfileAvatarService profileAvatarService, AppDataHolder appDataHolder) : IAvatarStateHolder
{
    public bool IsActive => ProfileAvatarLaunchOption.MatchType(appDataHolder.LaunchOption);
    public bool ShouldHideLocalAvatar => true;
    public bool IsSelfAvatarShown => true;
    public bool IsOtherAvatarShown => true;
    public bool ShouldDisableTracker => profileAvatarService.ShouldDisableTracker.Value;
    public bool ShouldHideBackground => true;
    /// <summary>
    /// Sends the name of the property, not its value, so a subscriber has to read
    /// ShouldDisableTracker again.
    /// </summary>
    public Observable<string> OnUpdated => profileAvatarService.ShouldDisableTracker.Select(static _ => "ShouldDisableTracker");
}
